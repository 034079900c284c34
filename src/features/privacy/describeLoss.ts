/*
 * Turns the conflicts of a restore into one phrase. Conflicts are sorted into kinds by their key,
 * and whatever fits no kind counts as settings. Kinds with a count of zero are left out.
 */
import {
  CASE_NOTES_KEY_PREFIX,
  CHAT_MESSAGES_KEY,
  CHAT_OLDER_MESSAGES_KEY_PREFIX,
  OFFLINE_DATA_KEY_PREFIX,
  SYNC_QUEUE_KEY,
} from '~/core/storage/storageKeys';
import { LOSS_COPY as COPY } from '~/i18n/privacyCopy';
import type { RestoreConflict } from './backupError';
import { DRAFTS_RECORD_KEY } from './backupStores';

/** What a restore would take from this phone, in the person's own words: "20 reports, 3 conversations and your settings". */
export function describeLoss(all: readonly RestoreConflict[]): string {
  // They belong to a conversation that is counted already.
  const conflicts = all.filter(({ key }) => !key.startsWith(CHAT_OLDER_MESSAGES_KEY_PREFIX));
  const count = (isMeant: (key: string) => boolean) => conflicts.filter(({ key }) => isMeant(key)).length;
  // All reports share one conflict, which carries their number itself; without it both numbers are
  // 0.
  const { count: reports = 0, files = 0 } = conflicts.find(({ key }) => key === DRAFTS_RECORD_KEY) ?? {};
  const chats = count((key) => key.startsWith(CHAT_MESSAGES_KEY));
  const notes = count((key) => key.startsWith(CASE_NOTES_KEY_PREFIX));
  const isQueue = (key: string) => key === SYNC_QUEUE_KEY;
  // Note keys are counted under the offline prefix too: 5 such keys with 2 notes leave 3 cases.
  const cases = count((key) => key.startsWith(OFFLINE_DATA_KEY_PREFIX)) - notes;
  const others = conflicts.length - (reports > 0 ? 1 : 0) - chats - notes - cases - count(isQueue);
  const parts = [
    reports > 0 && COPY.reports(reports),
    files > 0 && COPY.files(files),
    chats > 0 && COPY.chats(chats),
    notes > 0 && COPY.notes(notes),
    cases > 0 && COPY.cases(cases),
    count(isQueue) > 0 && COPY.queue,
    others > 0 && COPY.settings,
  ].filter((part) => part !== false);
  // Parts A, B and C become "A, B", then the joining word, then C. A single part stands alone, and
  // no parts give an empty text.
  return [parts.slice(0, -1).join(', '), parts.at(-1)].filter(Boolean).join(COPY.and);
}
