// Nothing in the app uses this at present.
// The history of a case without anything that identifies a person: states, times, and pseudonyms instead of ids.
import { z } from 'zod';
import { crypto } from '~/phone/crypto';
import { compareText } from '../compareText';
import { CaseTimelineExportError } from './caseExportControls';

const id = z.string().min(1).max(200);
const caseState = z.enum([
  'draft',
  'submitted',
  'provider_pending',
  'referred',
  'follow_up',
  'closed',
  'failed',
  'queued',
]);

/**
 * Unknown keys are refused at each level, so a field that nobody has considered can't slip into
 * the export. By default Zod's datetime takes a time ending in Z and refuses an offset such as
 * +03:00, but leaves the number of decimals open. At least one event is required, while the
 * attachments may be empty.
 */
const inputSchema = z.strictObject({
  caseId: id,
  state: caseState,
  events: z
    .array(
      z.strictObject({
        eventId: id,
        eventType: caseState,
        timestamp: z.iso.datetime(),
        state: caseState,
        summaryCode: z.string().regex(/^[a-z][a-z0-9_.-]{2,63}$/),
        attachmentIds: z.array(id).max(100),
      }),
    )
    .min(1)
    .max(1000),
  attachments: z
    .array(
      z.strictObject({
        attachmentId: id,
        type: z.enum(['photo', 'audio', 'video', 'document', 'other']),
        mimeCategory: z.enum(['image', 'audio', 'video', 'document', 'other']),
        sizeBytes: z.int().min(0).max(2_147_483_648),
        evidenceSha256: z.string().regex(/^[0-9a-f]{64}$/),
        status: z.enum(['local', 'queued', 'quarantined', 'verified', 'failed', 'deleted']),
      }),
    )
    .max(500),
});
export type CaseTimelineExportInput = z.infer<typeof inputSchema>;

/** In lower case, letters only. */
const FORBIDDEN_KEYS: readonly string[] = [
  'storagekey',
  'rawstoragekey',
  'fileuri',
  'filepath',
  'url',
  'location',
  'coordinates',
  'latitude',
  'longitude',
  'narrative',
  'description',
  'prompt',
  'completion',
  'transcript',
  'providercontact',
  'contactvalue',
];
/**
 * The permitted characters leave out the NUL that separates the parts of a pseudonym, so a salt
 * can't contain the separator.
 */
const SALT = /^[A-Za-z0-9._:-]{32,128}$/;
/**
 * Either no decimals or exactly three. It checks the shape alone: a month of 13 would match.
 */
const STRICT_UTC_TIME = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d{3})?Z$/;
const LIMITATIONS = [
  'This export contains public-safe status metadata only; it is not a survivor record, legal filing, provider receipt, or proof of service.',
  'Narratives, transcripts, exact locations, contacts, file names, storage keys, raw identifiers, media bytes, and provider payloads are excluded.',
  'Protected case export file writing and sharing remain disabled pending device encryption, cleanup, and independent privacy evidence.',
] as const;

/**
 * Taken from the function, so a change to what it returns changes this type too.
 */
export type PublicSafeCaseTimelineExport = ReturnType<typeof buildPublicSafeCaseTimelineExport>;

/** The salt is no secret; it makes the pseudonyms of two exports differ. */
export function buildPublicSafeCaseTimelineExport(
  value: unknown,
  { exportSalt, generatedAt }: { exportSalt: string; generatedAt: string },
) {
  // Searches the raw value before the schema sees it. The schema would refuse such a key as well,
  // but with a message that doesn't say which one.
  const unsafe = findUnsafeKey(value);
  // The message is built even when nothing was found, so unsafe may be null here and needs the
  // optional chaining.
  refuseIf(
    unsafe !== null,
    'unsafe_field',
    `Public-safe case export input contains forbidden field ${unsafe?.join('.')}.`,
  );
  refuseIf(
    !SALT.test(exportSalt),
    'invalid_input',
    'A per-export non-secret salt of 32 to 128 safe characters is required.',
  );
  assertStrictTime(generatedAt);
  // When the parse fails, data is undefined. The check is written out here because refuseIf
  // doesn't tell TypeScript that input is defined after it.
  const input = inputSchema.safeParse(value).data;
  if (!input) {
    throw new CaseTimelineExportError(
      'invalid_input',
      'Case timeline export input does not match the minimized contract.',
    );
  }
  const { caseId, state, events, attachments } = input;
  // Must come before the map of files is built: there a repeated attachment id would silently
  // overwrite the earlier entry.
  assertUnique(
    'Event',
    events.map(({ eventId }) => eventId),
  );
  assertUnique(
    'Attachment',
    attachments.map(({ attachmentId }) => attachmentId),
  );
  // Stricter than the schema, which lets "2026-03-01T10:00:00.123456Z" through.
  for (const { timestamp } of events) assertStrictTime(timestamp);

  // Hashes the salt and the parts and keeps the first 24 hexadecimal digits, as in "case_"
  // followed by 24 digits. The kind is a readable prefix and not part of the hash. Events and
  // attachments pass the case id too, so the same attachment id in two cases gives two pseudonyms
  // even under one salt.
  const pseudonym = (kind: string, ...parts: string[]) =>
    `${kind}_${crypto.sha256([exportSalt, ...parts].join('\0')).slice(0, 24)}`;
  // The real id remains as the key for the lookup, while the destructuring takes it out of the
  // value, which is what ends up in the export.
  const files = new Map(
    attachments.map(({ attachmentId, ...file }) => [
      attachmentId,
      { anonymizedId: pseudonym('attachment', caseId, attachmentId), ...file },
    ]),
  );
  // Turns the ids of an event into file entries in the order given. An id without metadata stops
  // the whole export, so no event is left with a reference that leads nowhere.
  const filesOf = (ids: readonly string[]) =>
    ids.map((attachmentId) => {
      const file = files.get(attachmentId);
      if (file) return file;
      throw new CaseTimelineExportError(
        'missing_attachment_reference',
        'A timeline event references attachment metadata that is not in the minimized export input.',
      );
    });

  // Events are sorted by time, then by their real ids, which must happen before the map replaces
  // those ids with pseudonyms. The attachments are sorted by pseudonym, so their order doesn't
  // depend on the order of the input.
  return {
    schema: 'com.koralune.public-safe-case-timeline-export',
    schemaVersion: 1,
    classification: 'public-safe-metadata',
    exportMetadata: {
      generatedAt,
      publicSafe: true,
      protectedExportEnabled: false,
      providerReceiptClaimed: false,
    },
    case: { anonymizedId: pseudonym('case', caseId), state, providerReceiptStatus: 'not_confirmed' },
    events: [...events]
      .sort((a, b) => compareCodes(a.timestamp, b.timestamp) || compareText(a.eventId, b.eventId))
      .map(({ eventId, eventType, timestamp, attachmentIds, ...event }) => ({
        anonymizedId: pseudonym('event', caseId, eventId),
        eventType,
        timestamp,
        state: event.state,
        summaryCode: event.summaryCode,
        attachmentRefs: filesOf(attachmentIds).map(({ anonymizedId }) => anonymizedId),
        evidenceHashRefs: filesOf(attachmentIds).map(({ evidenceSha256 }) => evidenceSha256),
      })),
    attachments: [...files.values()].sort((a, b) => compareCodes(a.anonymizedId, b.anonymizedId)),
    limitations: LIMITATIONS,
  };
}

/**
 * Returns nothing and throws on refusal, so the checks can stand one after another as plain
 * statements. The message is an argument and is therefore built whether or not it is needed.
 */
function refuseIf(isRefused: boolean, code: CaseTimelineExportError['code'], message: string) {
  if (isRefused) throw new CaseTimelineExportError(code, message);
}

/**
 * Both tests are needed. The pattern limits the decimals and demands the Z, and Zod refuses dates
 * that don't exist, such as "2026-13-07T10:00:00Z".
 */
function assertStrictTime(time: string) {
  refuseIf(
    !STRICT_UTC_TIME.test(time) || !z.iso.datetime().safeParse(time).success,
    'invalid_input',
    'Case timeline timestamps must be explicit UTC ISO-8601 values.',
  );
}

/**
 * A set drops repeats, so it is smaller than the list when an id occurs twice: two equal ids give
 * 1 < 2. An empty list passes, as 0 < 0 is false.
 */
function assertUnique(what: 'Event' | 'Attachment', ids: readonly string[]) {
  refuseIf(new Set(ids).size < ids.length, 'duplicate_identifier', `${what} identifiers must be unique.`);
}

/** The path of the first key that could contain somebody's text, place or files. */
function findUnsafeKey(value: unknown): string[] | null {
  // Plain values have no keys of their own to check and end the recursion.
  if (typeof value !== 'object' || value === null) return null;
  // For arrays the keys are the indexes, which is how a path like "events", "1", "Storage_Key2"
  // comes about.
  for (const [key, inner] of Object.entries(value)) {
    // Case, digits and punctuation are removed before the comparison, so "Storage_Key2" becomes
    // "storagekey" and is found.
    if (FORBIDDEN_KEYS.includes(key.toLowerCase().replace(/[^a-z]/g, ''))) return [key];
    const further = findUnsafeKey(inner);
    // The path is put together on the way back up, each level adding its own key in front.
    if (further) return [key, ...further];
  }
  return null;
}

/**
 * Compares by character code and not by the rules of a language, so the order is the same whatever
 * the phone's locale. Upper case comes before lower case.
 */
const compareCodes = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);
