// The page that is printed as a statement's PDF.
import { STATEMENT_EXPORT_COPY } from '~/i18n/statementCopy';
import { formatSize } from './statementLabels';
import type { StatementExportPayload } from './statementPayload';

const COPY = STATEMENT_EXPORT_COPY.page;

/**
 * A4 with a wide margin for hole punching. The text keeps its line breaks, and table rows are not split between pages.
 */
const STYLES = `
@page { size: A4; margin: 18mm 16mm; }
body { margin: 0; color: #1b1b1f; font: 11pt/1.5 sans-serif; overflow-wrap: break-word; }
h1 { margin: 0 0 4pt; font-size: 18pt; line-height: 1.25; }
h2 { margin: 16pt 0 6pt; font-size: 13pt; break-after: avoid; }
p { margin: 0 0 4pt; }
.small { color: #55555e; font-size: 9pt; }
.notice { margin: 10pt 0; padding: 8pt 10pt 4pt; border-radius: 4pt; background: #f0eef5; font-size: 9.5pt;
  print-color-adjust: exact; -webkit-print-color-adjust: exact; }
.statement { padding: 10pt; border: 1px solid #8a8a94; border-radius: 4pt; white-space: pre-wrap;
  box-decoration-break: clone; -webkit-box-decoration-break: clone; }
.tag { display: inline-block; margin: 0 4pt 4pt 0; padding: 1pt 8pt; border: 1px solid #8a8a94; border-radius: 10pt; }
.muted { color: #55555e; }
table { width: 100%; border-collapse: collapse; font-size: 9pt; }
th, td { padding: 4pt 5pt; border: 1px solid #8a8a94; text-align: left; vertical-align: top; }
td:nth-child(2), td:nth-child(4) { overflow-wrap: anywhere; }
tr { break-inside: avoid; }`;

const ESCAPES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
/**
 * The five signs are replaced in a single pass, so the ampersand of a new entity is not met again:
 * "<b>" becomes "&lt;b&gt;" and not "&amp;lt;b&amp;gt;".
 */
const escaped = (value: unknown) => String(value).replace(/[&<>"']/g, (sign) => ESCAPES[sign] ?? sign);

/**
 * Inserts the content as it is, which is what lets elements be nested. Text from a draft must
 * therefore be escaped before it gets here.
 */
const element = (name: string, content: string, className?: string) =>
  `<${name}${className ? ` class="${className}"` : ''}>${content}</${name}>`;
/**
 * Escapes its text itself, so it takes plain words. Markup passed in would be printed as visible
 * signs.
 */
const paragraph = (text: string, className?: string) => element('p', escaped(text), className);
const heading = (text: string) => element('h2', escaped(text));
/**
 * An empty value is shown as not recorded, so callers can join whatever facts they have and pass
 * an empty string if there are none.
 */
const fact = (label: string, value: string) =>
  element('p', `${element('strong', escaped(label))} ${escaped(value || COPY.notRecorded)}`);

/**
 * Reads nothing but the payload, so the PDF and the data file are made from the same facts. The
 * order of the array is the order on the page.
 */
export function buildStatementExportHtml(payload: StatementExportPayload): string {
  const { exportMetadata, draft, statement } = payload;
  const body = [
    element('h1', escaped(COPY.title)),
    paragraph(COPY.draftId + draft.id, 'small'),
    paragraph(COPY.generated + exportMetadata.generatedAt, 'small'),
    paragraph(COPY.updated + (draft.updatedAt ?? COPY.unknown), 'small'),
    element('div', paragraph(exportMetadata.reviewNote) + paragraph(exportMetadata.shareBehavior), 'notice'),
    heading(COPY.statement),
    element('div', escaped(statement.text), 'statement'),
    paragraph(COPY.length(statement.wordCount, statement.readingTimeMinutes), 'small'),
    heading(COPY.tags),
    tags(statement.tags),
    heading(COPY.details),
    ...details(payload),
    heading(COPY.evidence),
    evidence(payload),
  ];
  // The styles are written into the page itself, so printing needs no second file.
  const head = `<meta charset="utf-8"><title>${escaped(COPY.title)}</title><style>${STYLES}</style>`;
  // The line breaks fall between the blocks, outside the statement box. Inside it they would show,
  // because that box keeps white space.
  return `<!DOCTYPE html><html lang="en"><head>${head}</head><body>${body.join('\n')}</body></html>`;
}

function tags(ids: readonly string[]): string {
  if (ids.length === 0) return paragraph(COPY.noTags, 'muted');
  // "verbal_threat" becomes "Verbal Threat". Escaping has to come after this step, or the letters
  // of an entity would be capitalized too and "&amp;" would turn into "&Amp;".
  const label = (id: string) => id.replace(/_/g, ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
  return element('p', ids.map((id) => element('span', escaped(label(id)), 'tag')).join(''));
}

/**
 * Missing parts are dropped before joining, so no stray commas or spaces remain. If every part of
 * a fact is missing, the join gives an empty string and `fact` prints that nothing was recorded.
 */
function details({ incident }: StatementExportPayload): string[] {
  const { location, witnesses, witnessDetails } = incident;
  const accuracy = incident.timeAccuracy && `(${incident.timeAccuracy})`;
  // Tests the object and not the numbers, so a position at latitude 0 and longitude 0 is still
  // printed as "0, 0".
  const position = location.coordinates && `${location.coordinates.latitude}, ${location.coordinates.longitude}`;
  // Keeps four cases apart: witnesses with details, witnesses without them, no witnesses, and a
  // question not answered. The last is null, which would read as "no" here, so it is caught again
  // where the fact is written.
  const seen = witnesses ? (witnessDetails ?? COPY.witnessesWithoutDetails) : COPY.noWitnesses;
  return [
    fact(COPY.dateTime, [incident.date, incident.time, accuracy].filter(Boolean).join(' ')),
    fact(COPY.location, [location.description, location.address, location.type, position].filter(Boolean).join(', ')),
    fact(COPY.impact, incident.impactSummary ?? incident.impactLevel ?? ''),
    fact(COPY.witnesses, witnesses === null ? '' : seen),
  ];
}

function evidence({ evidenceManifest }: StatementExportPayload): string {
  // Cells escape their values, while `row` takes finished cells. A plain value given straight to
  // `row` would skip the escaping.
  const cells = (name: string, values: readonly string[]) => values.map((value) => element(name, escaped(value)));
  const row = (content: readonly string[]) => element('tr', content.join(''));
  // A negative, missing or non-finite size is shown as unknown, while 0 is a real size and gives
  // "0 B". The order of the cells must match `COPY.columns` and the styles, which let long words
  // in the second and fourth column break anywhere.
  const rows = evidenceManifest.map((item) =>
    row(
      cells('td', [
        item.type,
        item.fileName,
        Number.isFinite(item.size) && item.size >= 0 ? formatSize(item.size) : COPY.unknown,
        item.checksum ?? COPY.notRecorded,
        item.hasTranscript ? COPY.transcriptWords(item.transcriptWordCount) : COPY.noTranscript,
      ]),
    ),
  );
  // Written by hand because `element` can set no attribute except a class. The span follows the
  // number of headings, so a new column needs no change here.
  const empty = row([`<td colspan="${COPY.columns.length}">${escaped(COPY.noEvidence)}</td>`]);
  // With no evidence the joined rows are an empty string, and the single row saying so takes their
  // place.
  return element('table', element('thead', row(cells('th', COPY.columns))) + element('tbody', rows.join('') || empty));
}
