// Moves what lies in the key-value store into the database: the drafts of older versions, and those of a run in which
// the database did not open. Cut short anywhere, it loses nothing and is finished by the next run.
import { devPrivacyWarn } from '~/core/diagnostics/privacyDiagnostics';
import {
  ACTIVE_DRAFT_ID_KEY,
  DRAFT_STORAGE_KEY,
  DRAFT_STORAGE_V2_MIGRATION_STATE_KEY,
} from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';
import { type ActiveDraftPointer, sealActiveDraftId } from './activeDraftPointer';
import type { DatabaseDrafts } from './databaseDrafts';
import type { FallbackDrafts } from './fallbackDrafts';
import { joinDraftCopies } from './joinDraftCopies';
import type { LocalDraftDatabase } from './localDraftDatabase';

const COMMITTED = '{"version":2,"status":"committed"}';

export async function migrateDraftStorage(
  database: LocalDraftDatabase,
  rows: DatabaseDrafts,
  list: FallbackDrafts,
  pointer: ActiveDraftPointer,
): Promise<void> {
  const state = await database.getKeyValue(DRAFT_STORAGE_V2_MIGRATION_STATE_KEY);
  const listPointer = await keyValueStore.get(ACTIVE_DRAFT_ID_KEY);
  const isListEmpty = (await keyValueStore.get(DRAFT_STORAGE_KEY)) === null && listPointer === null;
  if (state === COMMITTED && isListEmpty) return;
  if (state !== null && state !== COMMITTED) {
    devPrivacyWarn('draft migration state is invalid; re-running migration', { reason: 'invalid-migration-state' });
  }

  const drafts = joinDraftCopies(await rows.readAll({ allowPlain: true }), await list.readAll());
  const pointers = [await database.getKeyValue(ACTIVE_DRAFT_ID_KEY), listPointer];
  const activeIds = await Promise.all(pointers.map((stored) => stored && pointer.open(stored)));
  const activeId = activeIds.find((id) => drafts.some((draft) => draft.id === id)) || null;

  await list.setUnreadableAside();
  await database.commitLegacyDraftMigration(
    await rows.rowsWith(drafts),
    activeId && (await sealActiveDraftId(activeId)),
    DRAFT_STORAGE_V2_MIGRATION_STATE_KEY,
    COMMITTED,
  );
  await keyValueStore.removeMany([DRAFT_STORAGE_KEY, ACTIVE_DRAFT_ID_KEY]);
  pointer.cachedId = activeId;
}
