// Finds texts by what somebody types who needs help now: also where the text uses another word for the same thing.

/** In English, and in Kiswahili, where the word stands within longer ones: "nimebakwa". */
const SEXUAL_VIOLENCE = /\b(raped?|defile(d|ment)|assault(ed)?)\b|bak(a|wa|aji)\b|najisi(wa)?\b/;
/** Where nothing says the word itself. */
const CLOSE_TO: readonly [RegExp, string][] = [
  [/\bpregnan|\bmimba\b|\bdoctor|\bdaktari\b|\bhospitali\b|\bmorning.after\b/, 'medical care'],
  [/\bpep\b|\bhiv\b|\bukimwi\b/, 'hiv'],
  [/\bp3\b|\bpolisi\b/, 'police'],
  [/\bushahidi\b|\bkuoga\b|\bnguo\b/, 'evidence'],
  [/\bdawa\b/, 'medicine'],
  [/\bmtoto\b/, 'child'],
  [/\bwakili\b/, 'legal aid'],
  [/\bkorti\b/, 'court'],
  [/\bhaki\b/, 'rights'],
  [/ripoti\b/, 'report'],
];

export function findByWords<Item>(items: readonly Item[], query: string, textOf: (item: Item) => string): Item[] {
  const needle = query.trim().toLowerCase();
  if (!needle) return [...items];
  // A space at the end says that the word ends there.
  const end = /\s$/.test(query) ? ' ' : '';
  const having = (needed: 'some' | 'every', words: readonly string[]) =>
    items.filter((item) => {
      const text = textOf(item).toLowerCase();
      const spaced = end && `${text.replace(/[^\p{L}\p{N}]+/gu, ' ')} `;
      return words[needed]((word) => (spaced || text).includes(word + end));
    });
  const found = having('some', SEXUAL_VIOLENCE.test(needle) ? [needle, 'sexual violence'] : [needle]);
  if (found.length > 0) return found;
  const close = CLOSE_TO.filter(([asked]) => asked.test(needle)).map(([, word]) => word);
  // The close ones stay: "need pep" must also find what helps only within hours.
  return [...new Set([...having('every', needle.split(/\s+/)), ...having('some', close)])];
}
