import { addEventListener, getInitialURL } from 'expo-linking';
import { links as pretendedLinks, pretendLinks } from 'tests/phone/links';
import { links as androidLinks } from './links';

jest.mock('expo-linking');

/** A link that comes while the app runs. */
const arrive = (url: string) => {
  for (const [, hear] of jest.mocked(addEventListener).mock.calls) hear({ url });
};
const startWith = (url: string) => {
  // Android returns the same link again.
  jest.mocked(getInitialURL).mockResolvedValue(url);
  pretendLinks.startWith(url);
};

beforeEach(() => {
  jest.mocked(getInitialURL).mockResolvedValue(null);
});

test.each([
  ['Android', androidLinks],
  ['the pretended phone', pretendedLinks],
])('on %s everyone gets the first link until it is forgotten for good, and then the next one', async (_name, links) => {
  for (const url of ['koralune://reset', 'koralune://verify']) {
    startWith(url);
    expect(await Promise.all([links.initial(), links.initial()])).toEqual([url, url]);
    links.forgetInitial();
    expect(await links.initial()).toBeNull();
  }
});

test('a link that is forgotten while it is read stays forgotten', async () => {
  startWith('koralune://late');
  const late = androidLinks.initial();
  androidLinks.forgetInitial();
  expect([await late, await androidLinks.initial()]).toEqual([null, null]);
});

test('a link that comes while Android changes the window waits for the next one, even if it came before', async () => {
  const heard: string[] = [];
  const stop = androidLinks.onOpened((url) => heard.push(url));
  arrive('koralune://a');
  stop();
  arrive('koralune://late');
  expect([heard, await androidLinks.initial()]).toEqual([['koralune://a'], 'koralune://late']);
  androidLinks.forgetInitial();
  expect(await androidLinks.initial()).toBeNull();
});
