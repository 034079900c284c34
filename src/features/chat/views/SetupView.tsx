// Before the first message: how the assistant should answer, and whom to call meanwhile.
import type { ReactNode } from 'react';
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { Button } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, spacing } from '~/ui/theme/tokens';
import type { AssistantSetupState } from '../setup/assistantSetupState';

type SetupViewProps = {
  /** None while the phone is still being looked at. */
  chooser: ReactNode;
  /**
   * Placed by this view, either right below the basic button or after the chooser and the note.
   */
  help: ReactNode;
  setupState: AssistantSetupState;
  copy: OnlineAssistantCopy['chat']['model'];
  onUseBasic: () => void;
  onReadSaved: () => void;
};

/**
 * The two places for help have opposite conditions on isBasicFirst, so it is drawn exactly once.
 * Whoever changes one of them has to change the other.
 */
export function SetupView({ chooser, help, setupState, copy, onUseBasic, onReadSaved }: SetupViewProps) {
  const { colors } = useTheme();
  const { waitingForDownload, canReadSaved, actions } = setupState;
  // While chooser is null, a spinner stands in its place and the basic button stays away, even if
  // basicIsPrimary is set already. The caller has to pass null and not undefined: the spinner
  // would come for both, but this test would take undefined for a chooser.
  const isBasicFirst = chooser !== null && setupState.basicIsPrimary;
  // The second sentence is added only if online replies can be used meanwhile. The whole note is
  // drawn only while waitingForDownload holds.
  const note = actions.useOnlineMeanwhile ? `${copy.waitingNote} ${copy.useOnlineMeanwhileNote}` : copy.waitingNote;
  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.column}>
      {isBasicFirst && (
        <>
          <Button title={copy.continueBasic} fullWidth style={styles.first} onPress={onUseBasic} />
          {help}
        </>
      )}
      {chooser ?? (
        <ActivityIndicator size="small" color={colors.primary} accessibilityLabel={KIT_COPY.states.loading} />
      )}
      {waitingForDownload && (
        <View style={styles.note}>
          <Icon name="time-outline" size={18} color={colors.textSecondary} />
          <AppText type="bodyS" tone="textSecondary" style={styles.noteText}>
            {note}
          </AppText>
        </View>
      )}
      {!isBasicFirst && help}
      {canReadSaved && <Button title={copy.readSaved} variant="ghost" style={styles.middle} onPress={onReadSaved} />}
    </ScrollView>
  );
}

/**
 * 520 is also the greatest width of SetupCard, so on a wide screen the first button and the note
 * line up with such cards.
 */
const styles = StyleSheet.create({
  column: { gap: spacing.sm, padding: layout.screenGutter },
  note: { flexDirection: 'row', gap: spacing.xs, width: '100%', maxWidth: 520, alignSelf: 'center' },
  noteText: { flex: 1 },
  first: { width: '100%', maxWidth: 520, alignSelf: 'center' },
  middle: { alignSelf: 'center' },
});
