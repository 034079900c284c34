/*
 * Shows the details of one piece of evidence in a modal: its statuses, privacy requests, tools
 * that depend on its type, notes and removal. It keeps no state. Both text fields display what is
 * stored in item, so a typed letter leaves through a callback and shows up when the parent passes
 * the changed item back. Leaving either field calls onLeaveField, which lets the parent save at
 * that point.
 */
import { StyleSheet, View } from 'react-native';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_DETAILS_COPY as COPY, EVIDENCE_STEP_COPY } from '~/i18n/reportCopy';
import { Badge, Button, InfoModal, InfoModalSection, Textarea } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import {
  type EvidenceVaultItem,
  type EvidenceVaultStatus,
  getEvidenceVaultStatusVariant,
  type TranscriptionState,
} from './evidenceVault';

export type EvidenceItemPanelProps = {
  item: EvidenceMediaFile;
  vaultItem: EvidenceVaultItem;
  /**
   * Sets the title and spinner of the transcribe button as well as the lock, placeholder and error
   * of the transcript field.
   */
  transcription: TranscriptionState;
  /**
   * When false, the button is left out, but a transcript that already exists can still be read and
   * edited.
   */
  canTranscribe: boolean;
  /** The text typed here could not be saved yet. It is said here because this panel would cover a toast. */
  isUnsaved: boolean;
  /** Another piece of evidence is being added or removed. */
  isBusy: boolean;
  onClose: () => void;
  onAnnotate: () => void;
  onTranscribe: () => void;
  onTranscriptChange: (transcript: string) => void;
  onNotesChange: (notes: string) => void;
  onLeaveField: () => void;
  /**
   * Called at once on press; asking for confirmation is up to the parent.
   */
  onRemove: () => void;
};

/**
 * The modal is always visible while mounted, so the parent opens and closes it by rendering it or
 * not.
 */
export function EvidenceItemPanel(props: EvidenceItemPanelProps) {
  const { item, vaultItem, transcription, canTranscribe, isUnsaved } = props;
  const { title, typeLabel, localStatus, uploadStatus, integrityStatus, transcriptionStatus, privacyItems } = vaultItem;
  // transcriptionStatus may be absent, which gives three rows instead of four. The spread of an
  // empty array avoids a hole that StatusRows would fail to destructure.
  const statusItems = [
    localStatus,
    uploadStatus,
    integrityStatus,
    ...(transcriptionStatus ? [transcriptionStatus] : []),
  ];
  // isUnsaved does not say which text failed, so the same message goes to the notes and to the
  // transcript. Undefined means that no error is shown.
  const saveError = isUnsaved
    ? `${EVIDENCE_STEP_COPY.saveIncompleteTitle}. ${EVIDENCE_STEP_COPY.tryAgainMessage}`
    : undefined;

  // The transcript section is for audio, and its field appears once there is text or the status
  // has left 'idle'. A new recording thus starts with just the button, while a failed run without
  // any text still gets a field in which its error can be shown.
  return (
    <InfoModal visible title={COPY.title(typeLabel)} description={title} onClose={props.onClose} closeLabel={COPY.done}>
      <InfoModalSection title={COPY.status}>
        <StatusRows items={statusItems} />
      </InfoModalSection>
      <InfoModalSection title={COPY.privacy}>
        <StatusRows items={privacyItems} />
      </InfoModalSection>
      {item.type === 'photo' && (
        <InfoModalSection title={COPY.photoTools}>
          <Button title={COPY.annotate} variant="secondary" fullWidth onPress={props.onAnnotate} />
        </InfoModalSection>
      )}
      {item.type === 'audio' && (canTranscribe || item.transcript) && (
        <InfoModalSection title={COPY.transcript.title}>
          {canTranscribe && (
            <Button
              title={transcribeTitle(item, transcription)}
              accessibilityLabel={COPY.transcript.label}
              variant="secondary"
              fullWidth
              loading={transcription.status === 'loading'}
              onPress={props.onTranscribe}
            />
          )}
          {(item.transcript || transcription.status !== 'idle') && (
            <TranscriptField
              transcript={item.transcript ?? ''}
              state={transcription}
              saveError={saveError}
              onChange={props.onTranscriptChange}
              onLeave={props.onLeaveField}
            />
          )}
        </InfoModalSection>
      )}
      <InfoModalSection title={COPY.notes.title}>
        <Textarea
          label={COPY.notes.label}
          rows={3}
          value={item.description ?? ''}
          placeholder={COPY.notes.placeholder}
          helperText={COPY.notes.helper}
          error={saveError}
          onChangeText={props.onNotesChange}
          onBlur={props.onLeaveField}
        />
        <Button
          title={COPY.remove}
          accessibilityLabel={COPY.removeLabel(typeLabel)}
          variant="destructive"
          fullWidth
          disabled={props.isBusy}
          onPress={props.onRemove}
        />
      </InfoModalSection>
    </InfoModal>
  );
}

/**
 * Loading is tested first, so a repeated run reads as running although an older transcript exists.
 * Otherwise a stored text gives the 'again' title, and an empty or absent one the first-time
 * title.
 */
function transcribeTitle({ transcript }: EvidenceMediaFile, { status }: TranscriptionState): string {
  if (status === 'loading') return COPY.transcript.running;
  return transcript ? COPY.transcript.again : COPY.transcript.transcribe;
}

type TranscriptFieldProps = {
  transcript: string;
  state: TranscriptionState;
  saveError?: string;
  onChange: (transcript: string) => void;
  onLeave: () => void;
};

/**
 * Two kinds of error share one line under the field. A transcription error wins over a save error,
 * which shows when the engine has nothing to report.
 */
function TranscriptField({ transcript, state, saveError, onChange, onLeave }: TranscriptFieldProps) {
  // The field is disabled during a run, so that typing does not compete with the transcriber over
  // the same text.
  const isRunning = state.status === 'loading';
  // The || also replaces an empty error string with the general message, which ?? would let
  // through as a blank error.
  const engineError = state.status === 'error' ? state.error || COPY.transcript.failed : undefined;
  return (
    <Textarea
      label={COPY.transcript.title}
      value={transcript}
      placeholder={isRunning ? COPY.transcript.runningPlaceholder : COPY.transcript.placeholder}
      helperText={transcript ? COPY.transcript.helper : undefined}
      error={engineError ?? saveError}
      disabled={isRunning}
      onChangeText={onChange}
      onBlur={onLeave}
    />
  );
}

/**
 * Labels serve as React keys, so two entries in one list must not share a label.
 */
function StatusRows({ items }: { items: readonly EvidenceVaultStatus[] }) {
  return (
    <View style={styles.rows}>
      {items.map(({ label, status, description }) => (
        <View key={label} style={styles.row}>
          <Badge size="sm" variant={getEvidenceVaultStatusVariant(status)}>
            {label}
          </Badge>
          <AppText type="bodyS" tone="textSecondary">
            {description}
          </AppText>
        </View>
      ))}
    </View>
  );
}

/**
 * Aligning to the start keeps a badge as wide as its label; the default would stretch it across
 * the modal.
 */
const styles = StyleSheet.create({
  rows: { gap: spacing.sm },
  row: { alignItems: 'flex-start', gap: spacing.xxs },
});
