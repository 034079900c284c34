import { useEffect, useEffectEvent, useRef } from 'react';
import { isInTheOpen } from '~/features/drafts/files/capturedFiles';
import { recorder } from '~/features/drafts/files/recorder';
import { type GuardedNavigation, isGuardedBackAction, type RemoveEvent } from '~/navigation/leaveGuard';
import { wantsToLeave } from '~/navigation/wantsToLeave';

export type EvidenceLeaveState = {
  isRecording: boolean;
  /** The question is open. */
  confirming: boolean;
  /** The person chose to leave. */
  leaveApproved: boolean;
};

export function decideEvidenceLeave(
  { isRecording, confirming, leaveApproved }: EvidenceLeaveState,
  action: { type: string },
): 'allow' | 'confirm' | 'swallow' {
  if (!isRecording || leaveApproved) return 'allow';
  // Going back can also replace this screen with the previous step.
  if (!isGuardedBackAction(action) && action.type !== 'REPLACE') return 'allow';
  return confirming ? 'swallow' : 'confirm';
}

/** Asks before going back ends a recording, and deletes the recording only if the person says so. */
export function useRecordingLeaveGuard(navigation: GuardedNavigation): void {
  const leave = useRef({ confirming: false, leaveApproved: false });

  const onRemove = useEffectEvent(async (event: RemoveEvent) => {
    const recording = recorder.current(isInTheOpen);
    const isRecording = recording !== null;
    const decision = decideEvidenceLeave({ isRecording, ...leave.current }, event.data.action);
    if (decision === 'allow') return;
    event.preventDefault();
    if (decision === 'swallow') return;

    leave.current.confirming = true;
    if (await wantsToLeave({ isRecording })) {
      if (recording) void recorder.discard(recording);
      leave.current.leaveApproved = true;
      // A new action, because a repeated one would skip all listeners, including the one that finds the previous step.
      const { type, payload, source, target } = event.data.action;
      navigation.dispatch({ type, payload, source, target });
    }
    leave.current.confirming = false;
  });

  useEffect(() => navigation.addListener('beforeRemove', (event) => void onRemove(event)), [navigation]);
}
