// What was changed in drafts and is not stored yet. It belongs to no screen: every screen of a draft shows it, a newer change
// takes the place of an older one, and it is tried again until the phone has taken it, whoever has left.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import type { ReportDraft } from './draftRecord';
import { draftStorage, type UnsavedEdits } from './draftStorage';
import type { DraftKey, DraftPatch } from './mergeDraft';

const RETRY_PAUSES_MS = [3000, 10_000, 30_000];
/** That a step was done is for the person to say again: meanwhile the report may have gone further. */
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

/** The draft comes into being with its first edits. */
export function beginDraft(draftId: string, beginning: DraftPatch): void {
  editsOf(draftId).beginning = beginning;
}

export function forgetEdits(draftId: string): void {
  draftStorage.unsaved.delete(draftId);
}

/** The draft goes on under another id. */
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

/** `null` when the draft is gone, and the edits with it. A failure keeps them, and tries again by itself. */
export async function storeEdits(draftId: string, also: DraftPatch = {}): Promise<ReportDraft | null> {
  const edits = draftStorage.unsaved.get(draftId);
  const changes = { ...edits?.changes, ...also };
  const upTo = editCount;
  try {
    const stored = edits?.beginning
      ? await draftStorage.updateDraft(draftId, (before) => {
          // All reports may have been cleared meanwhile.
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

/** Takes those of the older edits out that are done with. */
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
