/** A day, perhaps with a time, its fraction and a zone: "2026-12-23 18:00:00.123456+00". */
const WRITTEN = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d)(?::(\d\d)(?:[.,](\d+))?)?)?\s*(?:Z|([+-]\d\d):?(\d\d)?)?$/i;

/**
 * A moment as servers, databases and stored records write it. Android's engine reads fewer forms than a browser does, so
 * the text is first brought into the one that each must read. Without a zone it is UTC.
 */
export function readTime(value: unknown): Date | undefined {
  if (typeof value === 'string') return valid(new Date(toStandardForm(value.trim())));
  return typeof value === 'number' || value instanceof Date ? valid(new Date(value)) : undefined;
}

function toStandardForm(text: string): string {
  const [found, day, minutes = '00:00', seconds = '00', fraction = '', zone, zoneMinutes = '00'] =
    WRITTEN.exec(text) ?? [];
  if (!found) return text;
  return `${day}T${minutes}:${seconds}.${fraction.slice(0, 3).padEnd(3, '0')}${zone ? `${zone}:${zoneMinutes}` : 'Z'}`;
}

const valid = (time: Date) => (Number.isNaN(time.getTime()) ? undefined : time);
