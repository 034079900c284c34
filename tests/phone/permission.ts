import type { Permission } from '../../src/phone/contracts';
import { onReset } from './controls';

const UNDETERMINED: Permission = { granted: false, canAskAgain: true, status: 'undetermined' };
const GRANTED: Permission = { granted: true, canAskAgain: true, status: 'granted' };
const DENIED: Permission = { granted: false, canAskAgain: true, status: 'denied' };

/** A permission nobody was asked for yet; when asked, the person allows it unless the test says otherwise. */
export function pretendPermission() {
  let current = UNDETERMINED;
  let answer = GRANTED;
  onReset(() => {
    current = UNDETERMINED;
    answer = GRANTED;
  });
  return {
    read: () => current,
    request() {
      if (!current.granted && current.canAskAgain) current = answer;
      return current;
    },
    /** Was allowed earlier. */
    allow() {
      current = GRANTED;
    },
    /** Was refused earlier; `forGood`: Android shows no prompt any more. */
    refuse({ forGood = false } = {}) {
      current = { ...DENIED, canAskAgain: !forGood };
    },
    /** The person will refuse the next prompt. */
    refuseWhenAsked({ forGood = false } = {}) {
      answer = { ...DENIED, canAskAgain: !forGood };
    },
  };
}
