// Around what appears by itself, such as the answer to a form: the screen scrolls just as far as it takes to see it.
import { type ComponentRef, createContext, type ReactNode, type RefObject, use, useRef } from 'react';
import { type ScrollView, View } from 'react-native';
import { shieldForAMoment } from '../actions/SecondTapShield';
import { spacing } from '../theme/tokens';

type Scroller = ComponentRef<typeof ScrollView>;

/** The screen's own scroll view. */
export const ScreenScroll = createContext<RefObject<Scroller | null> | null>(null);

export function BroughtIntoView({ children }: { children: ReactNode }) {
  const scroll = use(ScreenScroll);
  const part = useRef<ComponentRef<typeof View>>(null);
  const wasShown = useRef(false);

  function show() {
    if (wasShown.current) return;
    wasShown.current = true;
    const window = scroll?.current;
    part.current?.measureInWindow((_x, top, _width, height) =>
      window?.getNativeScrollRef()?.measureInWindow((_left, windowTop, _across, windowHeight) => {
        const hidden = top + height + spacing.md - (windowTop + windowHeight);
        // What is higher than the screen starts at its top.
        const distance = Math.min(hidden, top - spacing.md - windowTop);
        if (distance <= 0) return;
        window.getInnerViewRef()?.measureInWindow((_contentX, contentTop) => {
          shieldForAMoment();
          window.scrollTo({ y: windowTop - contentTop + distance });
        });
      }),
    );
  }
  return (
    <View ref={part} collapsable={false} onLayout={show}>
      {children}
    </View>
  );
}
