import type { Cookies } from '~/phone/contracts';
import { operationNow } from './controls';
import { pretended } from './pretended';

const jar = pretended('cookies', () => ({ kept: [] as string[] }));

export const cookies: Cookies = {
  clear: () =>
    operationNow('cookies.clear', [], () => {
      jar.kept.length = 0;
    }),
};

/** What an older version of the app let servers leave on the phone. */
export const keptCookies = (): string[] => jar.kept;
