// Changes in drafts that are not stored yet. They don't depend on a screen: every screen of a draft shows them, a newer
// change replaces an older one, and saving is tried again until it works, even after the person has left.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ReportDraft } from '../record/draftRecord';
import type { DraftKey, DraftPatch } from '../record/mergeDraft';
import { draftStorage, type UnsavedEdits } from '../store/draftStorage';

const RETRY_PAUSES_MS = [3000, 10_000, 30_000];
/** Completed steps are not repeated from here: the report may have progressed further meanwhile. */
const PROGRESS = ['completedSteps', 'currentStep'] as const;

let editCount = 0;
let failuresInARow = 0;
let isRetryPlanned = false;

export const keysOf = (changes: DraftPatch) => new Set(Object.keys(changes) as DraftKey[]);

export const unsavedEdits = (draftId: string): DraftPatch => draftStorage.unsaved.get(draftId)?.changes ?? {};
export const hasUnsavedEdits = (draftId: string): boolean => draftStorage.unsaved.has(draftId);

export function editDraft(draftId: string, changes: DraftPatch): void {
  if (keysOf(changes).size === 0) return;
  const edits = editsOf(draftId);
  editCount += 1;
  for (const key of keysOf(changes)) edits.numbers.set(key, editCount);
  edits.changes = { ...edits.changes, ...changes };
}

/** Once kept here, the changes are not lost, even if they can't be stored now. */
export async function keepEdits(draftId: string, changes: DraftPatch): Promise<void> {
  editDraft(draftId, changes);
  await storeEdits(draftId);
}

/** The draft is created with its first changes. */
export function beginDraft(draftId: string, beginning: DraftPatch): void {
  editsOf(draftId).beginning = beginning;
}

export function forgetEdits(draftId: string): void {
  draftStorage.unsaved.delete(draftId);
}

/** The draft gets a new id. */
export function moveEdits(fromId: string, toId: string): void {
  const edits = draftStorage.unsaved.get(fromId);
  if (!edits) return;
  forgetEdits(fromId);
  draftStorage.unsaved.set(toId, edits);
}

function editsOf(draftId: string): UnsavedEdits {
  const edits = draftStorage.unsaved.get(draftId) ?? { changes: {}, numbers: new Map(), beginning: null };
  draftStorage.unsaved.set(draftId, edits);
  return edits;
}

/** Returns `null` if the draft was deleted, and drops its changes. After an error they are kept and tried again. */
export async function storeEdits(draftId: string, also: DraftPatch = {}): Promise<ReportDraft | null> {
  const edits = draftStorage.unsaved.get(draftId);
  const changes = { ...edits?.changes, ...also };
  const upTo = editCount;
  try {
    const stored = edits?.beginning
      ? await draftStorage.updateDraft(draftId, (before) => {
          // All reports may have been deleted meanwhile.
          if (draftStorage.unsaved.get(draftId) !== edits) return null;
          return { ...(!before && edits.beginning), ...changes };
        })
      : await draftStorage.saveExistingDraft({ ...changes, id: draftId }, { explicitKeys: keysOf(changes) });
    if (edits) edits.beginning = null;
    if (stored) settle(draftId, upTo, () => true);
    else forgetEdits(draftId);
    failuresInARow = 0;
    return stored;
  } catch (error) {
    settle(draftId, upTo, (key) => PROGRESS.some((each) => each === key));
    tryAgainLater();
    throw error;
  }
}

/** Removes the older changes that are done. */
function settle(draftId: string, upTo: number, isDone: (key: DraftKey) => boolean): void {
  const edits = draftStorage.unsaved.get(draftId);
  if (!edits) return;
  for (const [key, number] of edits.numbers) if (number <= upTo && isDone(key)) edits.numbers.delete(key);
  const left = Object.entries(edits.changes).filter(([key]) => edits.numbers.has(key as DraftKey));
  edits.changes = Object.fromEntries(left);
  if (left.length === 0 && !edits.beginning) forgetEdits(draftId);
}

function tryAgainLater(): void {
  if (isRetryPlanned) return;
  isRetryPlanned = true;
  setTimeout(tryAgain, RETRY_PAUSES_MS[failuresInARow] ?? RETRY_PAUSES_MS.at(-1));
}

async function tryAgain(): Promise<void> {
  isRetryPlanned = false;
  failuresInARow = draftStorage.unsaved.size > 0 ? failuresInARow + 1 : 0;
  for (const draftId of [...draftStorage.unsaved.keys()]) {
    await storeEdits(draftId).catch((error) => noteFailure('unsaved words could not be stored yet', error));
  }
}

draftStorage.subscribe((event) => {
  if (event.type === 'clear') draftStorage.unsaved.clear();
  if (event.type === 'delete') forgetEdits(event.draftId);
});
