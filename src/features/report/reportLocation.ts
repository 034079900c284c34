// Gets the phone's position once, and only if the person asked for it. If the person has gone on meanwhile, there is no
// answer and no further prompt.
import { WHERE_WHEN_COPY } from '~/i18n/reportCopy';
import type { Coordinates } from '~/phone/contracts';
import { location } from '~/phone/location';

export const REPORT_LOCATION_TIMEOUT_MS = 15_000;
export const REPORT_ADDRESS_LOOKUP_TIMEOUT_MS = 5_000;

export type CurrentReportLocationResult =
  { status: 'denied' } | { status: 'timeout' } | { status: 'granted'; address: string; coordinates: Coordinates };

const TIMED_OUT = Symbol('timed out');

export const isLocationTimeout = (value: unknown): value is typeof TIMED_OUT => value === TIMED_OUT;

/** The operation itself goes on; what it gives later is ignored. */
export async function withLocationTimeout<T>(
  operation: Promise<T>,
  limitMs = REPORT_LOCATION_TIMEOUT_MS,
): Promise<T | typeof TIMED_OUT> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<typeof TIMED_OUT>((resolve) => {
    timer = setTimeout(() => resolve(TIMED_OUT), limitMs);
  });
  try {
    return await Promise.race([operation, timeout]);
  } finally {
    clearTimeout(timer);
  }
}

export async function readCurrentReportLocation(
  isWanted: () => boolean,
  limitMs = REPORT_LOCATION_TIMEOUT_MS,
): Promise<CurrentReportLocationResult | undefined> {
  if (!isWanted()) return;
  const { granted } = await location.requestPermission();
  if (!isWanted()) return;
  if (!granted) return { status: 'denied' };

  const coordinates = await withLocationTimeout(location.position('balanced'), limitMs);
  if (!isWanted()) return;
  if (isLocationTimeout(coordinates)) return { status: 'timeout' };

  const address = await findAddress(coordinates, Math.min(limitMs, REPORT_ADDRESS_LOOKUP_TIMEOUT_MS));
  if (!isWanted()) return;
  return { status: 'granted', address: address || WHERE_WHEN_COPY.currentLocation, coordinates };
}

/** Empty if the phone finds no address in time: the position alone is useful too. */
async function findAddress(at: Coordinates, limitMs: number): Promise<string> {
  try {
    const found = await withLocationTimeout(location.addresses(at), limitMs);
    const first = isLocationTimeout(found) ? undefined : found[0];
    return [first?.name, first?.street, first?.city, first?.region, first?.postalCode].filter(Boolean).join(', ');
  } catch {
    return '';
  }
}
