import type { NavigationAction } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef } from 'react';
import { confirmCenter } from '../../core/dialogs/confirmCenter';
import { recorder } from '../drafts/recorder';
import { isInTheOpen } from '../drafts/recordingFiles';
import { isGuardedBackAction, leaveGuardCopy } from './leaveGuard';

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
  // A step back may come as a replacement by the step before.
  if (!isGuardedBackAction(action) && action.type !== 'REPLACE') return 'allow';
  return confirming ? 'swallow' : 'confirm';
}

type RemoveEvent = { data: { action: NavigationAction }; preventDefault(): void };
type GuardedNavigation = {
  dispatch(action: NavigationAction): void;
  addListener(type: 'beforeRemove', listener: (event: RemoveEvent) => void): () => void;
};

/** Asks before going back ends a recording, and throws it away only for someone who says so. */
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
    const { title, message, stayLabel, leaveLabel } = leaveGuardCopy({ isRecording });
    const answer = await confirmCenter.request({
      title,
      message,
      actions: [
        { id: 'stay', label: stayLabel, role: 'cancel' },
        { id: 'leave', label: leaveLabel, role: 'destructive' },
      ],
    });
    if (answer === 'leave') {
      if (recording) void recorder.discard(recording);
      leave.current.leaveApproved = true;
      // As a new action: a repeated one would pass by every listener, also by the one that finds the step before.
      const { type, payload, source, target } = event.data.action;
      navigation.dispatch({ type, payload, source, target });
    }
    leave.current.confirming = false;
  });

  useEffect(() => navigation.addListener('beforeRemove', (event) => void onRemove(event)), [navigation]);
}
