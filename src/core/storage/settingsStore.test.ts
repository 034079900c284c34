/*
 * Runs Storage on a simulated phone, where settings and older drafts lie in the keystore and the
 * look in the key-value store. The tests put raw records into the phone's maps, make named
 * operations fail, wait or hang, and then read through Storage or look into the maps again. Many
 * of the settings tests turn on the sealed copy, which has to bring back an item that the keystore
 * lost. Within a test the order of steps counts, since later ones go on from what earlier ones
 * stored.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { secureStore } from '~/phone/secureStore';
import type { AppearancePrefs } from './appearancePreferences';
import { SettingsUnavailableError, Storage } from './settingsStore';
import { renewSpareSettings } from './settingsText';
import { APPEARANCE_PREFS_KEY, SETTINGS_SPARE_KEY } from './storageKeys';

/**
 * The phone keys its secure items by keychain service and name; "default" is the service of calls
 * that name none.
 */
const SETTINGS = 'default/app_settings';
const DRAFTS = 'default/incident_drafts';

const storedSettings = () => JSON.parse(phone.secureItems.get(SETTINGS) ?? 'null');
const storedAppearance = () => JSON.parse(phone.keyValues.get(APPEARANCE_PREFS_KEY) ?? 'null');
const storeSettings = (record: unknown) => phone.secureItems.set(SETTINGS, JSON.stringify(record));
const storeAppearance = (record: unknown) => phone.keyValues.set(APPEARANCE_PREFS_KEY, JSON.stringify(record));

describe('settings', () => {
  test('of a new phone are the defaults, and reading them writes nothing', async () => {
    expect(await Storage.getSettings()).toMatchObject({
      stealthTrigger: 'shake',
      stealthHapticsEnabled: true,
      stealthAutoRecordEnabled: false,
      emergencyContacts: [],
      theme: 'system',
      visualStyle: 'warm',
      notifications: true,
      autoLocation: true,
      autoBackup: false,
    });
    // Counts both stores whole, so a read may leave behind neither a record of defaults nor a
    // spare copy.
    expect(phone.secureItems.size + phone.keyValues.size).toBe(0);
  });

  test('saved in quick succession both land, apart from the look', async () => {
    // The schema doesn't know the second field; it has to come through reading, merging and
    // writing all the same.
    storeSettings({ autoLocation: false, ofAnotherVersion: 1 });
    phone.delay('secureStore.set', 5);
    // The slow write would let the two saves overlap if they didn't queue. The second must merge
    // into what the first stored, or its default would turn stealthHapticsEnabled back to true.
    await Promise.all([
      Storage.saveSettings({ stealthHapticsEnabled: false }),
      Storage.saveSettings({ stealthTrigger: 'volume' }),
    ]);
    expect(storedSettings()).toMatchObject({
      autoLocation: false,
      ofAnotherVersion: 1,
      stealthHapticsEnabled: false,
      stealthTrigger: 'volume',
    });
    // Neither change names a part of the look, so saveAppearance was not called.
    expect(storedAppearance()).toBeNull();

    await Storage.saveSettings({ theme: 'light' });
    expect(storedAppearance()).toEqual({ theme: 'light', themeChosenByUser: true, visualStyle: 'warm' });
    // Two changes of settings make two writes; the theme went to the other store and must not add
    // a third.
    expect(phone.calls('secureStore.set').filter(([name]) => name === 'app_settings')).toHaveLength(2);
    expect(await Storage.getSettings()).toMatchObject({ theme: 'light', themeChosenByUser: true, autoLocation: false });
  });

  test('are never written over while they cannot be read', async () => {
    storeSettings({ stealthTrigger: 'volume' });
    phone.fail('secureStore.get', new Error('keystore busy'));
    const refused = Storage.saveSettings({ autoBackup: true });
    // Going on with defaults after the failed read would have stored "shake" over "volume", so the
    // save has to reject before it writes.
    await expect(refused).rejects.toEqual(new SettingsUnavailableError(new Error('keystore busy')));
    phone.heal();
    expect(storedSettings()).toEqual({ stealthTrigger: 'volume' });

    // The one failure hits the fallback service, which is asked first. The default service still
    // answers with the item, so the read succeeds.
    phone.fail('secureStore.get', new Error('keystore busy'), { times: 1 });
    expect(await Storage.getSettings()).toMatchObject({ stealthTrigger: 'volume' });
    phone.fail('secureStore.get', new Error('keystore busy'), { times: 1 });
    await Storage.saveSettings({ autoBackup: true });
    expect(storedSettings()).toMatchObject({ stealthTrigger: 'volume', autoBackup: true });
  });

  test.each(['keystore.find', 'keystore.use'])('outlive a keystore that loses them for a moment: %s', async (habit) => {
    await Storage.saveSettings({ stealthAutoRecordEnabled: true });
    // Only the service without a name is in trouble. The read may then take the sealed copy or
    // reject, and the test allows both.
    phone.fail(habit, new Error('busy'), { when: (service) => service === undefined });
    await Storage.readSettings().catch(() => undefined);
    phone.heal();
    expect(await Storage.getSettings()).toMatchObject({ stealthAutoRecordEnabled: true });
    // If the item was lost, it must be back in the keystore itself: readSettingsText stores the
    // text of the copy there again.
    expect(storedSettings()).toMatchObject({ stealthAutoRecordEnabled: true });
  });

  test('outlive a keystore that loses them as soon as they are stored', async () => {
    await Storage.saveSettings({ stealthAutoRecordEnabled: true });
    // The condition looks at the stored item on each call, so the single failure strikes the first
    // lookup after "tap" has been stored.
    phone.fail('keystore.find', new Error('busy'), {
      when: () => storedSettings()?.stealthTrigger === 'tap',
      times: 1,
    });
    await Storage.saveSettings({ stealthTrigger: 'tap' });
    // Had the copy been made by reading the new item back, that read could have lost the item with
    // nothing beside it. makeSpare uses the text in hand instead.
    expect(await Storage.getSettings()).toMatchObject({ stealthAutoRecordEnabled: true, stealthTrigger: 'tap' });
  });

  test('have a sealed copy soon, also when the phone refused it at first or closed the app before', async () => {
    // With the item gone, only the sealed copy can answer, so the result shows what the copy
    // holds. The read also puts the item back for the next step.
    const afterLoss = () => {
      phone.secureItems.delete(SETTINGS);
      return Storage.readSettings();
    };
    // The save succeeds all the same, as makeSpare only notes its failure. isSpared stays false,
    // which leaves the copy to later reads.
    phone.fail('keyValueStore.set', new Error('disk full'), { times: 1 });
    await Storage.saveSettings({ stealthAutoRecordEnabled: true });
    // What is chosen while a read makes the copy is the newer one.
    const goOn = phone.hold('secureStore.set');
    const saving = Storage.saveSettings({ stealthTrigger: 'tap' });
    await Storage.readSettings();
    // A copy of the older text may exist for a moment. The save removes it before it stores the
    // new text, and then hangs in the held write.
    await waitFor(() => expect(phone.keyValues.has(SETTINGS_SPARE_KEY)).toBe(false));
    // A keystore that is slow to store them keeps nobody from reading them.
    await Storage.readSettings();
    // The read above has returned, but its copying still waits in turn behind the save. When it
    // gets its turn, `changes` has gone up by one, so the older text is dropped and "tap" stays in
    // the copy.
    goOn();
    await saving;
    await Storage.readSettings();
    expect(await afterLoss()).toMatchObject({ stealthAutoRecordEnabled: true, stealthTrigger: 'tap' });

    phone.fail('keyValueStore.set', new Error('disk full'), { times: 1 });
    await Storage.saveSettings({ autoBackup: true });
    // isSpared is false again after the refused copy, so this read makes it.
    await Storage.readSettings();
    expect(await afterLoss()).toMatchObject({ autoBackup: true });

    // isSpared is still true here, as it is right after a start, so a plain read would not miss
    // the copy. renewSpareSettings sets it to false first.
    phone.keyValues.delete(SETTINGS_SPARE_KEY);
    await renewSpareSettings();
    expect(await afterLoss()).toMatchObject({ autoBackup: true });
  });

  test('can be read and changed although the keystore once never answered', async () => {
    await Storage.saveSettings({ autoBackup: true });
    const { get } = secureStore;
    // Only the first call hangs for good. Later ones go to the real function, which was taken out
    // before the spy replaced it.
    const read = jest.spyOn(secureStore, 'get').mockImplementationOnce(() => new Promise(() => {}));
    read.mockImplementation(get);
    // Not awaited, because its first look into the keystore gets no answer. If that read held a
    // place in the write queue, the save below would wait behind it.
    void renewSpareSettings();
    expect(await Storage.readSettings()).toMatchObject({ autoBackup: true });
    await Storage.saveSettings({ stealthAutoRecordEnabled: true });
    expect(await Storage.readSettings()).toMatchObject({ stealthAutoRecordEnabled: true });
    read.mockRestore();
  });

  test('that a phone’s default keychain service refuses are kept by the other', async () => {
    // A call with two arguments names no service, so the fallback still takes writes. The message
    // is one of the signs that isKeystoreWriteError looks for; another error would be thrown on.
    phone.fail('secureStore.set', new Error('could not encrypt'), { when: (...args) => args.length === 2 });
    await Storage.saveSettings({ stealthAutoRecordEnabled: true });
    expect(await Storage.getSettings()).toMatchObject({ stealthAutoRecordEnabled: true });
  });

  // The first text is no JSON at all; the other two parse, but the schema refuses them because
  // they are no object.
  test.each(['{broken', 'null', '[]'])('that are no record (%s) count as defaults and are replaced', async (text) => {
    phone.secureItems.set(SETTINGS, text);
    // The look lies in its own store, so it must survive although the settings fall back to their
    // defaults.
    storeAppearance({ theme: 'dark', visualStyle: 'classic' });
    expect(await Storage.getSettings()).toMatchObject({
      stealthTrigger: 'shake',
      theme: 'dark',
      visualStyle: 'classic',
    });
    // readSettings rejects for a text that can't be fetched, not for one that was fetched and
    // makes no sense.
    expect(await Storage.readSettings()).toMatchObject({ stealthTrigger: 'shake' });
    await Storage.saveSettings({ autoBackup: true });
    expect(storedSettings()).toMatchObject({ stealthTrigger: 'shake', autoBackup: true });
  });
});

describe('the chosen look', () => {
  const chosenLight: AppearancePrefs = { theme: 'light', themeChosenByUser: true, visualStyle: 'warm' };

  // A row gives the record in the look's own store, the older one inside the settings, and the
  // look that must come out. Missing fields are filled from the older record: a lone dark theme
  // beside an older classic style gives dark and classic. The mark of a choice counts only
  // together with the theme of its own record, so an unmarked light beside an older marked one
  // still becomes system.
  test.each<[string, unknown, unknown, AppearancePrefs]>([
    [
      'light that nobody chose',
      { theme: 'light', visualStyle: 'warm' },
      null,
      { theme: 'system', visualStyle: 'warm' },
    ],
    ['light that the person chose', chosenLight, null, chosenLight],
    ['values nobody knows', { theme: 'Dark', visualStyle: 7 }, null, { theme: 'system', visualStyle: 'warm' }],
    ['an older record', null, { theme: 'dark', visualStyle: 'classic' }, { theme: 'dark', visualStyle: 'classic' }],
    ['no record, but an older one', [], chosenLight, chosenLight],
    [
      'half a record and an older one',
      { theme: 'dark' },
      { ...chosenLight, visualStyle: 'classic' },
      { theme: 'dark', visualStyle: 'classic' },
    ],
    [
      'a light that an older choice must not vouch for',
      { theme: 'light' },
      chosenLight,
      { theme: 'system', visualStyle: 'warm' },
    ],
  ])('is read from %s', async (_, stored, older, expected) => {
    // An empty array is truthy, so the row with `[]` does store a text that is no record.
    if (stored) storeAppearance(stored);
    if (older) storeSettings(older);
    expect(await Storage.getAppearance()).toEqual(expected);
    // The first read may have moved the older record over, so a second one can take another path
    // and has to agree.
    expect(await Storage.getAppearance()).toEqual(expected);
  });

  test('moves out of the older record, unless the person chooses meanwhile', async () => {
    storeSettings({ theme: 'dark', visualStyle: 'classic' });
    await Storage.getAppearance();
    expect(storedAppearance()).toEqual({ theme: 'dark', visualStyle: 'classic' });

    // Without the moved record, the next read has to go to the older one again.
    phone.keyValues.clear();
    phone.delay('secureStore.get', 2);
    // The delay keeps the older record on its way while the person chooses. The move must not put
    // dark over that choice when it arrives.
    await Promise.all([Storage.getAppearance(), Storage.saveAppearance({ theme: 'highContrast' })]);
    expect(await Storage.getAppearance()).toMatchObject({ theme: 'highContrast' });
  });

  test('outlasts a phone that refuses the first look', async () => {
    storeAppearance({ theme: 'highContrast', visualStyle: 'warm' });
    // Only one read is refused, so the chosen theme has to come from another try and not from the
    // defaults.
    phone.fail('keyValueStore.get', new Error('database is locked'), { times: 1 });
    expect(await Storage.getAppearance()).toMatchObject({ theme: 'highContrast' });
  });

  test('is something even when nothing can be read, and nothing is written then', async () => {
    storeAppearance(chosenLight);
    phone.fail('keyValueStore.get', new Error('disk busy'));
    phone.fail('secureStore.get', new Error('keystore busy'));
    expect(await Storage.getAppearance()).toEqual({ theme: 'system', visualStyle: 'warm' });
    // Merging into the defaults shown a moment ago would have wiped out the chosen light, so the
    // save passes the storage error on.
    await expect(Storage.saveAppearance({ theme: 'dark' })).rejects.toThrow('disk busy');
    phone.heal();
    expect(await Storage.getAppearance()).toEqual(chosenLight);
  });

  test('a new style keeps the chosen theme, and the mark can be taken back', async () => {
    storeAppearance(chosenLight);
    await Storage.saveAppearance({ visualStyle: 'classic' });
    expect(await Storage.getAppearance()).toEqual({ ...chosenLight, visualStyle: 'classic' });
    await Storage.saveAppearance({ themeChosenByUser: false });
    // Light without its mark counts as nobody's choice and reads as system; the style is left as
    // it was.
    expect(await Storage.getAppearance()).toEqual({ theme: 'system', visualStyle: 'classic' });
  });
});

describe('drafts of older versions', () => {
  test('are listed, replaced at the end, and deleted', async () => {
    phone.secureItems.set(DRAFTS, '[{"id":"a"},{"id":"b"}]');
    // Both saves rewrite the same stored list. If they overlapped, one of the two drafts would be
    // missing below.
    await Promise.all([Storage.saveDraft({ id: 'a', text: 'new' }), Storage.saveDraft({ id: 'c' })]);
    await Storage.deleteDraft('b');
    expect(await Storage.getDrafts()).toEqual([{ id: 'a', text: 'new' }, { id: 'c' }]);
    expect(await Storage.getDraft('a')).toEqual({ id: 'a', text: 'new' });
    expect(await Storage.getDraft('b')).toBeNull();
  });

  // The second text is valid JSON but no list.
  test.each(['{broken', '{"id":"a"}'])('in an unreadable list (%s) are left alone', async (text) => {
    phone.secureItems.set(DRAFTS, text);
    expect(await Storage.getDrafts()).toEqual([]);
    // A list begun afresh would overwrite the old text, so changes reject where reading simply
    // gives no drafts.
    await expect(Storage.saveDraft({ id: 'b' })).rejects.toThrow();
    await expect(Storage.deleteDraft('a')).rejects.toThrow();
    expect(phone.secureItems.get(DRAFTS)).toBe(text);
  });
});

test('everything can be exported and cleared', async () => {
  phone.secureItems.set(DRAFTS, '[{"id":"a"}]').set('default/user_data', '{}');
  await Storage.saveSettings({ autoBackup: true, theme: 'dark' });
  expect(JSON.parse(await Storage.exportData())).toMatchObject({
    drafts: [{ id: 'a' }],
    settings: { autoBackup: true, theme: 'dark' },
    exportedAt: expect.any(String),
  });
  phone.fail('secureStore.remove', new Error('keystore busy'), { times: 1 });
  // One failed removal rejects the whole call while the others may have gone through, so the
  // second call must cope with items already gone.
  await expect(Storage.clearAllData()).rejects.toThrow('keystore busy');
  await Storage.clearAllData();
  // The sealed copy of the settings counts here too, since they could come back from it.
  expect(phone.secureItems.size + phone.keyValues.size).toBe(0);
});
