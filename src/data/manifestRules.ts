// What the checks of manifests and controls have in common.

export type Rule = readonly [broken: boolean, problem: string];

export function problemsOf(rules: readonly Rule[]): string[] {
  return rules.filter(([broken]) => broken).map(([, problem]) => problem);
}

export function hasText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

export function isSha256(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-fA-F]{64}$/.test(value);
}

export function isPositiveByteSize(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) > 0;
}

/**
 * Names the first section that a document lacks, so that the rules after it can read all of them. "a.b" lies inside
 * "a"; "a[]" is a list of records, "a{}" a record of records, and "a[text]" a list of texts.
 */
export function missingSection(document: unknown, sections: readonly string[]): string[] {
  for (const section of sections) {
    const [, path = '', form = ''] = /^([\w.]+)(.*)$/.exec(section) ?? [];
    const value = path.split('.').reduce<unknown>((part, key) => (isRecord(part) ? part[key] : undefined), document);
    if (!hasForm(value, form)) return [`${path} is missing`];
  }
  return [];
}

function hasForm(value: unknown, form: string): boolean {
  if (form === '[]') return Array.isArray(value) && value.every(isRecord);
  if (form === '[text]') return Array.isArray(value) && value.every((item) => typeof item === 'string');
  return isRecord(value) && (form !== '{}' || Object.values(value).every(isRecord));
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
