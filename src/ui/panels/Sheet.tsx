// A panel that rises from the bottom and can be dragged between its positions, or away.
import { type ReactNode, useEffect, useState } from 'react';
import { Animated, type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { appearance } from '~/phone/appearance';
import { Touchable } from '../actions/Touchable';
import { useDrag } from '../actions/useDrag';
import { useReducedMotion } from '../hooks/useReducedMotion';
import { ScrollPage } from '../screens/BroughtIntoView';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, layout, radii, spacing, touchTargets, typography } from '../theme/tokens';
import { ModalLayer } from './ModalLayer';
import { createOpenContext, type OpenStateProps, OpenStateProvider, useOpenState } from './openState';
import { settle, snapOffsets } from './sheetSnap';

/**
 * Shares one open state between a trigger and a sliding panel. The trigger sets it, and the
 * content mounts the panel only while it is open. Inside the panel, the measured content height
 * and the snap points give a sorted list of offsets, and an effect moves the panel to the chosen
 * one whenever that offset changes. A drag that ends is judged by `settle`: it either closes the
 * sheet through the open state or hands a new index up to the content, which outlives the panel.
 */
const SheetContext = createOpenContext();

export type SheetProps = OpenStateProps;

export function Sheet(props: SheetProps) {
  return <OpenStateProvider context={SheetContext} {...props} />;
}

/**
 * Goes through the shared `setOpen`, so `onOpenChange` hears of this tap as well as of every
 * closing.
 */
export function SheetTrigger({ children }: { children?: ReactNode }) {
  const { setOpen } = useOpenState(SheetContext, 'SheetTrigger', 'Sheet');
  return <Touchable onPress={() => setOpen(true)}>{children}</Touchable>;
}

export type SheetContentProps = {
  children?: ReactNode;
  /** Buttons that stay in sight while the rest scrolls, also above the keyboard. */
  footer?: ReactNode;
  /** The sheet can be dragged only with this handle. */
  showDragIndicator?: boolean;
  /** The positions where the sheet can stop: a share of the window, or an offset in points. */
  snapPoints?: readonly number[];
  /**
   * An index into the sorted offsets, not into `snapPoints`: 0 is fully open and higher numbers
   * lie lower. It is read once, when the content first mounts.
   */
  initialSnapPoint?: number;
  style?: StyleProp<ViewStyle>;
};

/**
 * For a window of 800 points and content of 500, these give the offsets 0, 20 and 260: the share
 * 0.9 is taller than the content and falls together with fully open.
 */
const DEFAULT_SNAP_POINTS = [0.3, 0.6, 0.9];

export function SheetContent({ initialSnapPoint = 0, ...panel }: SheetContentProps) {
  const { open } = useOpenState(SheetContext, 'SheetContent', 'Sheet');
  // Kept after the panel has closed, so that the sheet opens where it was left.
  const [snapIndex, setSnapIndex] = useState(initialSnapPoint);
  // Closing unmounts the panel, so each opening begins with new animated values and an unmeasured
  // content.
  return open && <SheetPanel {...panel} snapIndex={snapIndex} onSnap={setSnapIndex} />;
}

type SheetPanelProps = Omit<SheetContentProps, 'initialSnapPoint'> & {
  /**
   * May lie beyond the last offset; the panel limits it when reading and leaves the kept number as
   * it is.
   */
  snapIndex: number;
  onSnap: (index: number) => void;
};

function SheetPanel({
  children,
  footer,
  showDragIndicator = true,
  snapPoints = DEFAULT_SNAP_POINTS,
  snapIndex,
  onSnap,
  style,
}: SheetPanelProps) {
  const { setOpen, titleId } = useOpenState(SheetContext, 'SheetContent', 'Sheet');
  const { colors } = useTheme();
  const { height: windowHeight } = appearance.useWindow();
  const insets = useInsets();
  const reducedMotion = useReducedMotion();
  // Stays 0 until the first layout. Until then `snapOffsets` measures from the window's height,
  // and the panel is sent to its proper place once the real height is known.
  const [contentHeight, setContentHeight] = useState(0);
  // Free below the content. It scrolls along, or a long text would be cut above it.
  const below = spacing.xl + insets.bottom;
  // Given to whatever comes last, the footer or else the scrolled content, so that the space is
  // added once.
  const last = { paddingBottom: spacing.md + below };
  // Starts a whole window further down, out of sight, so that the first run of the effect slides
  // the panel in.
  const [offset] = useState(() => new Animated.Value(windowHeight));
  const [scrimOpacity] = useState(() => new Animated.Value(0));

  const offsets = snapOffsets(snapPoints, windowHeight, contentHeight);
  // Measuring can merge positions: the default points give four offsets before it and perhaps
  // three after, so a kept index of 3 must fall back to 2.
  const index = Math.min(snapIndex, offsets.length - 1);
  const rest = offsets[index] ?? 0;

  // Needed beside the effect below, which runs only when `rest` changes: a sheet let go near its
  // old position keeps the same `rest` and would otherwise hang where the finger left it.
  const moveTo = (position: number) => {
    if (reducedMotion) offset.setValue(position);
    else Animated.spring(offset, { toValue: position, ...SPRING }).start();
  };

  // Runs on opening and again when a new snap index, content height or window height changes
  // `rest`. On later runs the scrim is already at 1 or on its way there.
  useEffect(() => {
    if (reducedMotion) {
      scrimOpacity.setValue(1);
      offset.setValue(rest);
      return;
    }
    // The native driver can run both animations, because they touch nothing but opacity and a
    // transform.
    Animated.timing(scrimOpacity, { toValue: 1, duration: 300, useNativeDriver: true }).start();
    Animated.spring(offset, { toValue: rest, ...SPRING }).start();
  }, [reducedMotion, rest, offset, scrimOpacity]);

  // With offsets 0, 20 and 260 and the sheet at index 2, a release at distance -10 and speed -0.6
  // aims at 250. The nearest is index 2, the upward flick makes it 1, and the sheet moves to 20.
  const release = (distance: number, speed: number) => {
    const next = settle(offsets, index, { distance, speed });
    if (next === 'close') return setOpen(false);
    onSnap(next);
    moveTo(offsets[next] ?? 0);
  };
  const drag = useDrag({
    // Takes the touch after more than 10 points of mainly vertical movement, so a tap or a
    // sideways swipe on the handle moves nothing.
    onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dy) > 10 && Math.abs(dy) > Math.abs(dx),
    // Counted from the resting position, as `dy` is the whole distance since the touch began. A
    // result below 0 lifts the sheet above fully open, where the skirt fills the gap under it.
    onPanResponderMove: (_, { dy }) => offset.setValue(rest + dy),
    onPanResponderRelease: (_, { dy, vy }) => release(dy, vy),
    // Something else took the touch over, so there is no release to judge and the sheet returns to
    // where it was.
    onPanResponderTerminate: () => moveTo(rest),
  });

  return (
    <ModalLayer
      onClose={() => setOpen(false)}
      labelledBy={titleId}
      closeLabel={KIT_COPY.closeSheet}
      scrimOpacity={scrimOpacity}
    >
      <View style={[styles.room, { paddingTop: insets.top + spacing.xs }]}>
        <Animated.View
          accessibilityViewIsModal
          style={[
            styles.panel,
            shadow('sheet'),
            { backgroundColor: colors.surface, minHeight: windowHeight * 0.3, transform: [{ translateY: offset }] },
            style,
          ]}
        >
          <View style={styles.content} onLayout={(event) => setContentHeight(event.nativeEvent.layout.height - below)}>
            {showDragIndicator && (
              <View style={styles.handleArea} {...drag}>
                <View style={[styles.handle, { backgroundColor: colors.input }]} />
              </View>
            )}
            <ScrollPage
              keyboardShouldPersistTaps="handled"
              style={styles.scroll}
              contentContainerStyle={[styles.scrolled, !footer && last]}
            >
              {children}
            </ScrollPage>
            {footer && <View style={[styles.scrolled, last]}>{footer}</View>}
          </View>
          {/* Visible when the sheet is pulled above its highest position. */}
          <View style={[styles.skirt, { height: windowHeight, backgroundColor: colors.surface }]} />
        </Animated.View>
      </View>
    </ModalLayer>
  );
}

type SheetPartProps = { children?: ReactNode; style?: StyleProp<ViewStyle> };

export function SheetHeader({ children, style }: SheetPartProps) {
  const { colors } = useTheme();
  return <View style={[styles.header, { borderBottomColor: colors.divider }, style]}>{children}</View>;
}

type SheetTextProps = { children?: ReactNode; style?: StyleProp<TextStyle> };

/**
 * Carries the id that the layer uses as its `labelledBy`, so a sheet should hold one title;
 * without it that id points to no element.
 */
export function SheetTitle({ children, style }: SheetTextProps) {
  const { titleId } = useOpenState(SheetContext, 'SheetTitle', 'Sheet');
  return (
    <AppText nativeID={titleId} accessibilityRole="header" tone="foreground" style={[styles.title, style]}>
      {children}
    </AppText>
  );
}

export function SheetDescription({ children, style }: SheetTextProps) {
  return (
    <AppText type="bodyS" tone="textSecondary" style={style}>
      {children}
    </AppText>
  );
}

/**
 * Only draws the row and its line. To stay in sight it has to be passed as the content's `footer`;
 * among the children it scrolls with them.
 */
export function SheetFooter({ children, style }: SheetPartProps) {
  const { colors } = useTheme();
  return <View style={[styles.footer, { borderTopColor: colors.divider }, style]}>{children}</View>;
}

/**
 * The same components under second names: they share one context, so both sets can be mixed, and
 * their errors speak of `Sheet`.
 */
export {
  Sheet as BottomSheet,
  SheetContent as BottomSheetContent,
  SheetDescription as BottomSheetDescription,
  SheetFooter as BottomSheetFooter,
  SheetHeader as BottomSheetHeader,
  SheetTitle as BottomSheetTitle,
  SheetTrigger as BottomSheetTrigger,
};

// Stops without swinging past the end.
const SPRING = { tension: 100, friction: 8, overshootClamping: true, useNativeDriver: true };

/**
 * `panel`, `content` and `scroll` must all be able to shrink, or long content would push the panel
 * past the window instead of scrolling. `box-none` on `room` lets taps beside the panel through to
 * the scrim, and the skirt overlaps the panel by one point to leave no seam.
 */
const styles = StyleSheet.create({
  room: { flex: 1, justifyContent: 'flex-end', pointerEvents: 'box-none' },
  panel: { flexShrink: 1, borderTopLeftRadius: radii.sheet, borderTopRightRadius: radii.sheet },
  content: { flexShrink: 1 },
  handleArea: {
    minHeight: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    userSelect: 'none',
  },
  handle: { width: layout.sheetHandleWidth, height: layout.sheetHandleHeight, borderRadius: 8 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  scrolled: { paddingHorizontal: spacing.md },
  skirt: { position: 'absolute', top: '100%', left: 0, right: 0, marginTop: -1 },
  // The line reaches both edges, while the texts are aligned with the content.
  header: {
    marginHorizontal: -spacing.md,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    marginBottom: spacing.sm,
    borderBottomWidth: borders.hairline,
  },
  title: { ...typography.titleLarge, marginBottom: spacing.xxs },
  footer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: spacing.sm,
    marginTop: spacing.md,
    paddingTop: spacing.md,
    borderTopWidth: borders.hairline,
  },
});
