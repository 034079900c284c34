import { keyValueStore } from '~/phone/keyValueStore';

export const RETIRED_ONLINE_OFFER_SHOWN_KEY = '@koralune_online_assistant_prompted_v1';
/** Records that nothing writes or reads any more. */
export const RETIRED_STORAGE_KEYS: readonly string[] = [RETIRED_ONLINE_OFFER_SHOWN_KEY];

let removal: Promise<void> | undefined;

/** Once per start. It may fail in silence: the next start tries again. */
export function removeRetiredStorageKeys(): Promise<void> {
  removal ??= keyValueStore.removeMany([...RETIRED_STORAGE_KEYS]).catch(() => undefined);
  return removal;
}
