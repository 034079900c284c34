// Signing in, signing out and starting without an account are a person's own acts. Their answers may come late and in any
// order: whoever acted last decides who is in.
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';

export type OwnAct = { isOvertaken(): boolean };

let latest = 0;

/** Overtakes all acts that began before. */
export function beginOwnAct(): OwnAct {
  latest += 1;
  return sinceLastOwnAct();
}

/** For a request that changes the account of whoever is in, such as a new password: it overtakes nothing itself. */
export function sinceLastOwnAct(): OwnAct {
  const mine = latest;
  return { isOvertaken: () => mine !== latest };
}

export function refuseOvertaken(act: OwnAct): void {
  if (act.isOvertaken()) throw new Error(AUTH_ERROR_COPY.overtaken);
}
