/*
 * Runs searches that somebody in need might type, in English and Kiswahili, through the built-in
 * tips and the community entries. The word lists build on each other, so a word added to an urgent
 * list is tried on both. The last test calls findByWords itself on four short texts to pin down
 * which matches come first.
 */
import { getBundledTips } from '~/features/support/directory/catalogLists';
import { findByWords } from './findByWords';
import { filterLearnEntries } from './learnLibrary';
import { filterTips } from './tipsLibrary';

const URGENT_SW = ['nimebakwa', 'nimenajisiwa', 'mimba', 'ukimwi'];
const HIV = ['HIV', 'HIV test', 'hiv pills', 'pep', 'need pep'];
/**
 * The space after "raped" matters: it makes the search ask for the end of a word.
 */
const URGENT = ['rape', 'raped ', 'Defilement', 'assault', 'pregnant', ...HIV, ...URGENT_SW];
const PLAIN_SW = ['wakili', 'mtoto', 'kuoga', 'nguo', 'dawa', 'korti'];
const PLAIN = [...URGENT, 'i was raped', 'police', 'P3', 'polisi', ...PLAIN_SW];

test.each(URGENT)('"%s" finds what helps only within hours', (query) => {
  const found = filterTips(getBundledTips(), { query, focus: null, savedOnly: false }, []);
  expect(found.map(({ id }) => id)).toContain('1');
});

const DOCTOR = ['daktari', 'doctor', 'need a doctor', 'morning after pill'];

test.each(['ushahidi', 'haki zangu', 'kuripoti', 'test hiv ', ...DOCTOR, ...PLAIN_SW])(
  'Tips & Rights has something for "%s"',
  (query) => {
    expect(filterTips(getBundledTips(), { query, focus: null, savedOnly: false }, [])).not.toHaveLength(0);
  },
);

test.each(PLAIN)('Learn has something for "%s"', (query) => {
  expect(filterLearnEntries({ source: 'community', query, topic: null, type: null }).matchCount).toBeGreaterThan(0);
});

test('words that stand apart count where the whole search stands nowhere, and before words close to it', () => {
  const texts = ['the doctor has a kit', 'a kit for the doctor', 'daktari ana kit', 'medical care'];
  const find = (query: string) => findByWords(texts, query, (text) => text);
  expect(find('the doctor')).toEqual(texts.slice(0, 2));
  expect(find('doctor has')).toEqual(texts.slice(0, 1));
  // The two words stand together nowhere, so texts holding both come first, then "medical care",
  // which "doctor" is close to.
  expect(find('kit doctor')).toEqual([...texts.slice(0, 2), 'medical care']);
  expect(find('kit daktari')).toEqual(['daktari ana kit', 'medical care']);
  // No text has "wetu", so only the close word is left.
  expect(find('daktari wetu')).toEqual(['medical care']);
});
