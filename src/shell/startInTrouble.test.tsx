// A start with one busy moment ends where a start without one ends: in the report somebody was writing.
import { app, appears, close, load, open, openApp, press, setUpPhone, wait } from 'tests/wholeApp';

afterEach(close);

const STEP = 'Where did it happen?';

const OPERATIONS = [
  ...['secureStore.get', 'secureStore.isAvailable', 'keystore.use', 'keyValueStore.get', 'keyValueStore.keys'],
  ...['database.open', 'database.exec', 'database.first', 'database.all'],
];

test('every start with one busy moment opens the report that was on the screen', async () => {
  await setUpPhone();
  await app.persistLocalGuestSession();
  await openApp();
  await appears('Start report');
  await press('Start a report');
  await appears('What happened?');
  await app.fireEvent.press(await app.hands.screen.findByRole('checkbox', { name: /^Followed or watched/ }));
  await app.waitFor(() => expect(app.hands.screen.getByText('1 pattern selected')).toBeTruthy());
  await press('Continue to location');
  await appears(STEP);
  // Where somebody is, is stored a moment later.
  await wait(300);
  const lost: string[] = [];
  for (const operation of OPERATIONS) {
    await load();
    app.phone.fail(operation, new Error('busy'), { times: 2 });
    await open();
    await appears(STEP).catch(() => lost.push(operation));
    app.phone.heal();
  }
  expect(lost).toEqual([]);
});
