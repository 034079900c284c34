/*
 * Leads the person through two questions before a deletion starts: a box to tick, then a word to
 * type. The card keeps only the state of its dialog; the countdown and its status belong to the
 * shared controller, whose snapshots reach React through useDeleteFlow and enter the card as the
 * flow prop. Pressing the button runs ask, which opens the first step; that leads to the typed
 * step, and confirming there runs startCountdown.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRunningPrivacyTask } from '~/core/privacyTask';
import { countSentCases } from '~/features/cases/countSentCases';
import { useAuth } from '~/features/session/AuthProvider';
import { isAnonymousAccountUser } from '~/features/session/sessionChange';
import { PRIVACY_DELETE_COPY as COPY, PRIVACY_DATA_COPY } from '~/i18n/privacyCopy';
import { Button, Checkbox, Dialog, Input, useToast } from '~/ui';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '~/ui/panels/Dialog';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { type PrivacyDeleteFlowSnapshot, privacyDeleteFlowController } from '../deleteFlowController';
import { PRIVACY_DATA_DELETE_EXCLUDED_STORES, PRIVACY_DATA_DELETE_INCLUDED_STORES } from '../deleteLocalPrivacyData';
import { Bullets, Line, Notice, PrivacyCard } from './PrivacyCard';

/** Only starts the deletion: signing out replaces this screen, and the result is shown wherever the person is then. */
export function useDeleteFlow(): PrivacyDeleteFlowSnapshot {
  // The function is handed over uncalled, so that React calls it for the first state only. React
  // calls it without the controller in front, so getSnapshot must not depend on how it is called.
  const [flow, setFlow] = useState(privacyDeleteFlowController.getSnapshot);
  // What subscribe returns becomes the cleanup of the effect, so it has to be the function that
  // ends the subscription. With the empty list, a new render does not subscribe again.
  useEffect(() => privacyDeleteFlowController.subscribe(setFlow), []);
  return flow;
}

export function DeleteCard({ flow: { status } }: { flow: PrivacyDeleteFlowSnapshot }) {
  const { show } = useToast();
  const { user } = useAuth();
  const [losesCases, setLosesCases] = useState(false);
  // One value for both steps, so they can't be open together. Each way out sets 'closed', so the
  // next press on the button begins at the first question again.
  const [dialog, setDialog] = useState<'closed' | 'first' | 'typed'>('closed');
  // Anything but null disables the button, whichever privacy task it is. The title is chosen from
  // the status of the deletion alone, so during another task the button keeps its usual text.
  const running = useRunningPrivacyTask();
  const title = status === 'countdown' ? COPY.pending : status === 'deleting' ? COPY.running : COPY.start;

  // Waits for the count before it opens the dialog, so that the first step appears with its
  // warning already decided. The reports are counted only for an anonymous account. A failed count
  // becomes 1, and since 1 > 0 the warning is shown.
  async function ask() {
    // If the reports can't be read, some may have been sent.
    setLosesCases(isAnonymousAccountUser(user) && (await countSentCases().catch(() => 1)) > 0);
    setDialog('first');
  }

  // The dialog closes only if the controller accepts. After a refusal the typed step stays open
  // with its word still filled in, so the person can confirm again later.
  function startCountdown() {
    if (privacyDeleteFlowController.startCountdown()) setDialog('closed');
    else show({ title: COPY.busyTitle, message: COPY.busyMessage, variant: 'info' });
  }

  return (
    <PrivacyCard title={COPY.title} description={COPY.description} isDestructive>
      <Button
        title={title}
        variant="destructive"
        disabled={running !== null}
        icon={running === null && <DeleteIcon />}
        fullWidth
        onPress={ask}
      />
      <Line text={COPY.note} />
      <Dialog open={dialog !== 'closed'} onOpenChange={(open) => !open && setDialog('closed')}>
        <DialogContent showCloseButton={false}>
          {dialog === 'typed' ? (
            <TypedStep onCancel={() => setDialog('closed')} onConfirm={startCountdown} />
          ) : (
            <FirstStep
              losesCases={losesCases}
              onCancel={() => setDialog('closed')}
              onContinue={() => setDialog('typed')}
            />
          )}
        </DialogContent>
      </Dialog>
    </PrivacyCard>
  );
}

function DeleteIcon() {
  const { colors } = useTheme();
  return <Icon name="trash-outline" size={18} color={colors.destructiveForeground} />;
}

type FirstStepProps = { losesCases: boolean; onCancel: () => void; onContinue: () => void };

/**
 * Both lists are cut, to five and to three entries, so the order within the two constants decides
 * what is read here. An entry further down does not appear in the dialog.
 */
function FirstStep({ losesCases, onCancel, onContinue }: FirstStepProps) {
  // Kept in the step and not in the card: the tick is lost when the typed step takes its place.
  const [isUnderstood, setUnderstood] = useState(false);
  return (
    <>
      <DialogHeader style={styles.header}>
        <DialogTitle>{COPY.firstTitle}</DialogTitle>
        <DialogDescription>{COPY.firstMessage}</DialogDescription>
      </DialogHeader>
      <View style={styles.body}>
        <Bullets texts={PRIVACY_DATA_DELETE_INCLUDED_STORES.slice(0, 5)} />
        <Notice variant="warning" text={COPY.notDeleted(PRIVACY_DATA_DELETE_EXCLUDED_STORES.slice(0, 3))} />
        {losesCases && <Notice variant="warning" text={COPY.losesCases} />}
        <Checkbox label={COPY.understood} checked={isUnderstood} onCheckedChange={setUnderstood} />
      </View>
      <DialogFooter>
        <Button title={PRIVACY_DATA_COPY.cancel} variant="outline" onPress={onCancel} />
        <Button title={COPY.continue} variant="destructive" disabled={!isUnderstood} onPress={onContinue} />
      </DialogFooter>
    </>
  );
}

/**
 * The text must equal COPY.typedWord exactly. It is neither trimmed nor converted, so one trailing
 * space keeps the button disabled. autoCapitalize only asks the keyboard for capitals, and without
 * autocorrection the keyboard does not swap the word for another.
 */
function TypedStep({ onCancel, onConfirm }: { onCancel: () => void; onConfirm: () => void }) {
  const [typed, setTyped] = useState('');
  return (
    <>
      {/* The first step was scrolled to its end. */}
      <BroughtIntoView says={COPY.typedTitle}>
        <DialogHeader style={styles.header}>
          <DialogTitle>{COPY.typedTitle}</DialogTitle>
          <DialogDescription>{COPY.typedMessage}</DialogDescription>
        </DialogHeader>
      </BroughtIntoView>
      <View style={styles.body}>
        <Input
          accessibilityLabel={COPY.typedLabel}
          placeholder={COPY.typedPlaceholder}
          autoCapitalize="characters"
          autoCorrect={false}
          value={typed}
          onChangeText={setTyped}
          inputStyle={typed !== '' && styles.typed}
        />
      </View>
      <DialogFooter>
        <Button title={PRIVACY_DATA_COPY.cancel} variant="outline" onPress={onCancel} />
        <Button title={COPY.confirm} variant="destructive" disabled={typed !== COPY.typedWord} onPress={onConfirm} />
      </DialogFooter>
    </>
  );
}

const styles = StyleSheet.create({
  header: { paddingRight: spacing.xl },
  body: { gap: spacing.sm, paddingHorizontal: spacing.xl },
  typed: { fontFamily: 'monospace' },
});
