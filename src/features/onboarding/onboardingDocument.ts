// The one stored record of the first run: what each user of this phone has set up, and what holds for the phone as a
// whole. It stays readable without a key, so that the first screen never waits for one.
import { withStartupFallback } from '~/core/startupTiming';
import { lookUntilRead, readAgain } from '~/core/storage/readAgain';
import { ONBOARDING_STORAGE_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { keyValueStore } from '~/phone/keyValueStore';
export const ONBOARDING_ANONYMOUS_USER_KEY = 'anonymous';
export const PERSISTENCE_VERSION = 3;
export const ONBOARDING_STARTUP_HARD_LIMIT_MS = 10_000;
/** Used as completion time if setup is done but its time is unknown. */
export const MIGRATED_PHONE_SETUP_AT = 'migrated';

export type StealthSettings = { trigger: string; enableVibration: boolean; enableAutoRecord: boolean };
export type OnboardingState = {
  steps: { PhoneSetup: boolean };
  permissionStatus: Record<string, string>;
  stealthSettings: StealthSettings | null;
};
export type PrivacyNoticeRecord = { version: string; acceptedAt: string };
export type PhoneSetupRecord = { completedAt: string };
export type OnboardingUsers = Record<string, OnboardingState>;
export type OnboardingDocument = {
  users: OnboardingUsers;
  privacyNotice: PrivacyNoticeRecord | null;
  phoneSetup: PhoneSetupRecord | null;
};

export const DEFAULT_ONBOARDING_STATE: OnboardingState = {
  steps: { PhoneSetup: false },
  permissionStatus: { location: 'pending', audio: 'pending' },
  stealthSettings: null,
};
export const EMPTY_ONBOARDING_DOCUMENT: OnboardingDocument = { users: {}, privacyNotice: null, phoneSetup: null };

type Fields = Record<string, unknown>;
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const isText = (value: unknown): value is string => typeof value === 'string' && value.length > 0;

/** Setup was three steps before version 3; whoever had done all of them need not do the one that replaced them. */
const FORMER_STEPS = ['Onboarding', 'PermissionGate', 'StealthTriggerSetup'];

export function mergeOnboardingState(record: unknown, version = PERSISTENCE_VERSION): OnboardingState {
  const from = isRecord(record) ? record : {};
  const steps = isRecord(from.steps) ? from.steps : {};
  const formerlyDone = version < 3 && FORMER_STEPS.every((step) => steps[step] === true);
  const permissions = isRecord(from.permissionStatus) ? (from.permissionStatus as Record<string, string>) : {};
  const stealth = isRecord(from.stealthSettings) ? (from.stealthSettings as Partial<StealthSettings>) : null;
  return {
    steps: { PhoneSetup: typeof steps.PhoneSetup === 'boolean' ? steps.PhoneSetup : formerlyDone },
    permissionStatus: { ...DEFAULT_ONBOARDING_STATE.permissionStatus, ...permissions },
    stealthSettings: stealth && {
      trigger: stealth.trigger ?? 'shake',
      enableVibration: stealth.enableVibration ?? true,
      enableAutoRecord: stealth.enableAutoRecord ?? false,
    },
  };
}

/** Never fails: parts that can't be read count as missing. */
export function parseOnboardingDocument(text: string | null | undefined): OnboardingDocument {
  const stored = parseRecord(text);
  if (!stored) return EMPTY_ONBOARDING_DOCUMENT;
  const document = readStoredForm(stored);
  if (document.phoneSetup || !Object.values(document.users).some((user) => user.steps.PhoneSetup)) return document;
  return { ...document, phoneSetup: { completedAt: MIGRATED_PHONE_SETUP_AT } };
}

function parseRecord(text: string | null | undefined): Fields | null {
  if (!text) return null;
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

function readStoredForm(stored: Fields): OnboardingDocument {
  if (typeof stored.version === 'number' && (isRecord(stored.users) || stored.users === null)) {
    const { privacyNotice: notice, phoneSetup } = stored;
    return {
      users: readUsers(stored.users ?? {}, stored.version),
      privacyNotice:
        isRecord(notice) && isText(notice.version) && isText(notice.acceptedAt)
          ? { version: notice.version, acceptedAt: notice.acceptedAt }
          : null,
      phoneSetup:
        isRecord(phoneSetup) && isText(phoneSetup.completedAt) ? { completedAt: phoneSetup.completedAt } : null,
    };
  }
  // Two older forms: one state for everybody, then one state per user.
  const isSingleState = ['steps', 'permissionStatus', 'stealthSettings'].some((member) => member in stored);
  const users = isSingleState ? { [ONBOARDING_ANONYMOUS_USER_KEY]: stored } : stored;
  return { ...EMPTY_ONBOARDING_DOCUMENT, users: readUsers(users, 1) };
}

function readUsers(users: Fields, version: number): OnboardingUsers {
  const states = Object.entries(users).filter(([, state]) => isRecord(state));
  return Object.fromEntries(states.map(([key, state]) => [key, mergeOnboardingState(state, version)]));
}

export function parsePersistedOnboardingStore(text: string | null | undefined): OnboardingUsers {
  return parseOnboardingDocument(text).users;
}

export function serializeOnboardingStore(
  users: OnboardingUsers,
  privacyNotice?: PrivacyNoticeRecord | null,
  phoneSetup?: PhoneSetupRecord | null,
): string {
  return JSON.stringify({
    version: PERSISTENCE_VERSION,
    users,
    ...(privacyNotice && { privacyNotice }),
    ...(phoneSetup && { phoneSetup }),
  });
}

export async function readOnboardingDocument(): Promise<OnboardingDocument> {
  return parseOnboardingDocument(await keyValueStore.get(ONBOARDING_STORAGE_KEY));
}

export async function readPersistedOnboardingStates(): Promise<OnboardingUsers> {
  return (await readOnboardingDocument()).users;
}

const write = createWriteQueue();

/**
 * Changes run one after the other, each on the result of the one before, so that a slow save never undoes a later one.
 */
function change(step: (document: OnboardingDocument) => OnboardingDocument): Promise<OnboardingDocument> {
  return write(async () => {
    const next = step(await readOnboardingDocument());
    const text = serializeOnboardingStore(next.users, next.privacyNotice, next.phoneSetup);
    await keyValueStore.set(ONBOARDING_STORAGE_KEY, text);
    return next;
  });
}

export async function updatePersistedOnboardingState(
  userKey: string,
  update: (state: OnboardingState) => OnboardingState,
): Promise<{ state: OnboardingState; users: OnboardingUsers }> {
  const { users } = await change((document) => {
    const current = mergeOnboardingState(document.users[userKey] ?? DEFAULT_ONBOARDING_STATE);
    return { ...document, users: { ...document.users, [userKey]: mergeOnboardingState(update(current)) } };
  });
  return { state: users[userKey] ?? DEFAULT_ONBOARDING_STATE, users };
}

export async function persistPrivacyNoticeAcceptance(version: string, at = new Date()): Promise<PrivacyNoticeRecord> {
  const privacyNotice = { version, acceptedAt: at.toISOString() };
  await change((document) => ({ ...document, privacyNotice }));
  return privacyNotice;
}

/** Keeps the time of the first completion when the phone is set up again. */
export async function persistPhoneSetupComplete(at = new Date()): Promise<PhoneSetupRecord> {
  const now = { completedAt: at.toISOString() };
  const { phoneSetup } = await change((document) => ({ ...document, phoneSetup: document.phoneSetup ?? now }));
  return phoneSetup ?? now;
}

/** The stored text without anybody else's state: whoever reads the copy would learn who was here before. */
export function onboardingForCopy(text: string, userKey: string): string {
  const { users, privacyNotice, phoneSetup } = parseOnboardingDocument(text);
  const own = Object.entries(users).filter(([key]) => key === userKey);
  if (own.length === Object.keys(users).length) return text;
  return serializeOnboardingStore(Object.fromEntries(own), privacyNotice, phoneSetup);
}

/** A copy that comes back to the phone leaves everybody else's state there. */
export function onboardingFromCopy(copy: string, onPhone: string): string {
  const { users, privacyNotice, phoneSetup } = parseOnboardingDocument(copy);
  const now = parseOnboardingDocument(onPhone).users;
  if (Object.keys(now).every((key) => key in users)) return copy;
  return serializeOnboardingStore({ ...now, ...users }, privacyNotice, phoneSetup);
}

export function hasSavedStealthChoice(document: Pick<OnboardingDocument, 'users'>): boolean {
  return Object.values(document.users).some((user) => user.stealthSettings !== null);
}

export type OnboardingStartupRead =
  { status: 'loaded'; document: OnboardingDocument } | { status: 'timed-out'; late: Promise<OnboardingDocument> };

/**
 * A slow store is waited for and only noted; past the hard limit the caller decides what a late answer is worth. One that
 * fails is asked until it answers: an empty document would send whoever uses the app through the first run again.
 */
export async function readOnboardingDocumentForStartup({
  read = readOnboardingDocument,
  budgetMs,
  onBudget,
  hardLimitMs = ONBOARDING_STARTUP_HARD_LIMIT_MS,
  onFailed,
}: {
  read?: () => Promise<OnboardingDocument>;
  budgetMs: number;
  onBudget: () => void;
  hardLimitMs?: number;
  onFailed: (error: unknown) => void;
}): Promise<OnboardingStartupRead> {
  const first = readAgain(read);
  const late = first.catch((error) => {
    onFailed(error);
    return new Promise<OnboardingDocument>((resolve) => lookUntilRead(read, resolve));
  });
  const budget = setTimeout(onBudget, budgetMs);
  try {
    const document = await withStartupFallback(first, hardLimitMs, null);
    return document ? { status: 'loaded', document } : { status: 'timed-out', late };
  } catch {
    return { status: 'timed-out', late };
  } finally {
    clearTimeout(budget);
  }
}
