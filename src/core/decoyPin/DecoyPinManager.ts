// The PIN that leads from the calculator back to the app. If it can't be read, that never means "there is no PIN": this
// would open the settings to anybody, or lock out the owner.
import { DECOY_PIN_SHEET_COPY, DECOY_PIN_STATUS_COPY } from '~/i18n/safetyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { ownerAuthentication } from '~/phone/ownerAuthentication';
import { secureStore } from '~/phone/secureStore';
import { createListeners } from '../createListeners';
import { isDecoyHeld } from '../decoyHold';
import { warnOfFailure } from '../diagnostics/noteFailure';
import { withStartupFallback } from '../startupTiming';
import { encryptedKeyValueStore } from '../storage/encryptedKeyValueStore';
import { LocalEncryptionKeyMissingError } from '../storage/localDataKey';
import { readAgain } from '../storage/readAgain';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from '../storage/resilientSecureStore';
import {
  answersFor,
  DECOY_PIN_ATTEMPTS_STORE_KEY,
  DECOY_PIN_SPARE_KEY,
  DECOY_PIN_STORE_KEY,
  itemsThat,
} from '../storage/storageKeys';
import { createWriteQueue } from '../storage/writeQueue';
import {
  createVerifier,
  type DecoyPinConfig,
  isPinFormat,
  matches,
  needsUpgrade,
  parseConfig,
  runEqualizer,
} from './decoyPinVerifier';
import {
  afterFailure,
  isForgotten,
  isLockedOut,
  NO_ATTEMPTS,
  type PinAttemptRecord,
  parseAttempts,
  withoutFuture,
} from './pinAttempts';

const HURRY_MS = 150;
const SAVE_FAILED = DECOY_PIN_SHEET_COPY.confirm.saveFailed;
const { storage: STORAGE_COPY, exitAuth: EXIT_AUTH_COPY } = DECOY_PIN_STATUS_COPY;

export type DecoyPinStorageStatus = {
  secure: boolean;
  storage: 'secure-store' | 'unavailable';
  platform: 'android';
  message: string;
};

/** Whether the phone can ask for its screen lock before the calculator is left. */
export type ExitAuthStatus = {
  available: boolean;
  method: 'device-auth' | 'unavailable';
  platform: 'android';
  message: string;
};

/** "none" is certain, and means that nobody could leave the calculator. "unreadable" may pass in a moment. */
export type PinStatus = 'usable' | 'none' | 'unreadable';

export class DecoyPinManager {
  private static instance?: DecoyPinManager;
  /**
   * Comparing and changing the PIN run one after the other, so that every guess is counted and no old PIN overwrites a
   * new one.
   */
  private readonly inTurn = createWriteQueue();
  /** The last answers, until the PIN changes. */
  private known: DecoyPinConfig | null = null;
  private status?: PinStatus;
  private changes = 0;
  private readonly gone = createListeners();

  static getInstance(): DecoyPinManager {
    DecoyPinManager.instance ??= new DecoyPinManager();
    return DecoyPinManager.instance;
  }

  async getStorageStatus(): Promise<DecoyPinStorageStatus> {
    const unavailable = { secure: false, storage: 'unavailable', platform: 'android' } as const;
    try {
      return (await isSecureStoreAvailable())
        ? { secure: true, storage: 'secure-store', platform: 'android', message: STORAGE_COPY.secure }
        : { ...unavailable, message: STORAGE_COPY.unavailable };
    } catch (error) {
      warnOfFailure('decoy pin secure storage check failed', error);
      return { ...unavailable, message: STORAGE_COPY.unverified };
    }
  }

  async getExitAuthStatus(): Promise<ExitAuthStatus> {
    const unavailable = { available: false, method: 'unavailable', platform: 'android' } as const;
    try {
      return (await ownerAuthentication.isEnrolled())
        ? { available: true, method: 'device-auth', platform: 'android', message: EXIT_AUTH_COPY.available }
        : { ...unavailable, message: EXIT_AUTH_COPY.unavailable };
    } catch (error) {
      warnOfFailure('decoy pin exit auth capability check failed', error);
      return { ...unavailable, message: EXIT_AUTH_COPY.unverified };
    }
  }

  /** Throws an error with a message for the person. */
  async setPinConfig(pin: string, requireToExit: boolean): Promise<void> {
    if (requireToExit) {
      const { available, message } = await this.getExitAuthStatus();
      if (!available) throw new Error(message);
    }
    if (!isPinFormat(pin)) throw new Error(DECOY_PIN_STATUS_COPY.wrongLength);
    const config = await createVerifier(pin, requireToExit, Date.now());
    const saving = this.change(async () => {
      await keyValueStore.remove(DECOY_PIN_SPARE_KEY);
      await this.writeConfig(config);
      await clearAttempts();
      // The new PIN is in force now, and is read before this copy.
      await keyValueStore
        .remove(DECOY_PIN_STORE_KEY)
        .catch((error) => warnOfFailure('decoy pin legacy migration failed', error));
      await keepSpare(config);
    });
    await saving.catch((cause) => {
      throw cause instanceof PinStoreMissingError ? cause : new Error(SAVE_FAILED, { cause });
    });
    await this.readPinStatus();
  }

  /** `null` if there is certainly no PIN. Rejects if that is unknown at the moment. */
  async getPinConfig(): Promise<DecoyPinConfig | null> {
    const { changes } = this;
    const isAvailable = await isSecureStoreAvailable();
    const config = isAvailable ? ((await readConfig()) ?? (await bringBackSpare()) ?? (await moveOldCopy())) : null;
    if (changes === this.changes) this.known = config;
    return config;
  }

  /** A PIN that can't be read at the moment still protects, and so does one whose removal may not come to its end. */
  hasPinConfigured(): Promise<boolean> {
    return this.inTurn(async () => {
      try {
        return (await this.getPinConfig()) !== null;
      } catch (error) {
        warnOfFailure('decoy pin secure read failed', error);
        return true;
      }
    });
  }

  async readPinStatus(): Promise<PinStatus> {
    const { changes } = this;
    const status = await this.askForStatus();
    if (changes === this.changes) this.status = status;
    return status;
  }

  /** What the last read has told, for a screen or a gesture that can't wait for the next. */
  lastPinStatus(): PinStatus | undefined {
    return this.status;
  }

  private async askForStatus(): Promise<PinStatus> {
    try {
      const config = await this.getPinConfig();
      return config && (await canLeave(config)) ? 'usable' : 'none';
    } catch (error) {
      warnOfFailure('decoy pin secure read failed', error);
      return 'unreadable';
    }
  }

  /**
   * Whoever leaves in a hurry never waits for the keystore: what can't be told at once counts as yes. A calculator that has no
   * PIN after all goes by itself.
   */
  canUnlockCalculator(): Promise<boolean> {
    const answer = this.known
      ? canLeave(this.known).catch(() => true)
      : this.readPinStatus().then((status) => status !== 'none');
    return withStartupFallback(answer, HURRY_MS, true);
  }

  /** Answers at once after the PIN was checked: whoever takes it back a moment later must not have opened the app. */
  async shouldRequireToExit(): Promise<boolean> {
    return (this.known ?? (await this.getPinConfig()))?.requireToExit ?? false;
  }

  async verifyPin(candidate?: string | null): Promise<boolean> {
    return (await this.checkPin(candidate)) === 'right';
  }

  /** Never fails, and takes the same time for a right, a wrong and a blocked PIN. */
  async checkPin(candidate?: string | null): Promise<'right' | 'wrong' | 'unreadable'> {
    if (!isPinFormat(candidate)) return 'wrong';
    return this.inTurn(async () => {
      try {
        return (await this.verifyPinNow(candidate)) ? 'right' : 'wrong';
      } catch (error) {
        warnOfFailure('decoy pin verification failed', error);
        return 'unreadable';
      }
    });
  }

  private async verifyPinNow(candidate: string): Promise<boolean> {
    // A keystore in trouble locks nobody out whose PIN this run has read before.
    const config = await this.getPinConfig().catch((error) => this.known ?? Promise.reject(error));
    if (!config) return false;
    const now = Date.now();
    const attempts = await readAttempts(now);
    if (isLockedOut(attempts, now)) {
      await runEqualizer(config);
      return false;
    }
    if (!(await matches(candidate, config))) {
      await writeAttempts(afterFailure(attempts, now));
      return false;
    }
    if (attempts.failedAttempts > 0) await clearAttempts();
    if (needsUpgrade(config)) await this.upgradeVerifier(candidate, config);
    else if ((await keyValueStore.get(DECOY_PIN_SPARE_KEY).catch(() => undefined)) === null) await keepSpare(config);
    return true;
  }

  private async upgradeVerifier(pin: string, { requireToExit, createdAt }: DecoyPinConfig): Promise<void> {
    try {
      await this.writeConfig(await createVerifier(pin, requireToExit, createdAt));
      await keyValueStore.remove(DECOY_PIN_STORE_KEY);
    } catch (error) {
      warnOfFailure('decoy pin verifier upgrade failed', error);
    }
  }

  private async writeConfig(config: DecoyPinConfig): Promise<void> {
    const { secure, message } = await this.getStorageStatus();
    if (!secure) throw new PinStoreMissingError(message);
    await resilientSetItem(DECOY_PIN_STORE_KEY, JSON.stringify(config));
  }

  /** Throws if the PIN can't be deleted. */
  clearPinConfig(): Promise<void> {
    return this.change(removeEverywhere);
  }

  /**
   * For when everything of a person goes, and then last of all: until then the PIN is the way back from the calculator. If that
   * stands in front, or comes meanwhile, the PIN stays. Returns whether it is gone, and rejects if it could not be removed.
   */
  removeWithPerson(): Promise<boolean> {
    return this.inTurn(async () => {
      const config = await this.getPinConfig().catch(() => this.known);
      return besideOldCopy(async () => {
        if (isDecoyHeld()) return false;
        await removeEverywhere();
        if (isDecoyHeld()) {
          if (config) await this.writeConfig(config);
          return false;
        }
        this.forget('none');
        this.gone.tell();
        await removeWhatGoesWithIt();
        return true;
      });
    });
  }

  /** Called when the PIN has gone with its person. */
  onGone(listener: () => void): () => void {
    return this.gone.add(listener);
  }

  private forget(status?: PinStatus) {
    this.changes += 1;
    this.known = null;
    this.status = status;
  }

  private change(work: () => Promise<void>): Promise<void> {
    return this.inTurn(async () => {
      this.forget();
      await besideOldCopy(work).finally(() => this.forget());
    });
  }
}

/** Its message is for the person. */
class PinStoreMissingError extends Error {}

/** The copies go first: from them it would become the PIN again. */
async function removeEverywhere(): Promise<void> {
  await keyValueStore.removeMany([DECOY_PIN_STORE_KEY, DECOY_PIN_SPARE_KEY]);
  await deleteEverywhere(DECOY_PIN_STORE_KEY);
  await clearAttempts();
}

async function removeWhatGoesWithIt(): Promise<void> {
  const goes = (answers?: { goesWith: string }) => answers?.goesWith === 'calculator';
  await keyValueStore.removeMany((await keyValueStore.keys()).filter((key) => goes(answersFor(key))));
  for (const item of itemsThat(goes)) await deleteEverywhere(item);
}

/** The phone's screen lock may be switched off at any time. */
async function canLeave({ requireToExit }: DecoyPinConfig): Promise<boolean> {
  return !requireToExit || (await ownerAuthentication.isEnrolled());
}

async function isSecureStoreAvailable(): Promise<boolean> {
  return (await secureStore.isAvailable?.()) ?? true;
}

async function readConfig(): Promise<DecoyPinConfig | null> {
  return parseConfig(await readAgain(() => resilientGetItem(DECOY_PIN_STORE_KEY)));
}

/** Without this copy the PIN works until the keystore loses it. */
async function keepSpare(config: DecoyPinConfig): Promise<void> {
  try {
    await encryptedKeyValueStore.setItem(DECOY_PIN_SPARE_KEY, JSON.stringify(config));
  } catch (error) {
    warnOfFailure('decoy pin spare write failed', error);
  }
}

/**
 * Android's keystore deletes an item that it once failed to open. Without this copy the calculator would let everybody
 * in, or nobody.
 */
function bringBackSpare(): Promise<DecoyPinConfig | null> {
  return besideOldCopy(async () => {
    const spare = parseConfig(await readSpare());
    const current = spare && (await readConfig());
    if (!spare || current) return current;
    await resilientSetItem(DECOY_PIN_STORE_KEY, JSON.stringify(spare)).catch((error) =>
      warnOfFailure('decoy pin spare could not be put back', error),
    );
    return spare;
  });
}

/** Also none if the encryption key is lost for good, because everything that the PIN protects is then lost too. */
function readSpare(): Promise<string | null> {
  return encryptedKeyValueStore.getItem(DECOY_PIN_SPARE_KEY).catch((error) => {
    if (error instanceof LocalEncryptionKeyMissingError) return null;
    throw error;
  });
}

/** An old copy that is being moved must not overwrite a PIN that was set or deleted meanwhile. */
const besideOldCopy = createWriteQueue();

/** Earlier versions stored the PIN's hash in the plain store. It opens the calculator also where it can't be moved. */
function moveOldCopy(): Promise<DecoyPinConfig | null> {
  return besideOldCopy(async () => {
    const old = parseConfig(await keyValueStore.get(DECOY_PIN_STORE_KEY));
    const current = old && (await readConfig());
    if (!old || current) return current;
    try {
      await resilientSetItem(DECOY_PIN_STORE_KEY, JSON.stringify(old));
      await keyValueStore.remove(DECOY_PIN_STORE_KEY);
    } catch (error) {
      warnOfFailure('decoy pin legacy migration failed', error);
    }
    return old;
  });
}

/** The count that a full phone could not store. It is lost when the app closes, and then the owner can still get in. */
let unstored: PinAttemptRecord | null = null;

async function readAttempts(now: number): Promise<PinAttemptRecord> {
  try {
    const stored = unstored ?? parseAttempts(await resilientGetItem(DECOY_PIN_ATTEMPTS_STORE_KEY));
    const attempts = withoutFuture(stored, now);
    if (attempts !== stored) await writeAttempts(attempts);
    if (attempts.failedAttempts === 0 || !isForgotten(attempts, now)) return attempts;
    await clearAttempts();
  } catch (error) {
    warnOfFailure('decoy pin attempt state read failed', error);
  }
  return NO_ATTEMPTS;
}

async function writeAttempts(record: PinAttemptRecord): Promise<void> {
  try {
    await resilientSetItem(DECOY_PIN_ATTEMPTS_STORE_KEY, JSON.stringify(record));
    unstored = null;
  } catch (error) {
    unstored = record;
    warnOfFailure('decoy pin attempt state write failed', error);
  }
}

async function clearAttempts(): Promise<void> {
  unstored = null;
  try {
    await deleteEverywhere(DECOY_PIN_ATTEMPTS_STORE_KEY);
  } catch (error) {
    warnOfFailure('decoy pin attempt state clear failed', error);
  }
}
