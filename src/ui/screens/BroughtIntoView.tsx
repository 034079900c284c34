// Around what a tap brings and what the person has to mend, such as the answer to a form: the page scrolls just as far as it
// takes to see it.
import {
  type ComponentProps,
  type ComponentRef,
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useRef,
} from 'react';
import { Keyboard, ScrollView, View } from 'react-native';
import { accessibility } from '~/phone/accessibility';
import { shieldForAMoment } from '../actions/SecondTapShield';
import { spacing } from '../theme/tokens';

type Scroller = ComponentRef<typeof ScrollView>;

const ScrolledPage = createContext<RefObject<Scroller | null> | null>(null);

/** A scroll view in which things can be brought into view. */
export function ScrollPage({ children, ...rest }: Omit<ComponentProps<typeof ScrollView>, 'ref'>) {
  const scroll = useRef<Scroller>(null);
  return (
    <ScrollView ref={scroll} {...rest}>
      <ScrolledPage value={scroll}>{children}</ScrolledPage>
    </ScrollView>
  );
}

/** Of what appears at the same time the first is shown: that is where the person goes on. */
const TOGETHER_MS = 150;
let lastShownAt = Number.NEGATIVE_INFINITY;

type BroughtIntoViewProps = {
  /** Said by screen readers, unless what appears says so itself. */
  says?: string;
  /** For what stands there already: it is shown whenever this number changes, such as how often the person asked for it. */
  asked?: number;
  children: ReactNode;
};

export function BroughtIntoView({ says, asked, children }: BroughtIntoViewProps) {
  const scroll = use(ScrolledPage);
  const part = useRef<ComponentRef<typeof View>>(null);
  /** For which asking it was shown; nothing can be measured before it has its place. */
  const shown = useRef<number>(null);
  useEffect(() => {
    if (shown.current !== null) show();
  });

  function show() {
    const wanted = asked ?? 1;
    if (shown.current === wanted) return;
    shown.current = wanted;
    if (says) accessibility.announce(says);
    // Nobody is led away from what they are writing, for example by a photo that took long to save.
    if (asked !== undefined && Keyboard.isVisible()) return;
    const window = scroll?.current;
    part.current?.measureInWindow((_x, top, _width, height) =>
      window?.getNativeScrollRef()?.measureInWindow((_left, windowTop, _across, windowHeight) => {
        const above = top - spacing.md - windowTop;
        const below = top + height + spacing.md - (windowTop + windowHeight);
        // What is higher than the screen starts at its top. What lay above comes down to where no notice covers it.
        const fromTop = Math.max(0, Math.min(windowHeight / 3, windowHeight - height - 2 * spacing.md));
        const distance = above < 0 ? above - fromTop : Math.min(below, above);
        if ((above >= 0 && below <= 0) || Date.now() - lastShownAt < TOGETHER_MS) return;
        lastShownAt = Date.now();
        window.getInnerViewRef()?.measureInWindow((_contentX, contentTop) => {
          shieldForAMoment();
          window.scrollTo({ y: Math.max(0, windowTop - contentTop + distance) });
        });
      }),
    );
  }
  return (
    <View
      ref={part}
      collapsable={false}
      onLayout={() => {
        shown.current ??= asked ?? 0;
        show();
      }}
    >
      {children}
    </View>
  );
}
