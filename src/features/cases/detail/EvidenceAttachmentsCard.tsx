/*
 * Lists the files of a case and lets the person open them through the share sheet. Entries from
 * the server take precedence; files on this phone are listed only when the server has none. Both
 * kinds of opening go through one runner that marks the row busy and turns a failure into a
 * diagnostic entry and a toast. As downloads and file checks take time, the code asks again before
 * sharing whether the person is still on the screen.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { givenFileName } from '~/features/drafts/files/givenFileName';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { timeMade } from '~/features/drafts/record/reportFacts';
import { CASE_EVIDENCE_COPY as COPY } from '~/i18n/casesCopy';
import { EVIDENCE_CARD_COPY } from '~/i18n/reportCopy';
import { files } from '~/phone/files';
import { useToast } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { formatCaseDateTime } from '../caseFormats';
import type { CaseAttachment } from '../caseRecords';
import { formatEvidenceSize, getAttachmentAvailability } from './attachmentAvailability';
import type { CaseValues } from './caseValues';
import { DetailCard, Note } from './DetailCard';
import { downloadAttachment, downloadName, shareLocalFile } from './evidenceSharing';

type Props = {
  caseId: string;
  attachments: readonly CaseAttachment[];
  values: CaseValues;
  /** Whether the screen still stands in front. */
  isHere: () => boolean;
};

/**
 * The display name sits in loose metadata, so anything that isn't a string becomes an empty one.
 * Callers treat empty as "no name".
 */
const nameOf = ({ metadata: { displayName } }: CaseAttachment) => (typeof displayName === 'string' ? displayName : '');

/** Each failed try leaves an entry of its own at the server; the next one takes its place. */
const withoutEarlierTries = (attachments: readonly CaseAttachment[]) =>
  attachments.filter((one) => {
    // Name and size together stand for the same file, as each try has an id of its own.
    const isSameFile = (other: CaseAttachment) => nameOf(other) === nameOf(one) && other.sizeBytes === one.sizeBytes;
    // Strictly later, so an entry never outdates itself, and two with the same time both stay.
    const isTriedAgain = attachments.some((other) => isSameFile(other) && other.createdAt > one.createdAt);
    // An uploaded entry always stays, and so does one without a name, because it can't be matched
    // to another. Take one file that failed at 10:00 and 10:05 and was uploaded at 10:10: only the
    // last remains. If it was uploaded at 10:00 and failed at 10:05, both remain, since nothing
    // came after the failure.
    return one.status === 'uploaded' || !nameOf(one) || !isTriedAgain;
  });

export function EvidenceAttachmentsCard({ caseId, attachments, values: { source }, isHere }: Props) {
  const { isOnline } = useOnline();
  const { show } = useToast();
  // Id of the row at work, or null. Local files carry the prefix "local-", so they can't be
  // confused with a server entry of the same id.
  const [busy, setBusy] = useState<string | null>(null);
  const { isAnonymousMapRecord, showAttachmentSyncNotice, hasFilesNeverSent, localMediaFiles } = source;

  // Never rejects because of the work itself: the error is noted and shown here, which is why the
  // press handlers can drop the promise with void.
  async function run(
    id: string,
    message: string,
    failed: { title: string; message: string },
    work: () => Promise<void>,
  ) {
    setBusy(id);
    try {
      await work();
    } catch (error) {
      noteFailure(message, error);
      show({ ...failed, variant: 'error' });
    }
    // Cleared only if this row still holds the mark. If A is started, then B, and A ends first,
    // busy is "B" and stays so; a plain null would stop B's spinner too early.
    setBusy((now) => (now === id ? null : now));
  }

  // A function and not a value, because the answer can change during an await and has to be read
  // anew each time.
  const hasLeft = () => isDecoyHeld() || !isHere();

  /** If the person has left the screen meanwhile, no share sheet opens. */
  async function share(uri: string, title: string, mimeType: string | undefined) {
    if (hasLeft()) return;
    if (!(await shareLocalFile(uri, title, mimeType))) throw new Error('The file could not be shared.');
  }

  // The download leaves a file on the phone. If the person has gone by the time it ends, that file
  // is removed at once and nothing is shared; otherwise it goes on to share, which checks once
  // more.
  const openServerAttachment = (attachment: CaseAttachment) =>
    run(attachment.id, 'attachment download failed', COPY.downloadFailed, async () => {
      const uri = await downloadAttachment(caseId, attachment);
      if (hasLeft()) return files.remove(uri);
      await share(uri, downloadName(attachment), attachment.mimeType);
    });

  // The file is looked up first, as a record can outlive its file. A missing one gets a message of
  // its own and isn't noted as a failure; other errors go through run.
  const openLocalEvidence = ({ id, uri, fileName, mimeType }: EvidenceMediaFile) =>
    run(`local-${id}`, 'local attachment open failed', COPY.openFailed, async () => {
      if ((await files.info(uri)).exists) await share(uri, fileName || 'evidence', mimeType);
      else show({ ...COPY.missing, variant: 'error' });
    });

  // The order of the checks is the order of precedence: server entries, then local files, then
  // nothing or the "none" text. The number in a substitute name counts the rows on show, so the
  // first nameless row at index 0 is item 1.
  function body() {
    if (attachments.length > 0) {
      return withoutEarlierTries(attachments).map((attachment, index) => {
        const { id, mimeType, sizeBytes, createdAt, status } = attachment;
        const { available, label } = getAttachmentAvailability(attachment);
        return (
          <EvidenceFile
            key={id}
            name={nameOf(attachment) || COPY.item(index + 1)}
            lines={[
              `${mimeType ?? COPY.unknownType} • ${formatEvidenceSize(sizeBytes)}`,
              (status === 'uploaded' ? COPY.uploaded : COPY.added)(formatCaseDateTime(createdAt)),
              label,
            ]}
            icon={available ? 'download-outline' : 'lock-closed-outline'}
            isBusy={busy === id}
            onPress={available ? () => void openServerAttachment(attachment) : undefined}
          />
        );
      });
    }
    if (localMediaFiles.length > 0) {
      // These rows can always be pressed, even when marked missing; the check on opening settles
      // whether the file is there. A file without a timestamp has no date line, and the wording
      // says captured only if timeMade finds a time.
      return localMediaFiles.map((file, index) => (
        <EvidenceFile
          key={file.id}
          name={givenFileName(file) || COPY.item(index + 1)}
          lines={[
            `${file.mimeType ?? file.type} • ${formatEvidenceSize(file.size)}`,
            ...(file.timestamp
              ? [(timeMade(file) ? COPY.captured : COPY.added)(formatCaseDateTime(new Date(file.timestamp)))]
              : []),
            ...(file.isMissing ? [EVIDENCE_CARD_COPY.missing(file.type)] : []),
          ]}
          icon="open-outline"
          isBusy={busy === `local-${file.id}`}
          onPress={() => void openLocalEvidence(file)}
        />
      ));
    }
    // One of the notes above the list already explains the absence here, so "none" would
    // contradict it.
    if (showAttachmentSyncNotice) return null;
    return (
      <AppText type="bodyMedium" tone="textSecondary">
        {COPY.none}
      </AppText>
    );
  }

  return (
    <DetailCard title={COPY.title} icon="folder-outline">
      {isAnonymousMapRecord ? (
        <AppText type="bodyMedium">{COPY.mapRecord}</AppText>
      ) : (
        <>
          {hasFilesNeverSent && <Note text={COPY.neverSent} />}
          {!hasFilesNeverSent && showAttachmentSyncNotice && localMediaFiles.length === 0 && (
            <Note text={`${COPY.notSynced} ${isOnline ? COPY.tryRefreshing : COPY.reconnect}`} />
          )}
          {body()}
        </>
      )}
    </DetailCard>
  );
}

type EvidenceFileProps = {
  name: string;
  /**
   * Shown one below the other and read out after the name. Each line is its own key, so the lines
   * of one file must differ.
   */
  lines: string[];
  icon: IconName;
  isBusy: boolean;
  /** Without it the file can't be opened. */
  onPress: (() => void) | undefined;
};

/**
 * A row is disabled while its own work runs, which prevents a second start of the same file; other
 * rows stay open to presses. The spinner is hidden from screen readers because the busy state is
 * already announced.
 */
function EvidenceFile({ name, lines, icon, isBusy, onPress }: EvidenceFileProps) {
  const { colors } = useTheme();
  return (
    <Touchable
      onPress={onPress}
      disabled={isBusy || !onPress}
      accessibilityLabel={[name, ...lines].join('. ')}
      accessibilityState={{ busy: isBusy }}
      style={[styles.file, { borderColor: colors.divider }, isBusy && styles.busy]}
    >
      <View style={styles.texts}>
        <AppText type="labelLarge">{name}</AppText>
        {lines.map((line) => (
          <AppText key={line} type="caption" tone="textSecondary">
            {line}
          </AppText>
        ))}
      </View>
      {isBusy ? (
        <ActivityIndicator color={colors.primary} aria-hidden />
      ) : (
        <Icon name={icon} size={20} color={onPress ? colors.primary : colors.textSecondary} />
      )}
    </Touchable>
  );
}

const styles = StyleSheet.create({
  file: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    minHeight: touchTargets.minimum,
    padding: spacing.sm,
    borderWidth: borders.standard,
    borderRadius: radii.sm,
  },
  busy: { opacity: feedback.opacity.pressed },
  texts: { flex: 1, gap: spacing.xxs },
});
