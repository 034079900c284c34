// Only the start of the app and a restore call this file.
// Turns a failure into a record without content, and into something the person can understand and act on.
import { z } from 'zod';
import { crypto } from '~/phone/crypto';
import { keyValueStore } from '~/phone/keyValueStore';
import { registerAppResetHandler } from '../appReset';
import { confirmCenter } from '../dialogs/confirmCenter';
import { showAlert } from '../dialogs/dialogs';
import { notificationCenter } from '../notices/notificationCenter';
import { wait } from '../startupTiming';
import { isEncryptedActivePersistenceKey } from '../storage/localEncryption';
import { ERROR_LOG_KEY } from '../storage/storageKeys';
import { ErrorCategory, ErrorSeverity, getDefaultUserMessage, getMaxRetries, isRetryable } from './errorPolicy';
import { noteFailure } from './noteFailure';
import { devPrivacyError, devPrivacyInfo, getPrivacySafeErrorReason } from './privacyDiagnostics';

export { ErrorCategory, ErrorSeverity } from './errorPolicy';

const MAX_LOG_SIZE = 100;
const RECENT_MS = 86_400_000;
const RECENT_COUNT = 10;
const NETWORK_RECOVERY_MS = 2000;

const errorInfoSchema = z.object({
  id: z.string(),
  /** The failure's kind, never its words. */
  message: z.string(),
  category: z.enum(ErrorCategory),
  severity: z.enum(ErrorSeverity),
  timestamp: z.coerce.date(),
  retryable: z.boolean(),
  retryCount: z.number(),
  maxRetries: z.number(),
});
export type ErrorInfo = z.infer<typeof errorInfoSchema>;

export type HandleErrorOptions = {
  logToStorage?: boolean;
  showAlert?: boolean;
  customMessage?: string;
  /** Runs the failed work again. Without it the person gets no "Retry" button. */
  retry?: () => unknown;
  autoRetry?: boolean;
  fallbackAction?: () => unknown;
};

type QueuedRetry = { operation: () => unknown; running?: Promise<boolean> };

export class ErrorHandlingManager {
  private log: ErrorInfo[] = [];
  private loading: Promise<void> | undefined;
  private readonly retries = new Map<string, QueuedRetry>();

  constructor() {
    // Trying again after a deletion would bring back what was deleted, and the stored log goes with its person.
    registerAppResetHandler(() => {
      this.retries.clear();
      this.log = [];
    });
  }

  /** Never fails. The person's answer, retries and the fallback go on after it has returned. */
  async handleError(
    error: unknown,
    category: ErrorCategory = 'unknown',
    severity: ErrorSeverity = 'medium',
    options: HandleErrorOptions = {},
  ): Promise<void> {
    const info = this.createErrorInfo(error, category, severity);
    const { retry, fallbackAction } = options;
    if (retry && info.retryable) this.retries.set(info.id, { operation: retry });
    if (options.logToStorage !== false) await this.logError(info);
    const chances = [
      options.showAlert && this.goOn('error message failed', () => this.showErrorUI(info, options.customMessage)),
      options.autoRetry && this.goOn('automatic retry failed', () => this.handleRetry(info)),
    ];
    void Promise.all(chances).then(() => this.retries.delete(info.id));
    if (fallbackAction) void this.goOn('fallback action failed', fallbackAction);
    if (severity === 'critical') this.reportCriticalError(info);
  }

  handleNetworkError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'network', 'medium', {
      showAlert: true,
      autoRetry: true,
      customMessage: 'KoraLune is still connecting. Your local drafts stay on this device.',
      ...options,
    });
  }

  handleStorageError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'storage', 'high', {
      showAlert: true,
      customMessage: 'KoraLune could not save that yet. Check device storage, then try again.',
      ...options,
    });
  }

  handlePermissionError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'permission', 'high', {
      showAlert: true,
      customMessage: 'Permission required. Please check app settings.',
      ...options,
    });
  }

  handleValidationError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'validation', 'low', {
      showAlert: true,
      customMessage: 'Please check your input and try again.',
      ...options,
    });
  }

  handleSyncError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'sync', 'medium', { showAlert: false, autoRetry: true, ...options });
  }

  handleMediaError(error: unknown, options?: HandleErrorOptions): Promise<void> {
    return this.handleError(error, 'media', 'medium', {
      showAlert: true,
      customMessage: 'KoraLune could not finish the media action. Check permissions and storage, then try again.',
      ...options,
    });
  }

  /** True when what failed has now succeeded. Whoever asks while it runs waits for the same attempt. */
  async retryOperation(id: string): Promise<boolean> {
    const retry = this.retries.get(id);
    if (!retry) return false;
    retry.running ??= this.runRetry(id, retry);
    return retry.running;
  }

  async recoverFromError(id: string): Promise<boolean> {
    const category = this.log.find((info) => info.id === id)?.category;
    if (category === 'storage') return this.recoverFromStorageError();
    if (category === 'network') return this.recoverFromNetworkError();
    // A missing permission can't be repaired here: only the person can give it.
    return false;
  }

  getErrorLog(): ErrorInfo[] {
    return [...this.log];
  }

  getErrorStats() {
    const count = <Value extends string>(values: Record<string, Value>, of: (info: ErrorInfo) => Value) =>
      Object.fromEntries(
        Object.values(values).map((value) => [value, this.log.filter((info) => of(info) === value).length]),
      ) as Record<Value, number>;
    const since = Date.now() - RECENT_MS;
    return {
      totalErrors: this.log.length,
      errorsByCategory: count(ErrorCategory, (info) => info.category),
      errorsBySeverity: count(ErrorSeverity, (info) => info.severity),
      recentErrors: this.log.filter((info) => info.timestamp.getTime() >= since).slice(-RECENT_COUNT),
    };
  }

  async clearErrorLog(): Promise<void> {
    await this.loadErrorLog();
    this.log = [];
    await this.saveErrorLog();
  }

  exportErrorLog(): string {
    const timestamp = new Date().toISOString();
    return JSON.stringify({ timestamp, version: '1.0', errors: this.log, stats: this.getErrorStats() }, null, 2);
  }

  createErrorInfo(error: unknown, category: ErrorCategory, severity: ErrorSeverity): ErrorInfo {
    return {
      id: `err_${Date.now()}_${crypto.randomUUID().replaceAll('-', '').slice(0, 9)}`,
      message: getPrivacySafeErrorReason(error),
      category,
      severity,
      timestamp: new Date(),
      retryable: isRetryable(category, ownMessage(error)),
      retryCount: 0,
      maxRetries: getMaxRetries(category),
    };
  }

  async logError(info: ErrorInfo): Promise<void> {
    this.log = [...this.log, info].slice(-MAX_LOG_SIZE);
    await this.loadErrorLog();
    await this.saveErrorLog();
    const { severity, category, retryable } = info;
    devPrivacyError('handled app error', { severity, category, retryable });
  }

  async showErrorUI(info: ErrorInfo, customMessage?: string): Promise<void> {
    const notice = { title: 'Error', message: customMessage || getDefaultUserMessage(info.category) };
    if (!info.retryable) {
      notificationCenter.notify({ ...notice, variant: 'error' });
      return;
    }
    const answer = await confirmCenter.request({
      ...notice,
      actions: [
        { id: 'ok', label: 'OK', role: 'secondary' },
        ...(this.retries.has(info.id) ? [{ id: 'retry', label: 'Retry', role: 'primary' } as const] : []),
      ],
    });
    // Silence after "Retry" would read as success.
    if (answer === 'retry' && !(await this.retryOperation(info.id))) {
      notificationCenter.notify({ ...notice, variant: 'error' });
    }
  }

  /** Tries again after 1, 2, 4, … seconds, until it succeeds or has been tried often enough. */
  async handleRetry(info: ErrorInfo): Promise<void> {
    while (this.retries.has(info.id) && info.retryCount < info.maxRetries) {
      await wait(2 ** info.retryCount * 1000);
      await this.retryOperation(info.id);
      if (this.retries.has(info.id)) info.retryCount += 1;
    }
  }

  reportCriticalError({ severity, category }: ErrorInfo): void {
    devPrivacyError('critical app error', { severity, category });
    showAlert(
      'Critical Error',
      'A critical error occurred. The app may not function properly. Please restart the app.',
      [
        { text: 'OK', isPreferred: true },
        { text: 'Report', onPress: () => devPrivacyInfo('bug report requested') },
      ],
      { cancelable: false, critical: true },
    );
  }

  /** Deletes caches to free space. It never deletes what the person wrote, whatever its key is called. */
  async recoverFromStorageError(): Promise<boolean> {
    try {
      const keys = (await keyValueStore.keys()).filter(
        (key) => /cache|temp/.test(key) && !isEncryptedActivePersistenceKey(key),
      );
      if (keys.length === 0) return false;
      await keyValueStore.removeMany(keys);
      return true;
    } catch (error) {
      noteFailure('storage recovery failed', error);
      return false;
    }
  }

  async recoverFromNetworkError(): Promise<boolean> {
    await wait(NETWORK_RECOVERY_MS);
    return true;
  }

  /** A release's console may end up where others can read it, and libraries write whole values to it. */
  setupGlobalHandlers(): void {
    if (!__DEV__) console.error = () => {};
  }

  /** Reads the stored log once; what was logged meanwhile follows it. */
  loadErrorLog(): Promise<void> {
    this.loading ??= this.readErrorLog();
    return this.loading;
  }

  private async readErrorLog() {
    try {
      const text = await keyValueStore.get(ERROR_LOG_KEY);
      if (text === null) return;
      const stored = z.array(errorInfoSchema).parse(JSON.parse(text));
      this.log = [...stored, ...this.log].slice(-MAX_LOG_SIZE);
    } catch (error) {
      noteFailure('error log load failed', error);
    }
  }

  async saveErrorLog(): Promise<void> {
    try {
      await keyValueStore.set(ERROR_LOG_KEY, JSON.stringify(this.log));
    } catch (error) {
      noteFailure('error log save failed', error);
    }
  }

  private async runRetry(id: string, retry: QueuedRetry): Promise<boolean> {
    try {
      await retry.operation();
      this.retries.delete(id);
      return true;
    } catch (error) {
      noteFailure('retry failed', error);
      return false;
    } finally {
      retry.running = undefined;
    }
  }

  /**
   * Runs work that nobody waits for. Its own failure is only noted, because the failure before it was already handled.
   */
  private async goOn(message: string, work: () => unknown): Promise<void> {
    try {
      await work();
    } catch (error) {
      noteFailure(message, error);
    }
  }
}

function ownMessage(error: unknown): string {
  if (typeof error === 'string') return error;
  return typeof error === 'object' && error !== null && 'message' in error ? String(error.message) : '';
}

export const errorHandler = new ErrorHandlingManager();

/** Called when the app starts, and only then: in a release it silences the console of the whole process. */
export function createErrorHandler(): ErrorHandlingManager {
  errorHandler.setupGlobalHandlers();
  return errorHandler;
}

export const handleNetworkError = errorHandler.handleNetworkError.bind(errorHandler);
export const handleStorageError = errorHandler.handleStorageError.bind(errorHandler);
export const handlePermissionError = errorHandler.handlePermissionError.bind(errorHandler);
export const handleValidationError = errorHandler.handleValidationError.bind(errorHandler);
export const handleSyncError = errorHandler.handleSyncError.bind(errorHandler);
export const handleMediaError = errorHandler.handleMediaError.bind(errorHandler);

/** The same operation, whose failure is handled here and gives nothing; a retry runs it with the same arguments. */
export function withErrorHandling<Args extends unknown[], Result>(
  operation: (...args: Args) => Result | Promise<Result>,
  category: ErrorCategory = 'unknown',
  options: HandleErrorOptions = {},
): (...args: Args) => Promise<Result | undefined> {
  return async (...args) => {
    try {
      return await operation(...args);
    } catch (error) {
      await errorHandler.handleError(error, category, 'medium', { retry: () => operation(...args), ...options });
      return undefined;
    }
  };
}
