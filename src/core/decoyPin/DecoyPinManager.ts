// The PIN that leads from the calculator back to the app. If it can't be read, that never means "there is no PIN": this
// would open the settings to anybody, or lock out the owner.
import { DECOY_PIN_STATUS_COPY } from '~/i18n/safetyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { ownerAuthentication } from '~/phone/ownerAuthentication';
import { secureStore } from '~/phone/secureStore';
import { registerAppResetHandler } from '../appReset';
import { warnOfFailure } from '../diagnostics/noteFailure';
import { waitAtMost } from '../startupTiming';
import { encryptedKeyValueStore } from '../storage/encryptedKeyValueStore';
import { LocalEncryptionKeyMissingError } from '../storage/localDataKey';
import { DECOY_PIN_ATTEMPTS_STORE_KEY, DECOY_PIN_SPARE_KEY, DECOY_PIN_STORE_KEY } from '../storage/storageKeys';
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
  isLockedOut,
  NO_ATTEMPTS,
  type PinAttemptRecord,
  parseAttempts,
  withoutFuture,
} from './pinAttempts';

const FAILURES_FORGOTTEN_AFTER_MS = 3_600_000;
const HURRY_MS = 150;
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

export class DecoyPinManager {
  private static instance?: DecoyPinManager;
  /**
   * Comparing and changing the PIN run one after the other, so that every guess is counted and no old PIN overwrites a
   * new one.
   */
  private readonly inTurn = createWriteQueue();
  /** The last result from the keystore, until the PIN changes. */
  private known: DecoyPinConfig | null = null;

  private constructor() {
    registerAppResetHandler(() => {
      this.known = null;
    });
  }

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
    await this.change(async () => {
      await keyValueStore.remove(DECOY_PIN_SPARE_KEY);
      await this.writeConfig(config);
      await clearAttempts();
      await keyValueStore.remove(DECOY_PIN_STORE_KEY);
      await keepSpare(config);
    });
  }

  /** `null` if there is certainly no PIN. Rejects if that is unknown at the moment. */
  async getPinConfig(): Promise<DecoyPinConfig | null> {
    if (!(await isSecureStoreAvailable())) return null;
    return (await readConfig()) ?? (await bringBackSpare()) ?? moveOldCopy();
  }

  /** A PIN that can't be read at the moment still protects. */
  async hasPinConfigured(): Promise<boolean> {
    try {
      return (await this.getPinConfig()) !== null;
    } catch (error) {
      warnOfFailure('decoy pin secure read failed', error);
      return true;
    }
  }

  /** "none" is certain, and means that nobody could leave the calculator. "unreadable" may pass in a moment. */
  async readPinStatus(): Promise<'usable' | 'none' | 'unreadable'> {
    try {
      this.known = await this.getPinConfig();
      return this.known && (await canLeave(this.known)) ? 'usable' : 'none';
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
    return waitAtMost(answer, HURRY_MS, true);
  }

  async shouldRequireToExit(): Promise<boolean> {
    return (await this.getPinConfig())?.requireToExit ?? false;
  }

  /** Never fails, and takes the same time for a right, a wrong and a blocked PIN. */
  async verifyPin(candidate?: string | null): Promise<boolean> {
    if (!isPinFormat(candidate)) return false;
    return this.inTurn(async () => {
      try {
        return await this.verifyPinNow(candidate);
      } catch (error) {
        warnOfFailure('decoy pin verification failed', error);
        return false;
      }
    });
  }

  private async verifyPinNow(candidate: string): Promise<boolean> {
    const config = await this.getPinConfig();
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
    else if ((await keyValueStore.get(DECOY_PIN_SPARE_KEY)) === null) await keepSpare(config);
    return true;
  }

  private async upgradeVerifier(pin: string, { requireToExit, createdAt }: DecoyPinConfig): Promise<void> {
    try {
      await this.writeConfig(await createVerifier(pin, requireToExit, createdAt));
    } catch (error) {
      warnOfFailure('decoy pin verifier upgrade failed', error);
    }
  }

  private async writeConfig(config: DecoyPinConfig): Promise<void> {
    const { secure, message } = await this.getStorageStatus();
    if (!secure) throw new Error(message);
    await secureStore.set(DECOY_PIN_STORE_KEY, JSON.stringify(config));
  }

  /**
   * Deletes the old copy first, because it would otherwise become the PIN again. Throws if the PIN can't be deleted.
   */
  clearPinConfig(): Promise<void> {
    return this.change(async () => {
      await keyValueStore.removeMany([DECOY_PIN_STORE_KEY, DECOY_PIN_SPARE_KEY]);
      await secureStore.remove(DECOY_PIN_STORE_KEY);
      await clearAttempts();
    });
  }

  private change(work: () => Promise<void>): Promise<void> {
    return this.inTurn(async () => {
      this.known = null;
      await besideOldCopy(work);
      this.known = null;
    });
  }
}

/** The phone's screen lock may be switched off at any time. */
async function canLeave({ requireToExit }: DecoyPinConfig): Promise<boolean> {
  return !requireToExit || (await ownerAuthentication.isEnrolled());
}

async function isSecureStoreAvailable(): Promise<boolean> {
  return (await secureStore.isAvailable?.()) ?? true;
}

/** The keystore fails now and then; a second try often succeeds, and leaving in a hurry waits for this. */
async function readConfig(): Promise<DecoyPinConfig | null> {
  const read = () => secureStore.get(DECOY_PIN_STORE_KEY);
  return parseConfig(await read().catch(read));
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
    await secureStore
      .set(DECOY_PIN_STORE_KEY, JSON.stringify(spare))
      .catch((error) => warnOfFailure('decoy pin spare could not be put back', error));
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

/** Earlier versions stored the PIN's hash in the plain store. */
function moveOldCopy(): Promise<DecoyPinConfig | null> {
  return besideOldCopy(async () => {
    const old = parseConfig(await keyValueStore.get(DECOY_PIN_STORE_KEY));
    const current = old && (await readConfig());
    if (!old || current) return current;
    await secureStore.set(DECOY_PIN_STORE_KEY, JSON.stringify(old));
    await keyValueStore.remove(DECOY_PIN_STORE_KEY);
    return old;
  });
}

/** The count that a full phone could not store. It is lost when the app closes, and then the owner can still get in. */
let unstored: PinAttemptRecord | null = null;

async function readAttempts(now: number): Promise<PinAttemptRecord> {
  try {
    const stored = unstored ?? parseAttempts(await secureStore.get(DECOY_PIN_ATTEMPTS_STORE_KEY));
    const attempts = withoutFuture(stored, now);
    if (attempts !== stored) await writeAttempts(attempts);
    if (attempts.failedAttempts === 0 || now - attempts.lastFailedAt <= FAILURES_FORGOTTEN_AFTER_MS) return attempts;
    await clearAttempts();
  } catch (error) {
    warnOfFailure('decoy pin attempt state read failed', error);
  }
  return NO_ATTEMPTS;
}

async function writeAttempts(record: PinAttemptRecord): Promise<void> {
  try {
    await secureStore.set(DECOY_PIN_ATTEMPTS_STORE_KEY, JSON.stringify(record));
    unstored = null;
  } catch (error) {
    unstored = record;
    warnOfFailure('decoy pin attempt state write failed', error);
  }
}

async function clearAttempts(): Promise<void> {
  unstored = null;
  try {
    await secureStore.remove(DECOY_PIN_ATTEMPTS_STORE_KEY);
  } catch (error) {
    warnOfFailure('decoy pin attempt state clear failed', error);
  }
}
