// The address of somebody who waits for a link by mail, so that nobody has to type it again. It is kept in memory only: what a
// screen is opened with would be stored.
import { registerAppResetHandler } from '~/core/appReset';
import { registerQuickExitClearer } from '~/core/quickExitClearers';

let address = '';
let isLinkUsed = false;

/** A link was mailed there, or may be next. */
export function noteMailedAddress(typed: string): void {
  address = typed;
  isLinkUsed = false;
}

export const mailedAddress = (): string => address;

export function noteUsedLink(): void {
  isLinkUsed = true;
}

/** Empty for whoever only looks whether somebody has an account here: it takes a link from the mail. */
export const addressToSignIn = (): string => (isLinkUsed ? address : '');

export const forgetMailedAddress = (): void => noteMailedAddress('');

registerAppResetHandler(forgetMailedAddress);
registerQuickExitClearer(forgetMailedAddress);
