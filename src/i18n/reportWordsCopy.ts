// The words for what a report stores as codes. Every screen that shows a report takes them from here.
import { REDACTION_LEVEL_COPY } from './escalationCopy';
import { CHANNEL_LABELS } from './referralCopy';
import {
  CONTEXT_TAG_COPY,
  DURATION_COPY,
  EVIDENCE_ITEM_COPY,
  INCIDENT_PATTERN_COPY,
  LOCATION_TYPE_COPY,
} from './reportCopy';

/**
 * From stored code to shown text. The type allows any string as a key, so a lookup with an unknown
 * code compiles but gives undefined at run time.
 */
type Words = Readonly<Record<string, string>>;

/**
 * Flattens richer copy to one text for each code: { a: { title: 'A' } } becomes { a: 'A' }. An
 * entry with both fields gives its title, because that is tested first.
 */
const pick = (copy: Readonly<Record<string, { title: string } | { label: string }>>): Words =>
  Object.fromEntries(Object.entries(copy).map(([code, text]) => [code, 'title' in text ? text.title : text.label]));

/**
 * The extra code stands after the spread, so its text wins over an imported one for the same code.
 * In place and duration below the imported copy comes last and wins instead. The tag table spreads
 * this one, so a code added here shows there too.
 */
const patterns: Words = { ...pick(INCIDENT_PATTERN_COPY), workplace_retaliation: 'Workplace retaliation' };

/** With what only older versions stored. */
export const REPORT_WORDS = {
  pattern: patterns,
  tag: { ...patterns, ...CONTEXT_TAG_COPY },
  detail: CONTEXT_TAG_COPY,
  place: {
    workplace: 'Workplace',
    business: 'Business or store',
    restaurant: 'Restaurant or bar',
    education: 'School or college',
    healthcare: 'Clinic or hospital',
    government: 'Government building',
    residence: 'Private home',
    ...LOCATION_TYPE_COPY,
  },
  duration: { '15-30min': '15-30 minutes', '30-60min': '30-60 minutes', ...DURATION_COPY },
  accuracy: { exact: 'exact', approximate: 'approximate', estimated: 'estimated', unsure: 'not sure' },
  impact: { low: 'Low', medium: 'Moderate', high: 'High' },
  redaction: pick(REDACTION_LEVEL_COPY),
  contact: { none: 'No follow-up contact', alias: 'In-app messages' },
  channel: CHANNEL_LABELS,
  file: EVIDENCE_ITEM_COPY.types,
  pathway: {
    'save-private': 'Save privately',
    'anonymous-map': 'Map update record',
    referral: 'Get help (referral)',
    escalate: 'Escalate for action',
  },
  /** What the answers of the first step are called. */
  answer: { coreContext: 'Helpful details' },
} as const satisfies Record<string, Words>;
