/*
 * Puts the question that `leaveGuardCopy` words for this work and turns the answer into a boolean.
 * Only the id 'leave' gives true, so every other answer means staying.
 */
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { leaveGuardCopy, type UnsavedWorkState } from './leaveGuard';

export async function wantsToLeave(work: UnsavedWorkState): Promise<boolean> {
  const { title, message, stayLabel, leaveLabel } = leaveGuardCopy(work);
  const answer = await confirmCenter.request({
    title,
    message,
    actions: [
      { id: 'stay', label: stayLabel, role: 'cancel' },
      { id: 'leave', label: leaveLabel, role: 'destructive' },
    ],
  });
  return answer === 'leave';
}
