// What a case screen shows after it has asked the server, whatever came of it.
import { CASE_SCREEN_COPY } from '../../../i18n/casesCopy';

export type CaseDetailLoadKind = 'live' | 'not-found' | 'cached' | 'unreachable';
export type CaseDetailLoadDecision = { kind: CaseDetailLoadKind; showCached: boolean; dropCache: boolean };

export function isCaseNotFoundError(error: unknown): boolean {
  return (error as { status?: unknown } | null | undefined)?.status === 404;
}

/** A case that the server no longer knows is never shown from the copy. */
export function decideCaseDetailLoad({
  fetched,
  error,
  hasCache,
}: {
  fetched: boolean;
  error?: unknown;
  hasCache: boolean;
}): CaseDetailLoadDecision {
  if (fetched) return { kind: 'live', showCached: false, dropCache: false };
  if (isCaseNotFoundError(error)) return { kind: 'not-found', showCached: false, dropCache: true };
  return hasCache
    ? { kind: 'cached', showCached: true, dropCache: false }
    : { kind: 'unreachable', showCached: false, dropCache: false };
}

export function cachedCaseNotice(savedAt: Date, format: (time: Date) => string): string {
  return CASE_SCREEN_COPY.cachedNotice(format(savedAt));
}
