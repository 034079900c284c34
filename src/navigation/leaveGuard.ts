// Finds out whether going back would lose something, and what to ask then.
import type { NavigationAction } from '@react-navigation/native';
import { LEAVE_GUARD_COPY } from '~/i18n/reportCopy';

export type UnsavedWorkState = { isRecording?: boolean; unsavedText?: string; hasUnsavedChoices?: boolean };
export type LeaveGuardCopy = { title: string; message: string; stayLabel: string; leaveLabel: string };
type Action = { type: string } | null | undefined;

export type RemoveEvent = {
  data: { action: NavigationAction };
  readonly defaultPrevented?: boolean;
  preventDefault(): void;
};
export type GuardedNavigation = {
  dispatch(action: NavigationAction): void;
  addListener(type: 'beforeRemove', listener: (event: RemoveEvent) => void): () => void;
};

/**
 * Only these action types can raise the question; a reset or a forward navigation passes without
 * one.
 */
const BACK_ACTIONS = ['GO_BACK', 'POP', 'POP_TO_TOP'];

export function hasUnsavedWork({ isRecording, unsavedText, hasUnsavedChoices }: UnsavedWorkState): boolean {
  // Text of nothing but spaces counts as empty: "  " trims to "", which is false.
  return isRecording === true || hasUnsavedChoices === true || Boolean(unsavedText?.trim());
}

export function isGuardedBackAction(action: Action): boolean {
  // A missing action becomes "", which is not in the list, so it is not guarded.
  return BACK_ACTIONS.includes(action?.type ?? '');
}

export function shouldConfirmLeave(state: UnsavedWorkState, action: Action): boolean {
  return isGuardedBackAction(action) && hasUnsavedWork(state);
}

/**
 * `isAllowed` overrides everything else, so a leave that was already agreed to is not questioned
 * again.
 */
export function shouldAskOnLeave(state: UnsavedWorkState, action: Action, isAllowed: boolean): boolean {
  return !isAllowed && shouldConfirmLeave(state, action);
}

/**
 * Recording wins over choices, and text is what remains. With nothing unsaved it still returns the
 * text copy, so check `hasUnsavedWork` first.
 */
export function leaveGuardCopy({ isRecording, hasUnsavedChoices }: UnsavedWorkState): LeaveGuardCopy {
  if (isRecording) return LEAVE_GUARD_COPY.recording;
  return hasUnsavedChoices ? LEAVE_GUARD_COPY.choices : LEAVE_GUARD_COPY.text;
}
