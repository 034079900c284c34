// The history of this person's consents. Entries are never deleted or granted again: a withdrawal is final, and a new
// consent is a new entry.
import { z } from 'zod';
import { createListeners } from '~/core/createListeners';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { parseStored } from '~/core/storage/parseStored';
import { createPersonalWriteQueue } from '~/core/storage/personalWriteQueue';
import { PRIVACY_CONSENT_LEDGER_KEY } from '~/core/storage/storageKeys';
import type {
  AnonymousAggregateConsentCheckpoint,
  PathwayConsentCheckpoint,
  ReportPathway,
} from '~/features/drafts/record/draftRecord';
import { crypto } from '~/phone/crypto';
import type { PolicyDocument } from './policyDocuments';

export type ConsentRecord = {
  id: string;
  recordType: 'consent';
  purpose: string;
  /** The version of the text that was agreed to. */
  version: string;
  /** Names the exact wording; only with consents that the server holds too. */
  textId?: string;
  status: 'granted' | 'withdrawn';
  pathway?: string;
  /** The report that it was given for. */
  draftId?: string;
  /** The consent to sharing that a callback belongs to, and ends with. */
  partOf?: string;
  grantedAt: string;
  withdrawnAt?: string;
  withdrawalEffect?: 'future_processing_only';
  externalSharingWarning?: string;
  /** Whether the server has heard of the withdrawal; only where it holds the consent too. */
  remoteWithdrawalStatus?: 'pending' | 'confirmed';
};

export type PolicyAcceptanceRecord = {
  id: string;
  recordType: 'policy_acceptance';
  documentType: string;
  version: string;
  locale: string;
  sha256: string;
  acceptedAt: string;
};

export type LedgerEntry = ConsentRecord | PolicyAcceptanceRecord;
export type ConsentLedgerStatus = 'missing' | 'granted' | 'withdrawn' | 'withdrawal_pending';

export const PATHWAY_CONSENT_VERSION = 'pathway-consent.v1';
/** The consents that the maker's server holds too. */
export const REMOTE_WITHDRAWAL_PURPOSES: readonly string[] = [
  'anonymous_aggregate',
  'partner_follow_up',
  'partner_callback',
];
const SHARING_WARNING = 'Information already shared outside KoraLune cannot be recalled by this withdrawal.';
const ONLINE_REPLY_WARNING = 'Messages already sent for an online reply cannot be recalled by this withdrawal.';

/** The whole list is read and written each time, so nobody may come between the two. */
const inTurn = createPersonalWriteQueue();

async function readLedger(): Promise<LedgerEntry[]> {
  const text = await encryptedKeyValueStore.getItem(PRIVACY_CONSENT_LEDGER_KEY).catch(absentIfKeyLost);
  if (!text) return [];
  const entries: unknown = JSON.parse(text);
  if (!Array.isArray(entries)) throw new Error('Privacy history is corrupt.');
  return entries;
}

function writeLedger(entries: readonly LedgerEntry[]): Promise<void> {
  return encryptedKeyValueStore.setItem(PRIVACY_CONSENT_LEDGER_KEY, JSON.stringify(entries));
}

const read = <T>(look: (entries: LedgerEntry[]) => T): Promise<T> => inTurn(async () => look(await readLedger()));

export function requiresRemoteWithdrawal(purpose: string): boolean {
  return REMOTE_WITHDRAWAL_PURPOSES.includes(purpose);
}

/** Newest first. */
export function listPrivacyHistory(): Promise<LedgerEntry[]> {
  return read((entries) =>
    entries.sort((a, b) => {
      const [timeA, timeB] = [timeOf(a), timeOf(b)];
      return timeA === timeB ? 0 : timeA < timeB ? 1 : -1;
    }),
  );
}

export function recordPathwayConsent({
  pathway,
  draftId,
  version = PATHWAY_CONSENT_VERSION,
  now = new Date(),
}: {
  pathway: ReportPathway;
  draftId?: string;
  version?: string;
  now?: Date;
}): Promise<ConsentRecord> {
  const consent = { ...granted('pathway_submission', version, now, pathway), ...(draftId && { draftId }) };
  return inTurn(async () => append(await readLedger(), consent));
}

/** Fails unless the consent that a report was confirmed with still stands. */
export async function assertActivePathwayConsent({
  recordId,
  pathway,
  version,
  grantedAt,
}: Omit<PathwayConsentCheckpoint, 'purpose'>): Promise<ConsentRecord> {
  const record = await read((entries) => findConsent(entries, recordId));
  const isActive =
    record?.status === 'granted' &&
    record.purpose === 'pathway_submission' &&
    record.pathway === pathway &&
    record.version === version &&
    record.grantedAt === grantedAt;
  if (isActive) return record;
  throw new Error('The pathway consent checkpoint is missing, withdrawn, or does not match this submission.');
}

export function recordAnonymousAggregateConsent({
  version,
  now = new Date(),
}: {
  version: string;
  now?: Date;
}): Promise<AnonymousAggregateConsentCheckpoint> {
  return inTurn(async () => appendAnonymousAggregateConsent(await readLedger(), version, now));
}

/** Uses the consent that the report already has, or records a new one if that was withdrawn or its text has changed. */
export function resolveAnonymousAggregateConsent({
  checkpoint,
  version,
  now = new Date(),
}: {
  checkpoint?: AnonymousAggregateConsentCheckpoint | null | undefined;
  version: string;
  now?: Date;
}): Promise<AnonymousAggregateConsentCheckpoint> {
  return inTurn(async () => {
    const entries = await readLedger();
    if (checkpoint?.version !== version) return appendAnonymousAggregateConsent(entries, version, now);
    const record = findConsent(entries, checkpoint.recordId);
    const matches =
      record?.purpose === 'anonymous_aggregate' &&
      record.version === version &&
      record.grantedAt === checkpoint.grantedAt;
    if (!matches) {
      throw new Error('The anonymous aggregate consent checkpoint is missing or does not match this submission.');
    }
    if (record.status === 'withdrawn') return appendAnonymousAggregateConsent(entries, version, now);
    return checkpoint;
  });
}

async function appendAnonymousAggregateConsent(
  entries: LedgerEntry[],
  version: string,
  now: Date,
): Promise<AnonymousAggregateConsentCheckpoint> {
  const record = await append(entries, granted('anonymous_aggregate', version, now, 'anonymous-map'));
  const { id: recordId, grantedAt } = record;
  return { recordId, purpose: 'anonymous_aggregate', version, grantedAt, ingestionId: crypto.randomUUID() };
}

/** Stores a consent that the server has created. If it was withdrawn meanwhile, it stays withdrawn. */
export function recordServerConsent({
  id,
  purpose,
  version,
  textId,
  pathway,
  draftId,
  partOf,
  grantedAt,
}: {
  id: string;
  purpose: string;
  version: string;
  textId?: string | undefined;
  pathway?: string | undefined;
  draftId?: string | undefined;
  partOf?: string | undefined;
  grantedAt: string;
}): Promise<ConsentRecord> {
  return inTurn(async () => {
    const entries = await readLedger();
    const known = findConsent(entries, id);
    if (!known) {
      return append(entries, {
        id,
        recordType: 'consent',
        purpose,
        version,
        ...(textId && { textId }),
        status: 'granted',
        ...(pathway && { pathway }),
        ...(draftId && { draftId }),
        ...(partOf && { partOf }),
        grantedAt,
      });
    }
    if (known.purpose !== purpose) throw new Error('A different privacy record already uses this consent id.');
    return known;
  });
}

export async function getActiveOnlineAssistantConsent(version?: string | null): Promise<ConsentRecord | null> {
  return version ? read((entries) => findOnlineAssistantConsent(entries, version)) : null;
}

export function recordOnlineAssistantConsent({
  version,
  now = new Date(),
}: {
  version: string;
  now?: Date;
}): Promise<ConsentRecord> {
  return inTurn(async () => {
    const entries = await readLedger();
    return findOnlineAssistantConsent(entries, version) ?? append(entries, granted('online_assistant', version, now));
  });
}

/** For any version of the text. */
export function hasGrantedOnlineAssistantConsent(): Promise<boolean> {
  return read((entries) => entries.some(isGrantedOnlineAssistantConsent));
}

/** Gives how many consents were withdrawn. */
export function withdrawOnlineAssistantConsent(now = new Date()): Promise<number> {
  return inTurn(async () => {
    const entries = await readLedger();
    const withdrawn = entries.filter(isGrantedOnlineAssistantConsent).length;
    if (withdrawn > 0) {
      await writeLedger(
        entries.map((entry) =>
          isGrantedOnlineAssistantConsent(entry) ? withdraw(entry, now, ONLINE_REPLY_WARNING) : entry,
        ),
      );
    }
    return withdrawn;
  });
}

export function getConsentLedgerStatuses(ids: readonly string[]): Promise<Map<string, ConsentLedgerStatus>> {
  return read((entries) => new Map(ids.map((id) => [id, statusOf(findConsent(entries, id))])));
}

const withdrawals = createListeners<[consentId: string]>();

/** What depends on a consent ends with it. */
export const onConsentWithdrawn = (listener: (consentId: string) => void) => withdrawals.add(listener);

/** Takes effect on this phone at once. `remoteWithdrawalStatus` says whether the server knows. */
export async function withdrawConsent(id: string, now = new Date()): Promise<ConsentRecord> {
  const withdrawn = await change(id, (record) => {
    if (record.status === 'withdrawn') return record;
    return {
      ...withdraw(record, now, SHARING_WARNING),
      ...(requiresRemoteWithdrawal(record.purpose) && { remoteWithdrawalStatus: 'pending' }),
    };
  });
  withdrawals.tell(id);
  return withdrawn;
}

/** After the server has acknowledged the withdrawal. */
export function confirmRemoteConsentWithdrawal(id: string): Promise<ConsentRecord> {
  return change(id, (record) => {
    if (!requiresRemoteWithdrawal(record.purpose) || record.status !== 'withdrawn') {
      throw new Error('Remote withdrawal can only confirm a withdrawn server-held consent.');
    }
    return { ...record, remoteWithdrawalStatus: 'confirmed' };
  });
}

export async function recordPolicyAcceptance(
  { documentType, version, locale, sha256, ...document }: PolicyDocument,
  now = new Date(),
): Promise<PolicyAcceptanceRecord> {
  const isApproved = document.acceptanceEnabled && document.reviewStatus === 'approved' && document.effectiveDate;
  if (!isApproved || !sha256) throw new Error('This policy document is not approved for acceptance.');
  return inTurn(async () =>
    append(await readLedger(), {
      id: crypto.randomUUID(),
      recordType: 'policy_acceptance',
      documentType,
      version,
      locale,
      sha256,
      acceptedAt: now.toISOString(),
    }),
  );
}

/**
 * The ledger that a restored backup leaves behind: what was withdrawn on this phone since, or never was in the backup, stays
 * withdrawn, and what the server holds can still be withdrawn. Both are stored texts.
 */
export function keepWithdrawals(restored: string | undefined, current: string | null | undefined): string | undefined {
  const consents = parseLedger(current).filter(isConsentRecord);
  const withdrawn = consents.filter(({ status }) => status === 'withdrawn');
  const entries = parseLedger(restored).map((entry) => withdrawn.find(({ id }) => id === entry.id) ?? entry);
  const ids = new Set(entries.map(({ id }) => id));
  const standing = consents.filter(({ status, purpose }) => status === 'granted' && requiresRemoteWithdrawal(purpose));
  const missing = [...withdrawn, ...standing.map(withoutReport)].filter(({ id }) => !ids.has(id));
  return withdrawn.length + missing.length === 0 ? restored : JSON.stringify([...entries, ...missing]);
}

/** `ledger` is a stored text. */
export const withdrawnIn = (ledger: string): ConsentRecord[] =>
  parseLedger(ledger)
    .filter(isConsentRecord)
    .filter(({ status }) => status === 'withdrawn');

/** The restored report is from before the consent. It would seem that its person has said "no" since. */
const withoutReport = ({ draftId: _, ...consent }: ConsentRecord): ConsentRecord => consent;

function parseLedger(text: string | null | undefined): LedgerEntry[] {
  return (text && parseStored(z.array(z.custom<LedgerEntry>(isEntry)), text)) || [];
}

const isEntry = (value: unknown) => typeof value === 'object' && value !== null;

async function append<Entry extends LedgerEntry>(entries: readonly LedgerEntry[], entry: Entry): Promise<Entry> {
  await writeLedger([...entries, entry]);
  return entry;
}

/** Writes only if `update` returned a new list. */
function change(id: string, update: (record: ConsentRecord) => ConsentRecord): Promise<ConsentRecord> {
  return inTurn(async () => {
    const entries = await readLedger();
    const record = findConsent(entries, id);
    if (!record) throw new Error('Consent record not found.');
    const next = update(record);
    if (next !== record) await writeLedger(entries.map((entry) => (entry === record ? next : entry)));
    return next;
  });
}

function granted(purpose: string, version: string, now: Date, pathway?: ReportPathway): ConsentRecord {
  return {
    id: crypto.randomUUID(),
    recordType: 'consent',
    purpose,
    version,
    status: 'granted',
    ...(pathway && { pathway }),
    grantedAt: now.toISOString(),
  };
}

function withdraw(record: ConsentRecord, now: Date, externalSharingWarning: string): ConsentRecord {
  return {
    ...record,
    status: 'withdrawn',
    withdrawnAt: now.toISOString(),
    withdrawalEffect: 'future_processing_only',
    externalSharingWarning,
  };
}

export function isConsentRecord(entry: LedgerEntry): entry is ConsentRecord {
  return entry.recordType === 'consent';
}

function isGrantedOnlineAssistantConsent(entry: LedgerEntry): entry is ConsentRecord {
  return isConsentRecord(entry) && entry.purpose === 'online_assistant' && entry.status === 'granted';
}

function findConsent(entries: readonly LedgerEntry[], id: string): ConsentRecord | undefined {
  return entries.filter(isConsentRecord).find((entry) => entry.id === id);
}

function findOnlineAssistantConsent(entries: readonly LedgerEntry[], version: string): ConsentRecord | null {
  return entries.filter(isGrantedOnlineAssistantConsent).findLast((entry) => entry.version === version) ?? null;
}

function statusOf(record: ConsentRecord | undefined): ConsentLedgerStatus {
  if (!record) return 'missing';
  if (record.status === 'granted') return 'granted';
  return record.remoteWithdrawalStatus === 'pending' ? 'withdrawal_pending' : 'withdrawn';
}

function timeOf(entry: LedgerEntry): string {
  return isConsentRecord(entry) ? entry.grantedAt : entry.acceptedAt;
}
