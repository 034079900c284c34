/*
 * Checks the stored list of saved tips: its rules, saves that overlap, reads that fail and resets
 * that come in between. The tests run against a simulated phone whose storage can be made to fail
 * or to wait. Several start calls without awaiting them, since the order in which the calls are
 * made is what they test.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { runAppReset } from '~/core/appReset';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { removePersonalKeys } from '~/core/storage/removePersonalKeys';
import { SAVED_TIPS_KEY } from '~/core/storage/storageKeys';
import {
  applySavedTipIntents,
  clearSavedTips,
  loadSavedTipIds,
  normalizeSavedTipIds,
  saveSavedTipIds,
  setSavedTip,
  toggleSavedTipId,
  withSavedTip,
} from './savedTipsStore';

/**
 * Reads the stored text itself, so a test can tell a removed entry (null) from an empty list.
 */
const stored = () => encryptedKeyValueStore.getItem(SAVED_TIPS_KEY);

beforeEach(restart);

test('list rules', () => {
  // The number is dropped, " 7 " is trimmed and equals the later "7", and 121 characters are one
  // too many.
  expect(normalizeSavedTipIds([' 7 ', 7, '', '7', 'x'.repeat(121)])).toEqual(['7']);
  expect(normalizeSavedTipIds(Array.from({ length: 250 }, (_, index) => `${index}`))).toHaveLength(200);
  expect(withSavedTip(['1', '2', '3'], '1', true)).toEqual(['2', '3', '1']);
  expect(toggleSavedTipId(['1', '2'], '2')).toEqual(['1']);
  const intents = new Map([
    ['3', true],
    ['1', false],
  ]);
  // Tip 3 is added at the end, then tip 1 is taken out.
  expect(applySavedTipIntents(['1', '2'], intents)).toEqual(['2', '3']);
});

test('saves made back to back build on each other, and the last one removed leaves no entry', async () => {
  // Each call reads, changes and writes the list. Without taking turns both would read an empty
  // list, and one tip would be lost.
  await Promise.all([setSavedTip('1', true), setSavedTip('6', true)]);
  expect(await stored()).toBe('["1","6"]');
  expect(await loadSavedTipIds()).toEqual(['1', '6']);
  await Promise.all([setSavedTip('1', false), setSavedTip('6', false)]);
  expect(await stored()).toBeNull();
});

test('a list that cannot be read for now is not written over', async () => {
  await saveSavedTipIds(['1', '2']);
  phone.fail('keyValueStore.get', new Error('busy'));
  await expect(setSavedTip('3', true)).rejects.toThrow('busy');
  // Loading hides the failure and shows nothing saved, while saving rejects, so the two stored
  // tips survive.
  expect(await loadSavedTipIds()).toEqual([]);
  phone.heal();
  await setSavedTip('3', true);
  expect(await loadSavedTipIds()).toEqual(['1', '2', '3']);
});

test('on a phone that has lost its keys for good, a tip can be saved', async () => {
  await setSavedTip('1', true);
  phone.secureItems.clear();
  restart();
  // Tip 1 can't be read any more, so the list starts afresh rather than refusing to save.
  expect(await setSavedTip('2', true)).toEqual(['2']);
});

test('damaged text counts as nothing saved', async () => {
  await encryptedKeyValueStore.setItem(SAVED_TIPS_KEY, 'not JSON');
  expect(await loadSavedTipIds()).toEqual([]);
  expect(await setSavedTip('1', true)).toEqual(['1']);
});

test('a reset drops what was asked before it, and nothing after it', async () => {
  await saveSavedTipIds(['1']);
  const early = [loadSavedTipIds(), setSavedTip('2', true)];
  // Not awaited: the reset counter must rise while the earlier calls are still under way. The
  // later save takes the new count and queues behind the removal.
  const cleared = clearSavedTips();
  const late = setSavedTip('3', true);
  expect(await Promise.all(early)).toEqual([null, null]);
  await cleared;
  expect(await late).toEqual(['3']);
  expect(await stored()).toBe('["3"]');
});

test('a tap just before signing out leaves nothing to the next person', async () => {
  const isStoring = phone.hold('keyValueStore.set');
  const saved = setSavedTip('1', true);
  await waitFor(() => expect(phone.calls('keyValueStore.get').length).toBeGreaterThan(0));
  // Gives the save time to pass its last check for a reset and reach the held write. From there it
  // can't be called off, so the removal has to come after it.
  await new Promise((resolve) => setTimeout(resolve, 20));
  const left = runAppReset('sign-out').then(removePersonalKeys);
  await new Promise((resolve) => setTimeout(resolve, 20));
  isStoring();
  await Promise.all([saved, left]);
  expect(await stored()).toBeNull();
});
