import { devPrivacyError, devPrivacyWarn, getPrivacySafeErrorReason } from './privacyDiagnostics';

/** Notes the kind of the failure, never its message: that may quote what somebody wrote. */
export function noteFailure(message: string, failure: unknown): void {
  devPrivacyError(message, { reason: getPrivacySafeErrorReason(failure) });
}

/** The same for a failure the app can carry on without. */
export function warnOfFailure(message: string, failure: unknown): void {
  devPrivacyWarn(message, { reason: getPrivacySafeErrorReason(failure) });
}

/** For a promise's `catch`: notes the failure and passes it on. */
export function passOn(message: string) {
  return (failure: unknown): never => {
    noteFailure(message, failure);
    throw failure;
  };
}
