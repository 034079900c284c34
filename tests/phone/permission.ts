import type { Permission } from '~/phone/contracts';
import { pretended } from './pretended';

const UNDETERMINED: Permission = { granted: false, canAskAgain: true, status: 'undetermined' };
const GRANTED: Permission = { granted: true, canAskAgain: true, status: 'granted' };
const refused = (forGood: boolean): Permission => ({ granted: false, canAskAgain: !forGood, status: 'denied' });

/** A permission nobody was asked for yet; when asked, the person allows it unless the test says otherwise. */
export function pretendPermission(name: string) {
  const state = pretended(`permission.${name}`, () => ({ current: UNDETERMINED, answer: GRANTED }));
  return {
    read: () => state.current,
    request() {
      if (!state.current.granted && state.current.canAskAgain) state.current = state.answer;
      return state.current;
    },
    /** Was allowed earlier. */
    allow() {
      state.current = GRANTED;
    },
    /** Was refused earlier; `forGood`: Android shows no prompt any more. */
    refuse({ forGood = false } = {}) {
      state.current = refused(forGood);
    },
    /** The person will refuse the next prompt. */
    refuseWhenAsked({ forGood = false } = {}) {
      state.answer = refused(forGood);
    },
  };
}
