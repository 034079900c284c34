// Says in words what a report stores as codes, for whoever reads it on a screen.
import { EVIDENCE_ITEM_COPY } from '~/i18n/reportCopy';
import { REPORT_WORDS } from '~/i18n/reportWordsCopy';
import { givenFileName } from '../files/givenFileName';
import type { EvidenceMediaFile, ReportDraft } from './draftRecord';

export type ReportWordKind = keyof typeof REPORT_WORDS;

/** A code that this version doesn't know is written out; what a person typed stays as it is. */
export function wordFor(kind: ReportWordKind, code: string): string {
  const words: Readonly<Record<string, string>> = REPORT_WORDS[kind];
  return (Object.hasOwn(words, code) && words[code]) || writeOut(code);
}

/** "road_rage" and "coreContext" become "Road rage" and "Core context". */
function writeOut(code: string): string {
  const text = code.trim();
  if (!/^[a-z\d]+([_-]+[a-z\d]+|[A-Z][a-z\d]*)*$/.test(text)) return text.replace(/_+/g, ' ').trim();
  const words = text
    .replace(/[_-]+/g, ' ')
    .replace(/([a-z\d])([A-Z])/g, (_, end: string, start: string) => `${end} ${start.toLowerCase()}`);
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** Each once, as it was written first. */
export function distinctWords(texts: readonly string[]): string[] {
  const words = texts.map((text) => text.trim()).filter(Boolean);
  const known = words.map((word) => word.toLowerCase());
  return words.filter((_, index) => known.indexOf(known[index] ?? '') === index);
}

type Tags = Pick<ReportDraft, 'selectedTags' | 'acceptedSuggestions' | 'customTags'>;

export function tagWords({ selectedTags = [], acceptedSuggestions = [], customTags = [] }: Tags): string[] {
  return distinctWords([...selectedTags, ...acceptedSuggestions, ...customTags].map((tag) => wordFor('tag', tag)));
}

/** The answers beside the main ones, each with its question's name. The helpful details are stored as a list of codes. */
export function answerWords({ followUpAnswers = {} }: Pick<ReportDraft, 'followUpAnswers'>): [string, string][] {
  return Object.entries(followUpAnswers)
    .filter(([, text]) => typeof text === 'string' && text.trim() !== '')
    .map(([question, text]) => [
      wordFor('answer', question),
      question === 'coreContext' ? detailWords(text) : text.trim(),
    ]);
}

const detailWords = (codes: string) =>
  codes
    .split(',')
    .filter((code) => code.trim() !== '')
    .map((code) => wordFor('detail', code.trim()))
    .join(', ');

/** The name that the person knows the file by, or what it is: the app's own names mean nothing to anybody. */
export function fileWords(file: Pick<EvidenceMediaFile, 'fileName' | 'type'>, index: number): string {
  return givenFileName(file) || EVIDENCE_ITEM_COPY.title(wordFor('file', file.type), index + 1);
}

/** The files that can't be sent, because they lie on another phone. */
export function missingFileWords({ mediaFiles = [] }: Pick<ReportDraft, 'mediaFiles'>): string[] {
  return mediaFiles.flatMap((file, index) => (file.isMissing ? fileWords(file, index) : []));
}
