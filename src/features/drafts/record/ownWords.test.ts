/*
 * Checks when a saved statement contradicts the description that is stored beside it.
 */
import type { ReportDraft } from './draftRecord';
import { hasOtherWordsInStatement } from './ownWords';

const SAVED = 'Incident description: It was Mary.\n\nWhen and where: Kencom';

// Spaces and capitals don't count: in the cleaned row both sides shrink to "itwasmary.sheran.".
// Without the incident heading there is nothing to compare, and a missing description is contained
// in every text.
test.each([
  ['the description was corrected after the statement was saved', 'It was NOT Mary.', SAVED, true],
  ['they say the same', 'It was Mary. ', SAVED, false],
  ['its format was cleaned', 'It was Mary.\nshe ran.', 'Incident description: It was Mary. She ran.', false],
  ['the statement is somebody’s own text', 'It was NOT Mary.', 'I was on my way home.', false],
  ['there is no description', undefined, SAVED, false],
])('a statement says something else only when %s', (_, incidentDescription, textEvidence, isOther) => {
  expect(hasOtherWordsInStatement({ incidentDescription, textEvidence } as ReportDraft)).toBe(isOther);
});
