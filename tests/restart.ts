import { __resetEncryptedKeyValueStoreForTests } from '~/core/storage/localDataKey';
import { __resetResilientSecureStoreForTests } from '~/core/storage/resilientSecureStore';
import { __resetDraftStorageForTests } from '~/features/drafts/store/draftStorage';

/** As if the phone had closed the app: its stores hold nothing in memory, and what they wrote is still there. */
export function restart(): void {
  __resetResilientSecureStoreForTests();
  __resetEncryptedKeyValueStoreForTests();
  __resetDraftStorageForTests();
}
