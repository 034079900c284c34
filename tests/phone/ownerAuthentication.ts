import type { OwnerAuthentication } from '../../src/phone/contracts';
import { onReset, operation } from './controls';

let enrolled = true;
let owner = true;
onReset(() => {
  enrolled = true;
  owner = true;
});

export const ownerAuthentication: OwnerAuthentication = {
  isEnrolled: () => operation('ownerAuthentication.isEnrolled', [], () => enrolled),
  authenticate: (prompt, cancel) =>
    operation('ownerAuthentication.authenticate', [prompt, cancel], () => enrolled && owner),
};

export const pretendOwnerAuthentication = {
  /** A phone without screen lock. */
  withoutLock() {
    enrolled = false;
  },
  /** Somebody else holds the phone, or the owner cancels. */
  refuse() {
    owner = false;
  },
};
