import { __resetEncryptedKeyValueStoreForTests } from '../src/core/storage/localDataKey';
import { __resetResilientSecureStoreForTests } from '../src/core/storage/resilientSecureStore';
import { __resetDraftStorageForTests } from '../src/features/drafts/store/draftStorage';

/** As if the phone had closed the app: its stores hold nothing in memory, and what they wrote is still there. */
export function restart(): void {
  __resetResilientSecureStoreForTests();
  __resetEncryptedKeyValueStoreForTests();
  __resetDraftStorageForTests();
}
