// Keeps the consents for partner organisations the same on the server, in the ledger and in the reports.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import {
  devPrivacyWarn,
  getPrivacySafeErrorReason,
  getPrivacySafeHttpStatus,
} from '~/core/diagnostics/privacyDiagnostics';
import { isValidUuid } from '~/core/uuid';
import { DORVA_PARTNER_STABLE_ID, getPartnerConsentEntry } from '~/data/partnerConsents';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import {
  type ConsentStamp,
  getPartnerConsentRecordIds,
  isCallWanted,
  isSharingWanted,
  markPartnerSharingWithdrawn,
  mayBeWithPartner,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import {
  type ConsentRecord,
  getConsentLedgerStatuses,
  isConsentRecord,
  listPrivacyHistory,
  recordServerConsent,
  withdrawConsent,
} from './consentLedger';
import { createServerConsent, listServerConsents, type ServerConsent } from './serverConsents';
import {
  retryPendingWithdrawals,
  type WithdrawalResult,
  withdrawConsentForFutureProcessing,
  withdrawPartnerConsent,
} from './withdrawal';

type PartnerPurpose = 'partner_follow_up' | 'partner_callback';
/** In the order in which they are withdrawn. */
const PARTNER_PURPOSES: readonly string[] = ['partner_follow_up', 'partner_callback'] satisfies PartnerPurpose[];

export class PartnerSharingConsentUnknownError extends Error {
  override name = 'PartnerSharingConsentUnknownError';

  constructor() {
    super('This phone does not hold the consent records for this report.');
  }
}

/**
 * Has the server hold each agreement that it doesn't hold yet, just before a report goes to a partner. What was made stays
 * made, so that trying again after a failure makes only the rest.
 */
export async function ensurePartnerConsentRecords({
  draftId,
  sharing,
  pathway,
}: {
  draftId: string;
  sharing: PartnerSharing;
  pathway: ReportPathway;
}): Promise<PartnerSharing> {
  if (!sharing.followUpConsent) throw new Error('Partner sharing has no recorded agreement.');
  const entry = getPartnerConsentEntry(sharing.partnerStableId);
  if (!entry) throw new Error('This phone has no consent wording for this partner.');

  let current = sharing;
  /** False when the person said "no" meanwhile, or the report has gone, perhaps with them: nobody else may find the consent here. */
  async function hold(
    purpose: PartnerPurpose,
    version: string,
    { recordId, textId, agreedAt }: ConsentStamp,
    withRecord: (recordId: string) => PartnerSharing,
  ): Promise<boolean> {
    let held = { id: recordId ?? '', grantedAt: agreedAt };
    if (!recordId) {
      held = await createServerConsent(purpose, version);
      current = withRecord(held.id);
      let isRefused = false;
      const noting = draftStorage.updateExistingDraft(draftId, ({ partnerSharing: stored }) => {
        isRefused = !isSharingWanted(stored);
        if (isRefused) return null;
        if (!isCallWanted(stored)) current = withoutCall(current);
        return { partnerSharing: current };
      });
      const report = await noting.catch(async (error) => {
        // Nobody would know of it, and a full phone makes another one at each try.
        await withdrawPartnerConsent(held.id).catch(() => {});
        throw error;
      });
      if (!report) {
        await (isRefused ? releaseConsentsOf(draftId, current) : releaseUnusedPartnerConsents(current));
        return false;
      }
    }
    // Also one from before: the app may have been closed just here.
    const partOf = purpose === 'partner_callback' ? current.followUpConsent?.recordId : undefined;
    await recordServerConsent({ ...held, purpose, version, textId, pathway, draftId, partOf });
    return true;
  }

  const followUp = sharing.followUpConsent;
  const isHeld = await hold('partner_follow_up', entry.followUpVersion, followUp, (recordId) => ({
    ...current,
    followUpConsent: { ...followUp, recordId },
  }));
  const { callback } = current;
  const agreement = callback?.requested ? callback.consent : undefined;
  if (isHeld && callback && agreement) {
    if (!entry.callbackVersion) throw new Error('This phone has no callback wording for this partner.');
    await hold('partner_callback', entry.callbackVersion, agreement, (recordId) => ({
      ...current,
      callback: { ...callback, consent: { ...agreement, recordId } },
    }));
  }
  return current;
}

const withoutCall = ({ callback: _, ...others }: PartnerSharing): PartnerSharing => others;

/** If only the callback was withdrawn, the person still has to choose everything again. */
export async function hasWithdrawnPartnerConsent(sharing: PartnerSharing | null | undefined): Promise<boolean> {
  if (sharing?.withdrawnAt || sharing?.callback?.withdrawnAt) return true;
  const ids = partnerConsentIds(sharing);
  return ids.length > 0 && hasWithdrawn(ids);
}

/**
 * What was withdrawn on this phone is marked on the reports too, also when the server has not heard of it yet. With the
 * sharing ends the callback, and with a next step each earlier agreement to it.
 */
export async function withdrawConsentFromPrivacySettings(id: string): Promise<WithdrawalResult> {
  try {
    const [repeated, callbacks] = [await findRepeated(id), await findCallbacksOf(id)];
    const [result] = await allOf([
      withdrawConsentForFutureProcessing(id),
      ...repeated.map(withdrawConsentForFutureProcessing),
      ...callbacks.map(withdrawConsentFromPrivacySettings),
    ]);
    return result as WithdrawalResult;
  } finally {
    try {
      if (await hasWithdrawn([id])) await markDraftsForWithdrawnPartnerConsent(id);
    } catch (error) {
      warnOfFailure('partner draft withdrawal marking failed', error);
    }
  }
}

/** Each is withdrawn on this phone at once, even if the server can't be told of the first. Fails if one did. */
async function allOf<Result>(withdrawals: Promise<Result>[]): Promise<Result[]> {
  await Promise.allSettled(withdrawals);
  return Promise.all(withdrawals);
}

/** Whoever confirmed the same next step of a report again has agreed to it twice. */
async function findRepeated(id: string): Promise<string[]> {
  const history = (await listPrivacyHistory()).filter(isConsentRecord);
  const given = history.find((consent) => consent.id === id);
  if (given?.purpose !== 'pathway_submission' || !given.draftId) return [];
  return history
    .filter(({ status, purpose, pathway, draftId }) => {
      const isSame = purpose === given.purpose && pathway === given.pathway && draftId === given.draftId;
      return isSame && status === 'granted';
    })
    .flatMap((other) => (other.id === id ? [] : other.id));
}

/** Older entries don't name the sharing they belong to; the report still does. */
async function findCallbacksOf(id: string): Promise<string[]> {
  const named = (await listPrivacyHistory()).flatMap((entry) =>
    isConsentRecord(entry) && entry.partOf === id ? entry.id : [],
  );
  if (named.length > 0) return named;
  const drafts = await draftStorage.getAllDrafts().catch(() => []);
  const report = drafts.find(({ partnerSharing }) => scopeOf(partnerSharing, id) === 'follow_up');
  const callback = report?.partnerSharing?.callback?.consent?.recordId;
  if (!report?.partnerSharing || !callback) return [];
  await noteHeldConsents(report.id, report.partnerSharing);
  return [callback];
}

/** The consents that their person took back, and of which the server doesn't know that yet. */
export async function listUnheardWithdrawals(): Promise<string[]> {
  const history = (await listPrivacyHistory()).filter(isConsentRecord);
  const waiting = history.filter(({ remoteWithdrawalStatus }) => remoteWithdrawalStatus === 'pending');
  return [...waiting, ...(await findForgotten(history).catch(() => []))].map(({ id }) => id);
}

/** What a person took back without a signal goes to the server as soon as that may work again. Never fails. */
export async function sendWaitingWithdrawals(): Promise<void> {
  for (const id of await listUnheardWithdrawals().catch(() => [])) {
    await withdrawConsentFromPrivacySettings(id).catch((error) => warnOfFailure('waiting withdrawal failed', error));
  }
}

/**
 * The last chance before the session that gave them goes. Returns how many withdrawals the server still has to hear of. Never
 * rejects, and takes a few seconds at most.
 */
export async function sendLastWithdrawals(): Promise<number> {
  for (const id of await listUnheardWithdrawals().catch(() => [])) await withdrawConsent(id).catch(() => {});
  return retryPendingWithdrawals();
}

/** The app may have been closed after a "no" was stored, or a new agreement, and before the earlier one was withdrawn. */
async function findForgotten(history: readonly ConsentRecord[]): Promise<ConsentRecord[]> {
  const standing = history.filter(
    ({ purpose, status, draftId }) => draftId && status === 'granted' && PARTNER_PURPOSES.includes(purpose),
  );
  if (standing.length === 0) return [];
  const drafts = await draftStorage.getAllDrafts();
  return standing.filter(({ id, draftId }) => {
    const report = drafts.find((draft) => draft.id === draftId);
    const sharing = report?.partnerSharing;
    return report && (sharing?.withdrawnAt || !getPartnerConsentRecordIds(sharing).includes(id));
  });
}

/** For consents that a report on this phone no longer uses, though a partner may have got it under them. */
export async function releaseConsentsOf(draftId: string, sharing: PartnerSharing): Promise<void> {
  await noteHeldConsents(draftId, sharing).catch(() => {});
  await releaseUnusedPartnerConsents(sharing);
}

/** For a report that was sent without sharing it with the partner. Never fails: what remains can be withdrawn later. */
export async function releaseUnusedPartnerConsents(sharing: PartnerSharing): Promise<void> {
  for (const id of partnerConsentIds(sharing)) {
    try {
      await withdrawPartnerConsent(id);
    } catch (error) {
      devPrivacyWarn('unused partner consent withdrawal failed', {
        reason: getPrivacySafeErrorReason(error),
        status: getPrivacySafeHttpStatus(error),
      });
    }
  }
}

/**
 * A report that has not been sent yet goes without the partner from now on, also when the server can't be asked. It fails as long
 * as a partner that has the report, or may have it, can still read it. Once it can't, a full phone need not note that.
 */
export async function stopPartnerSharing(draft: ReportDraft): Promise<PartnerSharing> {
  let held = draft.partnerSharing;
  const marking = draftStorage.updateExistingDraft(draft.id, ({ partnerSharing, ...stored }) => {
    // It may have been sent since the page read it.
    held = partnerSharing ?? held;
    const isSent =
      partnerSharing?.outcome?.status === 'routed' || getCaseIdFor(stored, stored.selectedPathway ?? 'escalate');
    return partnerSharing && !isSent
      ? { partnerSharing: markPartnerSharingWithdrawn(partnerSharing, 'follow_up') }
      : null;
  });
  const unsent = await marking.catch((error) => {
    // Without its consent the partner can't get it any more, either.
    if (held?.followUpConsent?.recordId) return null;
    throw error;
  });
  if (unsent?.partnerSharing && !mayBeWithPartner(unsent)) {
    void releaseUnusedPartnerConsents(unsent.partnerSharing);
    return unsent.partnerSharing;
  }
  const sharing = unsent?.partnerSharing ?? held;
  const ids = partnerConsentIds(sharing);
  if (!sharing?.followUpConsent?.recordId || ids.length === 0) throw new PartnerSharingConsentUnknownError();
  await noteHeldConsents(draft.id, sharing).catch(() => {});
  await allOf(ids.map(withdrawPartnerConsent));
  const saving = draftStorage.updateExistingDraft(draft.id, ({ partnerSharing = sharing }) => ({
    partnerSharing: markPartnerSharingWithdrawn(partnerSharing, 'follow_up'),
  }));
  const saved = await saving.catch(() => null);
  return saved?.partnerSharing ?? markPartnerSharingWithdrawn(sharing, 'follow_up');
}

/** The phone may have had no time or room to note them. Without that, a withdrawal that fails now would be forgotten. */
async function noteHeldConsents(draftId: string, { followUpConsent, callback }: PartnerSharing): Promise<void> {
  const held = { partner_follow_up: followUpConsent, partner_callback: callback?.consent };
  for (const [purpose, stamp] of Object.entries(held)) {
    if (!stamp || !isValidUuid(stamp.recordId)) continue;
    const { recordId: id, version, textId, agreedAt: grantedAt } = stamp;
    const partOf = stamp === followUpConsent ? undefined : followUpConsent?.recordId;
    await recordServerConsent({ id, purpose, version, textId, draftId, partOf, grantedAt });
  }
}

/**
 * With one partner or, without an id, with all of them. Gives how many consents were withdrawn. Fails without the server, but
 * what this phone knows of goes there by itself later.
 */
export async function stopAllPartnerSharing(partnerStableId?: string): Promise<number> {
  const withdrawAll = async (consents: readonly ServerConsent[]) => {
    const ids = PARTNER_PURPOSES.flatMap((wanted) =>
      consents.flatMap((consent) => {
        const { id, purpose, status } = consent;
        const isMeant = !partnerStableId || belongsToPartner(consent, partnerStableId);
        return purpose === wanted && status === 'granted' && isValidUuid(id) && isMeant ? id : [];
      }),
    );
    await allOf(
      ids.map(async (id) => {
        await withdrawPartnerConsent(id);
        await markDraftsForWithdrawnPartnerConsent(id).catch((error) =>
          warnOfFailure('partner draft withdrawal marking failed', error),
        );
      }),
    );
    return ids.length;
  };
  try {
    return await withdrawAll(await listServerConsents());
  } catch (error) {
    const known = (await listPrivacyHistory()).filter(isConsentRecord);
    await withdrawAll(known.map(({ version, ...consent }) => ({ ...consent, consentVersion: version })));
    throw error;
  }
}

/** Returns how many reports had the consent. */
export async function markDraftsForWithdrawnPartnerConsent(id: string): Promise<number> {
  let marked = 0;
  for (const draft of await draftStorage.getAllDrafts()) {
    if (!scopeOf(draft.partnerSharing, id)) continue;
    // Reads the report again, because it may have changed since.
    const saved = await draftStorage.updateExistingDraft(draft.id, ({ partnerSharing }) => {
      const scope = scopeOf(partnerSharing, id);
      return partnerSharing && scope && { partnerSharing: markPartnerSharingWithdrawn(partnerSharing, scope) };
    });
    if (saved) marked += 1;
  }
  return marked;
}

/** For a report from a backup: its person may have taken it back from the partner since. */
export function markWithdrawals(sharing: PartnerSharing, withdrawn: readonly ConsentRecord[]): PartnerSharing {
  return withdrawn.reduce((marked, { id, withdrawnAt }) => {
    const scope = scopeOf(marked, id);
    return scope ? markPartnerSharingWithdrawn(marked, scope, withdrawnAt ? new Date(withdrawnAt) : undefined) : marked;
  }, sharing);
}

function scopeOf(sharing: PartnerSharing | undefined, consentId: string): 'follow_up' | 'callback' | undefined {
  if (sharing?.followUpConsent?.recordId === consentId) return 'follow_up';
  if (sharing?.callback?.consent?.recordId === consentId) return 'callback';
}

function partnerConsentIds(sharing: PartnerSharing | null | undefined): string[] {
  return getPartnerConsentRecordIds(sharing).filter(isValidUuid);
}

async function hasWithdrawn(ids: readonly string[]): Promise<boolean> {
  const statuses = [...(await getConsentLedgerStatuses(ids)).values()];
  return statuses.some((status) => status === 'withdrawn' || status === 'withdrawal_pending');
}

/** The oldest consents name no wording; they were all for the first partner. */
function belongsToPartner({ purpose, consentVersion }: ServerConsent, partnerStableId: string): boolean {
  if (!consentVersion) return partnerStableId === DORVA_PARTNER_STABLE_ID;
  const prefix = `${purpose === 'partner_callback' ? 'partner-callback' : 'partner-follow-up'}.${partnerStableId}.v`;
  return consentVersion.startsWith(prefix) && /^[0-9]+$/.test(consentVersion.slice(prefix.length));
}
