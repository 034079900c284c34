// Notes every key that the app stores something under and that has no line in core/storage/storageKeys.ts, or whose line
// says wrongly whether it is sealed. The test fails in the end, also when the app took the refusal in its stride.
import { answersFor, answersForItem } from '~/core/storage/storageKeys';
import { lasting, onReset } from './controls';

const unknown = lasting('storedKeys', () => new Set<string>());
let isAnyKeyFine = false;
onReset(() => {
  unknown.clear();
  isAnyKeyFine = false;
});

/** For tests of the stores themselves, which make up their keys. */
export function acceptAnyKey() {
  isAnyKeyFine = true;
}

export function noteRecord(key: string, text: string) {
  const answers = answersFor(key);
  const isSealed = text.includes('"__koraluneEncrypted":true');
  if (!answers) unknown.add(key);
  else if (answers.sealing === (isSealed ? 'plain' : 'sealed')) unknown.add(`${key} (${isSealed ? '' : 'not '}sealed)`);
}

export function noteItem(name: string) {
  if (!answersForItem(name)) unknown.add(`${name} (keystore)`);
}

export function assertKeysAreKnown() {
  if (isAnyKeyFine || unknown.size === 0) return;
  throw new Error(`Stored otherwise than a line in storageKeys.ts says: ${[...unknown].join(', ')}`);
}
