// Early versions stored all reports as one list in the secure store. They are moved to the draft store once, and
// deleted from the old list when the person deletes them.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo, getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { readLegacyDraftsText } from '~/core/storage/legacyDrafts';
import { DRAFT_MIGRATION_V1_FLAG_KEY, LEGACY_DRAFTS_KEY } from '~/core/storage/storageKeys';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { safeExtension } from '../files/evidenceFiles';
import { managedEvidenceFolder } from '../files/managedEvidence';
import { randomText } from '../files/randomText';
import { isOwnFile } from '../files/reportFiles';
import type { EvidenceMediaFile, ReportDraft } from '../record/draftRecord';
import { draftStorage } from './draftStorage';

const time = z.union([z.string(), z.number()]).transform((value, context) => {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) context.addIssue({ code: 'custom', message: 'not a time' });
  return date;
});
const text = z.string().catch('');
const locations = z.array(z.unknown()).catch([]);
const nullAsMissing = <Schema extends z.ZodType>(schema: Schema) => z.preprocess((value) => value ?? undefined, schema);

/** Only a record with an id and readable times can become a draft; whatever else is missing is left out. */
const legacyDraftSchema = z.object({
  id: z.string().min(1),
  timestamp: time,
  details: nullAsMissing(
    z
      .object({
        whatHappened: text,
        datetime: z.preprocess((value) => value || undefined, time.optional()).catch(undefined),
        location: z
          .object({
            address: z.string().optional().catch(undefined),
            coordinates: z.object({ latitude: z.number(), longitude: z.number() }).optional().catch(undefined),
          })
          .catch({}),
      })
      .default({ whatHappened: '', location: {} }),
  ),
  evidence: nullAsMissing(
    z
      .object({ audioRecordings: locations, photos: locations, notes: text })
      .default({ audioRecordings: [], photos: [], notes: '' }),
  ),
});

export type LegacyIncidentDraft = z.infer<typeof legacyDraftSchema>;

export function mapLegacyDraft({ id, timestamp, details, evidence }: LegacyIncidentDraft): ReportDraft {
  // Keeps the UTC date and time, as they were written.
  const incident = (details.datetime ?? timestamp).toISOString();
  const item = (type: 'audio' | 'photo') => (location: unknown) => importedItem(type, location, timestamp);
  return {
    id,
    createdAt: timestamp,
    updatedAt: timestamp,
    currentStep: 'EvidenceDetail',
    completedSteps: [],
    autoSaveEnabled: true,
    incidentDescription: details.whatHappened,
    textEvidence: evidence.notes,
    location: details.location,
    datetime: { date: incident.slice(0, 10), time: incident.slice(11, 16), accuracy: 'estimated' },
    mediaFiles: [...evidence.audioRecordings.map(item('audio')), ...evidence.photos.map(item('photo'))],
  };
}

function importedItem(type: 'audio' | 'photo', location: unknown, timestamp: Date): EvidenceMediaFile {
  const uri = typeof location === 'string' ? location : '';
  return {
    id: `${type}_${randomText()}`,
    type,
    uri,
    fileName: uri.slice(uri.lastIndexOf('/') + 1) || 'file',
    size: 0,
    timestamp,
    description: DRAFT_COPY.importedEvidence,
  };
}

/** Some files lie in the cache, which Android empties when the phone is full. One that can't be copied stays where it is. */
async function withKeptFiles(draft: ReportDraft): Promise<ReportDraft> {
  const mediaFiles: EvidenceMediaFile[] = [];
  for (const item of draft.mediaFiles ?? []) mediaFiles.push((await copyFromCache(item)) ?? item);
  return { ...draft, mediaFiles };
}

async function copyFromCache(item: EvidenceMediaFile): Promise<EvidenceMediaFile | null> {
  const folder = managedEvidenceFolder();
  if (!folder || !files.cache || !item.uri.startsWith(files.cache) || !isOwnFile(item.uri)) return null;
  // The same at each try, so that a run that is cut short leaves no second copy.
  const fileName = `evidence-${crypto.sha256(item.uri).slice(0, 32)}${safeExtension(item.fileName, item.type)}`;
  const uri = folder + fileName;
  try {
    await files.makeFolder(folder);
    await files.copy(item.uri, uri);
    return { ...item, uri, size: (await files.info(uri)).size ?? 0, checksum: await files.sha256(uri) };
  } catch (error) {
    noteFailure('a file of an old report could not be copied', error);
    return null;
  }
}

/** Old copies of the reports would outlive them. It may fail in silence: nothing shows the list any more. */
async function keepInOldList(records: readonly unknown[]): Promise<void> {
  const writing =
    records.length > 0
      ? secureStore.set(LEGACY_DRAFTS_KEY, JSON.stringify(records))
      : secureStore.remove(LEGACY_DRAFTS_KEY);
  await writing.catch((error) => noteFailure('the old list of reports could not be emptied', error));
}

/** Returns true if it moved reports. Never fails: what could not be moved is tried again at the next start. */
export async function migrateSecureStoreDraftsIfNeeded(): Promise<boolean> {
  try {
    if ((await keyValueStore.get(DRAFT_MIGRATION_V1_FLAG_KEY)) === 'true') return false;
    // Read it here, not through the settings store: that one answers "none" when it can't read, and then the
    // reports would count as moved.
    const records = z.array(z.unknown()).parse(JSON.parse((await readLegacyDraftsText()) || '[]'));
    const known = new Set((await draftStorage.getAllDrafts()).map((draft) => draft.id));
    let skipped = 0;
    for (const record of records) {
      const legacy = legacyDraftSchema.safeParse(record);
      if (!legacy.success) skipped += 1;
      // An earlier, interrupted run has already moved it, and it may have been changed since.
      else if (!known.has(legacy.data.id))
        await draftStorage.saveDraft(await withKeptFiles(mapLegacyDraft(legacy.data)));
    }
    if (skipped > 0) devPrivacyInfo('legacy drafts without an id or a time were left out', { count: skipped });
    await keyValueStore.set(DRAFT_MIGRATION_V1_FLAG_KEY, 'true');
    if (records.length > 0)
      await keepInOldList(records.filter((record) => !legacyDraftSchema.safeParse(record).success));
    return records.length > skipped;
  } catch (error) {
    devPrivacyInfo('legacy draft migration skipped', { reason: getPrivacySafeErrorReason(error) });
    return false;
  }
}
