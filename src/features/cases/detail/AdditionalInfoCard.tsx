/*
 * Shows what was added to a case on this phone and, when open, a form for adding more. The parent
 * owns the open state and the entries; the form owns the words being typed and keeps them in
 * storage by case, so they can come back after the form is gone. Saving hands the new entry up,
 * then forgets the kept words and closes. Since the form lies inside a page that scrolls, it
 * reports its own position and asks the parent to bring it into view.
 */
import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Keyboard, StyleSheet, type TextInput, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { lookUntilRead } from '~/core/storage/readAgain';
import { useKeptWords } from '~/core/useKeptWords';
import { CASE_INFO_COPY as COPY } from '~/i18n/casesCopy';
import type { GuardedNavigation } from '~/navigation/leaveGuard';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { Button, Textarea, useToast } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { formatCaseDateTime } from '../caseFormats';
import type { CaseRecord } from '../caseRecords';
import {
  addCaseAdditionalInfo,
  type CaseAdditionalInfoEntry,
  getTypedCaseInfo,
  keepTypedCaseInfo,
} from './caseAdditionalInfo';
import { DetailCard, Note } from './DetailCard';

const SCROLL_DELAY_MS = 250;
/**
 * The first three are taken in the order given, so the caller must put those that matter most in
 * front.
 */
const MOST_SHOWN = 3;

type Props = {
  record: CaseRecord;
  entries: readonly CaseAdditionalInfoEntry[];
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  onSaved: (entry: CaseAdditionalInfoEntry) => void;
  /** Brings the form above the keyboard, down to its buttons. `top` is where it begins in the card. */
  scrollToForm: (top: number) => void;
  navigation: GuardedNavigation;
};

export function AdditionalInfoCard({
  record,
  entries,
  isOpen,
  onOpenChange,
  onSaved,
  scrollToForm,
  navigation,
}: Props) {
  return (
    <DetailCard
      title={COPY.title}
      action={
        !isOpen && (
          <Button title={COPY.add} about={COPY.title} variant="outline" size="sm" onPress={() => onOpenChange(true)} />
        )
      }
    >
      <Note text={COPY.notice} />
      {isOpen && (
        <InfoForm
          record={record}
          onClose={() => onOpenChange(false)}
          onSaved={onSaved}
          scrollToForm={scrollToForm}
          navigation={navigation}
        />
      )}
      {entries.length === 0 ? (
        <AppText type="bodySmall" tone="textSecondary">
          {COPY.none}
        </AppText>
      ) : (
        <View style={styles.entries}>
          <AppText type="labelLarge">{COPY.savedUpdates}</AppText>
          {entries.slice(0, MOST_SHOWN).map(({ id, body, status, createdAt }) => (
            <View key={id}>
              <AppText type="bodyMedium">{body}</AppText>
              <AppText type="caption" tone="textSecondary">
                {`${COPY.statuses[status] ?? COPY.savedLocally} • ${formatCaseDateTime(createdAt)}`}
              </AppText>
            </View>
          ))}
        </View>
      )}
    </DetailCard>
  );
}

/** Keeps the typed text in its own component, so that a letter redraws nothing else. */
function InfoForm({
  record,
  onClose,
  onSaved,
  scrollToForm,
  navigation,
}: Pick<Props, 'record' | 'onSaved' | 'scrollToForm' | 'navigation'> & { onClose: () => void }) {
  const { isOnline } = useOnline();
  const { show } = useToast();
  /** `null` until what was typed here before has been read. */
  const [typed, setText] = useState<string | null>(null);
  // For display and checks only: an unread field looks empty here, but `typed` stays null and
  // keeps it from being edited.
  const text = typed ?? '';
  const [error, setError] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const field = useRef<ComponentRef<typeof TextInput>>(null);
  // A ref, because a new position needs no redraw and is read only when scrolling.
  const top = useRef(0);
  // Gets `typed` and not `text`, so that words not read yet can be told apart from a field that
  // was emptied.
  const forgetWords = useKeptWords(typed, (words) => keepTypedCaseInfo(record.id, words));
  useUnsavedWorkGuard(navigation, { unsavedText: text }, forgetWords);
  useEffect(() => {
    // Holds the way to end the repeated reading, once the first attempt has failed and one was
    // begun.
    let stop: (() => void) | undefined;
    const read = () => getTypedCaseInfo(record.id);
    read().then(setText, () => {
      // New words in an empty field would replace those that can't be read now.
      stop ??= lookUntilRead(read, setText);
    });
    // The first read can still fail after this cleanup. Leaving a function in `stop` makes the
    // `??=` above skip its right side, so no new lookup starts for a form that is gone or shows
    // another case.
    return () => {
      stop?.();
      stop = () => {};
    };
  }, [record.id]);

  // The effect below runs once, yet its timer and listener must call the `scrollToForm` of the
  // latest render, not that of the first.
  const bringHere = useEffectEvent(() => scrollToForm(top.current));
  useEffect(() => {
    const timer = setTimeout(() => {
      field.current?.focus();
      bringHere();
    }, SCROLL_DELAY_MS);
    // The room shrinks when the keyboard appears, which may be after the timed scroll, so the form
    // is brought up once more.
    const keyboard = Keyboard.addListener('keyboardDidShow', () => bringHere());
    return () => {
      clearTimeout(timer);
      keyboard.remove();
    };
  }, []);

  // Serves both cancelling and a finished save: in either case the words must not come back when
  // the form opens next.
  function close() {
    forgetWords();
    onClose();
  }

  async function save() {
    setSaving(true);
    setError(undefined);
    try {
      const { entry, userMessage } = await addCaseAdditionalInfo({
        caseId: record.id,
        draftId: record.draftId ?? null,
        body: text,
        networkState: isOnline ? 'online' : 'offline',
      });
      // The entry goes up before the form closes, so the list already has it. `isSaving` stays
      // true on this path, which keeps the button from saving the same words twice.
      onSaved(entry);
      show({ title: COPY.saved, message: userMessage, variant: 'info' });
      close();
    } catch (failure) {
      // An error without a message, or a thrown value that is no Error, falls back to the general
      // text. The form stays open with its words, ready for another try.
      const message = (failure instanceof Error && failure.message) || COPY.errors.unknown;
      setError(message);
      setSaving(false);
      show({ title: COPY.saveFailed, message, variant: 'error' });
    }
  }

  return (
    <View
      style={styles.form}
      onLayout={({ nativeEvent }) => {
        // Measured from the card around the form; the parent adds the card's own place on the
        // page.
        top.current = nativeEvent.layout.y;
      }}
    >
      <Textarea
        ref={field}
        label={COPY.label}
        placeholder={COPY.placeholder}
        rows={5}
        helperText={COPY.hint}
        error={error}
        disabled={isSaving}
        editable={typed !== null}
        value={text}
        onChangeText={(next) => {
          setText(next);
          setError(undefined);
        }}
      />
      <View style={styles.buttons}>
        <Button title={COPY.cancel} variant="outline" disabled={isSaving} onPress={close} style={styles.button} />
        <Button
          title={COPY.save}
          loading={isSaving}
          disabled={text.trim() === ''}
          onPress={() => void save()}
          style={styles.button}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  entries: { gap: spacing.sm },
  form: { gap: spacing.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  button: { flexGrow: 1, alignSelf: 'stretch' },
});
