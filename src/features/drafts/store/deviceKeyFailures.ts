// Tells a keystore that is busy from one that has lost our key, so that nobody waits for ever and no report is given up
// for a hiccup.
import { devPrivacyWarn } from '~/core/diagnostics/privacyDiagnostics';
import {
  getActiveLocalEncryptionKeyName,
  LocalEncryptionKeyMissingError,
  LocalEncryptionKeyUnavailableError,
  rotateLocalEncryptionKey,
} from '~/core/storage/localDataKey';

/** The key of what is sealed can't be read, or is gone. */
export const isKeyFailure = (error: unknown) =>
  error instanceof LocalEncryptionKeyUnavailableError || error instanceof LocalEncryptionKeyMissingError;

/** After this many failures in a row, new reports are encrypted with a new key. */
const FAILURES_BEFORE_ROTATION = 3;

export class DeviceKeyFailures {
  private count = 0;

  /** "retry": the same may work later. "unreadable": go on without it. What is sealed is kept either way. */
  async classify(error: unknown): Promise<'retry' | 'unreadable'> {
    const isActiveKey =
      error instanceof LocalEncryptionKeyUnavailableError &&
      error.keyName === (await getActiveLocalEncryptionKeyName());
    if (!isActiveKey) return 'unreadable';
    this.count += 1;
    if (!error.invalidated && this.count < FAILURES_BEFORE_ROTATION) return 'retry';
    await rotateLocalEncryptionKey();
    this.count = 0;
    devPrivacyWarn('device key could not be read repeatedly; new reports use a new key', {
      reason: error.invalidated ? 'invalidated-key' : 'repeated-keystore-failure',
    });
    return 'unreadable';
  }

  noteOpened(): void {
    this.count = 0;
  }

  /** Repeats a write once if its key has failed for good and a new key was made. */
  async withKeyRotationRetry<T>(write: () => Promise<T>): Promise<T> {
    try {
      return await write();
    } catch (error) {
      const isKeyFailure = error instanceof LocalEncryptionKeyUnavailableError;
      if (!isKeyFailure || (await this.classify(error)) === 'retry') throw error;
      return write();
    }
  }
}
