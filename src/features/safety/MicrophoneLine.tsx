import { useState } from 'react';
import { SAFETY_SETTINGS_COPY } from '~/i18n/safetyCopy';
import { getSetupCopy } from '~/i18n/setupCopy';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';

const COPY = {
  ...SAFETY_SETTINGS_COPY.recording.microphone,
  refused: getSetupCopy().phone.micDeniedBody,
} as const;

/** Whether the phone lets the app hear: it has said yes, it has said no, or nobody has asked. */
export type MicrophoneState = keyof typeof COPY;

/** Beside the switch that needs it, for as long as there is something to know. */
export function MicrophoneLine({ state }: { state: MicrophoneState }) {
  const { colors } = useTheme();
  const [wasAllowed] = useState(state === 'allowed');
  if (wasAllowed) return null;
  const color = state === 'refused' ? colors.destructive : colors.textSecondary;
  return (
    <SteadyText longest={COPY.refused} accessibilityLiveRegion="polite" type="bodyS" style={{ color }}>
      {COPY[state]}
    </SteadyText>
  );
}
