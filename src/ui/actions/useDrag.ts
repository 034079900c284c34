// A PanResponder that is created once and always calls the latest handlers.
import { useLayoutEffect, useRef, useState } from 'react';
import { type GestureResponderHandlers, PanResponder, type PanResponderCallbacks } from 'react-native';

type DragHandlers = Pick<
  PanResponderCallbacks,
  | 'onStartShouldSetPanResponder'
  | 'onMoveShouldSetPanResponder'
  | 'onPanResponderGrant'
  | 'onPanResponderMove'
  | 'onPanResponderRelease'
  | 'onPanResponderTerminate'
>;

type Options = {
  /** A list around it must not take over a drag that has begun, unless it is only waiting for a tap. */
  isYielding?: boolean;
};

export function useDrag(handlers: DragHandlers, { isYielding = false }: Options = {}): GestureResponderHandlers {
  'use no memo';
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  const [responder] = useState(() =>
    PanResponder.create({
      onStartShouldSetPanResponder: (...event) => latest.current.onStartShouldSetPanResponder?.(...event) ?? false,
      onMoveShouldSetPanResponder: (...event) => latest.current.onMoveShouldSetPanResponder?.(...event) ?? false,
      onPanResponderGrant: (...event) => latest.current.onPanResponderGrant?.(...event),
      onPanResponderMove: (...event) => latest.current.onPanResponderMove?.(...event),
      onPanResponderRelease: (...event) => latest.current.onPanResponderRelease?.(...event),
      onPanResponderTerminate: (...event) => latest.current.onPanResponderTerminate?.(...event),
      onPanResponderTerminationRequest: () => isYielding,
      onShouldBlockNativeResponder: () => !isYielding,
    }),
  );
  return responder.panHandlers;
}
