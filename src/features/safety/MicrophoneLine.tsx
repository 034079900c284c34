import { useState } from 'react';
import { SAFETY_SETTINGS_COPY } from '~/i18n/safetyCopy';
import { getSetupCopy } from '~/i18n/setupCopy';
import { Button } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { SteadyRoom } from '~/ui/screens/SteadyRoom';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { openPhoneSettings } from './openPhoneSettings';

const { openSettings, micDeniedBody } = getSetupCopy().phone;
const COPY = { ...SAFETY_SETTINGS_COPY.recording.microphone, refused: micDeniedBody } as const;

/** Whether the phone lets the app hear: yes, not while it is needed, no, or nobody has asked. */
export type MicrophoneState = keyof typeof COPY;

/** Below the switch that needs it, for as long as there is something to know. Each refusal is brought into view. */
export function MicrophoneLine({ state, timesRefused }: { state: MicrophoneState; timesRefused: number }) {
  const { colors } = useTheme();
  const [wasAllowed] = useState(state === 'allowed');
  if (wasAllowed) return null;
  const isTrouble = state === 'refused' || state === 'missing';
  return (
    <BroughtIntoView asked={timesRefused}>
      <SteadyText
        longest={state === 'missing' ? COPY.missing : COPY.refused}
        accessibilityLiveRegion="polite"
        type="bodyS"
        style={{ color: isTrouble ? colors.destructive : colors.textSecondary }}
      >
        {COPY[state]}
      </SteadyText>
      <SteadyRoom isShown={isTrouble}>
        <Button title={openSettings} variant="link" onPress={() => void openPhoneSettings()} />
      </SteadyRoom>
    </BroughtIntoView>
  );
}
