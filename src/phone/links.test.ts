import { getInitialURL } from 'expo-linking';
import { links as pretendedLinks, pretendLinks } from 'tests/phone/links';
import { links as androidLinks } from './links';

jest.mock('expo-linking');

test.each([
  ['Android', androidLinks],
  ['the pretended phone', pretendedLinks],
])('on %s everyone gets the first link until it is forgotten for good', async (_name, links) => {
  // Android returns the same link again.
  jest.mocked(getInitialURL).mockResolvedValue('koralune://reset');
  pretendLinks.startWith('koralune://reset');
  expect(await Promise.all([links.initial(), links.initial()])).toEqual(['koralune://reset', 'koralune://reset']);

  links.forgetInitial();
  expect(await links.initial()).toBeNull();
});
