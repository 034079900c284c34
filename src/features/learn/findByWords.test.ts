import { getBundledTips } from '~/features/support/directory/catalogLists';
import { filterLearnEntries } from './learnLibrary';
import { filterTips } from './tipsLibrary';

const URGENT_SW = ['nimebakwa', 'nimenajisiwa', 'mimba', 'ukimwi'];
const URGENT = ['rape', 'raped ', 'Defilement', 'assault', 'pregnant', 'HIV', 'pep', ...URGENT_SW];
const PLAIN = [...URGENT, 'i was raped', 'police', 'P3', 'polisi'];

test.each(URGENT)('"%s" finds what helps only within hours', (query) => {
  const found = filterTips(getBundledTips(), { query, focus: null, savedOnly: false }, []);
  expect(found.map(({ id }) => id)).toContain('1');
});

test.each(['ushahidi', 'haki zangu', 'kuripoti', 'daktari'])('Tips & Rights has something for "%s"', (query) => {
  expect(filterTips(getBundledTips(), { query, focus: null, savedOnly: false }, [])).not.toHaveLength(0);
});

test.each(PLAIN)('Learn has something for "%s"', (query) => {
  expect(filterLearnEntries({ source: 'community', query, topic: null, type: null }).matchCount).toBeGreaterThan(0);
});
