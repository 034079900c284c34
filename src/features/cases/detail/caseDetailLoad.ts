// Decides what the case screen shows for each answer of the server.
import { CASE_SCREEN_COPY } from '~/i18n/casesCopy';

export type CaseDetailLoadKind = 'live' | 'not-found' | 'cached' | 'unreachable';
export type CaseDetailLoadDecision = { kind: CaseDetailLoadKind; showCached: boolean; dropCache: boolean };

export function isCaseNotFoundError(error: unknown): boolean {
  return (error as { status?: unknown } | null | undefined)?.status === 404;
}

/** If the server no longer knows the case, the saved copy isn't shown either. */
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
