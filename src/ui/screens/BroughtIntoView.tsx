// Around what a tap brings and what the person has to mend, such as the answer to a form: the page scrolls just as far as it
// takes to see it.
import {
  type ComponentProps,
  type ComponentRef,
  createContext,
  type ReactNode,
  type Ref,
  type RefObject,
  use,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react';
import { Keyboard, type LayoutChangeEvent, ScrollView, type ScrollViewProps, View } from 'react-native';
import { shieldForAMoment } from '../actions/SecondTapShield';
import { announceInFront } from '../hooks/announceInFront';
import { spacing } from '../theme/tokens';
import { focusedField } from './keyboard';

type Scroller = ComponentRef<typeof ScrollView>;

const ScrolledPage = createContext<RefObject<Scroller | null> | null>(null);

type ScrollPageProps = Omit<ComponentProps<typeof ScrollView>, 'ref'> & { ref?: Ref<Scroller> };

/** A scroll view in which things can be brought into view. What somebody writes in stays clear of the keyboard by itself. */
export function ScrollPage({ ref, children, ...rest }: ScrollPageProps) {
  const scroll = useRef<Scroller>(null);
  useImperativeHandle(ref, () => scroll.current as Scroller);
  const fieldOnTop = useFieldOnTop(scroll);
  return (
    <ScrollView
      ref={scroll}
      {...rest}
      onFocus={(event) => {
        rest.onFocus?.(event);
        fieldOnTop.raise();
      }}
      onLayout={(event) => {
        // A list shows only its first entries until it knows its height.
        rest.onLayout?.(event);
        fieldOnTop.measure(event);
      }}
    >
      <ScrolledPage value={scroll}>{children}</ScrolledPage>
    </ScrollView>
  );
}

/** For a list: `renderScrollComponent={asScrollPage}`. */
export const asScrollPage = (props: ScrollViewProps) => <ScrollPage {...props} />;

/** A keyboard takes more of a page than a strip that appears above it. */
const LEAST_TAKEN = 60;
/** For the field's label, and for a short notice. */
const LABEL_ROOM = 64;

/**
 * The phone moves a field just above the keyboard, which hides the button that it leads to, or what a search finds. So the
 * field goes to the top of what is left of the page.
 */
function useFieldOnTop(scroll: RefObject<Scroller | null>) {
  const page = useRef({ width: 0, fullHeight: 0, height: 0 });

  function raise() {
    const { height, fullHeight } = page.current;
    const scroller = scroll.current;
    const window = scroller?.getNativeScrollRef();
    const content = scroller?.getInnerViewRef();
    const field = focusedField();
    if (!scroller || !content || !field || !window?.contains(field) || fullHeight - height < LEAST_TAKEN) return;
    // Its place in the content is the same wherever the page has scrolled to by now.
    field.measureLayout(content, (_x, place, _width, fieldHeight) =>
      field.measureInWindow((_left, top) =>
        window.measureInWindow((_windowLeft, windowTop) => {
          // In a long text the phone knows better where the person writes.
          if (top - windowTop <= LABEL_ROOM || fieldHeight >= height / 2) return;
          shieldForAMoment();
          scroller.scrollTo({ y: place - LABEL_ROOM });
        }),
      ),
    );
  }
  return {
    raise,
    measure({ nativeEvent: { layout } }: LayoutChangeEvent) {
      const isTurned = layout.width !== page.current.width;
      const fullHeight = isTurned ? layout.height : Math.max(page.current.fullHeight, layout.height);
      page.current = { width: layout.width, height: layout.height, fullHeight };
      raise();
    },
  };
}

/** Of what appears at the same time the first is shown: that is where the person goes on. */
const TOGETHER_MS = 150;
let lastShownAt = Number.NEGATIVE_INFINITY;

type BroughtIntoViewProps = {
  /** Said by screen readers, unless what appears says so itself. */
  says?: string;
  /** For what stands there already: it is shown whenever this number changes, such as how often the person asked for it. */
  asked?: number;
  /** The page opens here, with some of what leads to it above. */
  isStart?: boolean;
  children?: ReactNode;
};

export function BroughtIntoView({ says, asked, isStart = false, children }: BroughtIntoViewProps) {
  const scroll = use(ScrolledPage);
  const part = useRef<ComponentRef<typeof View>>(null);
  /** For which asking it was shown; nothing can be measured before it has its place. */
  const shown = useRef<number>(null);
  const stopWaitingToSay = useRef(() => {});
  useEffect(() => () => stopWaitingToSay.current(), []);
  useEffect(() => {
    if (shown.current !== null) show();
  });

  function show() {
    const wanted = asked ?? 1;
    if (shown.current === wanted) return;
    shown.current = wanted;
    if (says) stopWaitingToSay.current = announceInFront(says);
    // Nobody is led away from what they are writing, for example by a photo that took long to save.
    if (asked !== undefined && Keyboard.isVisible()) return;
    const window = scroll?.current;
    part.current?.measureInWindow((_x, top, _width, height) =>
      window?.getNativeScrollRef()?.measureInWindow((_left, windowTop, _across, windowHeight) => {
        const above = top - spacing.md - windowTop;
        const below = top + height + spacing.md - (windowTop + windowHeight);
        // What is higher than the screen starts at its top. What lay above comes down to where no notice covers it.
        const fromTop = Math.max(0, Math.min(windowHeight / 3, windowHeight - height - 2 * spacing.md));
        const distance = above < 0 || isStart ? above - fromTop : Math.min(below, above);
        if ((above >= 0 && below <= 0) || Date.now() - lastShownAt < TOGETHER_MS) return;
        lastShownAt = Date.now();
        window.getInnerViewRef()?.measureInWindow((_contentX, contentTop) => {
          shieldForAMoment();
          window.scrollTo({ y: Math.max(0, windowTop - contentTop + distance), animated: !isStart });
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
