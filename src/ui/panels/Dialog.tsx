// A card in the middle of the screen that waits for an answer. Questions to the person go through the
// confirm queue; this is for panels with a content of their own.
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { ScrollPage } from '../screens/BroughtIntoView';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { useTheme } from '../theme/ThemeProvider';
import { radii, spacing, touchTargets } from '../theme/tokens';
import { ModalLayer } from './ModalLayer';
import { createOpenContext, type OpenStateProps, OpenStateProvider, useOpenState } from './openState';

/**
 * Shared by all parts below, which is how a trigger, the content and a title work together without
 * passing props to each other.
 */
const DialogContext = createOpenContext();

export type DialogProps = OpenStateProps;

/**
 * Draws no card itself. It provides the open state to its children, and `DialogContent` among them
 * shows the card while that state is open.
 */
export function Dialog(props: DialogProps) {
  return <OpenStateProvider context={DialogContext} {...props} />;
}

/**
 * Only ever opens. Closing is up to the content's close button, its layer, or whoever controls the
 * state.
 */
export function DialogTrigger({ children }: { children?: ReactNode }) {
  const { setOpen } = useOpenState(DialogContext, 'DialogTrigger', 'Dialog');
  return <Touchable onPress={() => setOpen(true)}>{children}</Touchable>;
}

export type DialogContentProps = {
  children?: ReactNode;
  /**
   * On unless switched off. Without the button the layer receives `closeLabel` instead, so the
   * text is used in one place or the other, never in both.
   */
  showCloseButton?: boolean;
  /** What the close button does, where that isn't plain. */
  closeLabel?: string;
  /**
   * Applied last to the card, so it can override the card's own width, height and background.
   */
  style?: StyleProp<ViewStyle>;
};

/**
 * The card and the layer behind it. Both the close button and the layer's `onClose` end in
 * `setOpen(false)`. The button lies outside the scrolling part, so it stays in its corner while
 * long content moves.
 */
export function DialogContent({
  children,
  showCloseButton = true,
  closeLabel = KIT_COPY.closeDialog,
  style,
}: DialogContentProps) {
  // `titleId` ties the layer to its heading: it is passed on as `labelledBy`, and `DialogTitle`
  // puts the same id on its text. Content without a `DialogTitle` leaves the layer pointing at an
  // id that no text carries.
  const { open, setOpen, titleId } = useOpenState(DialogContext, 'DialogContent', 'Dialog');
  const { colors } = useTheme();
  const insets = useInsets();
  const close = () => setOpen(false);
  // Has to stay below the hooks, since React needs the same hooks in every drawing, open or
  // closed. The children are unmounted while closed, so state kept inside them starts anew with
  // the next opening.
  if (!open) return null;

  return (
    <ModalLayer fade onClose={close} labelledBy={titleId} closeLabel={showCloseButton ? undefined : closeLabel}>
      <View style={[styles.room, { marginTop: insets.top, marginBottom: insets.bottom }]}>
        <View accessibilityViewIsModal style={[styles.card, { backgroundColor: colors.surface }, style]}>
          <ScrollPage keyboardShouldPersistTaps="handled" style={styles.scroll} contentContainerStyle={styles.content}>
            {children}
          </ScrollPage>
          {showCloseButton && (
            <Touchable
              onPress={close}
              accessibilityLabel={closeLabel}
              style={[styles.close, { backgroundColor: colors.muted }]}
            >
              <Icon name="close" size={16} color={colors.foreground} />
            </Touchable>
          )}
        </View>
      </View>
    </ModalLayer>
  );
}

type DialogPartProps = { children?: ReactNode; style?: StyleProp<ViewStyle> };

/**
 * Puts the title and description clear of the close button, which floats over the card's upper
 * right corner. The padding is there even when that button is switched off.
 */
export function DialogHeader({ children, style }: DialogPartProps) {
  return <View style={[styles.header, style]}>{children}</View>;
}

type DialogTextProps = { children?: ReactNode; style?: StyleProp<TextStyle> };

/**
 * The one text part that needs the dialog's context, for the id that names the layer. Use one per
 * dialog, as a second would carry the same id.
 */
export function DialogTitle({ children, style }: DialogTextProps) {
  const { titleId } = useOpenState(DialogContext, 'DialogTitle', 'Dialog');
  return (
    <AppText nativeID={titleId} accessibilityRole="header" tone="foreground" style={[styles.title, style]}>
      {children}
    </AppText>
  );
}

export function DialogDescription({ children, style }: DialogTextProps) {
  return (
    <AppText type="bodyM" tone="mutedForeground" style={style}>
      {children}
    </AppText>
  );
}

/**
 * Lines the buttons up on the right. Those that don't fit, for example in large type, wrap onto a
 * further line.
 */
export function DialogFooter({ children, style }: DialogPartProps) {
  return <View style={[styles.footer, style]}>{children}</View>;
}

/**
 * Second names for the same components, not variants. They share the context, so both sets of
 * names can be mixed in one dialog, and an `AlertDialogContent` has the close button unless
 * `showCloseButton` is false.
 */
export {
  Dialog as AlertDialog,
  DialogContent as AlertDialogContent,
  DialogDescription as AlertDialogDescription,
  DialogFooter as AlertDialogFooter,
  DialogHeader as AlertDialogHeader,
  DialogTitle as AlertDialogTitle,
  DialogTrigger as AlertDialogTrigger,
};

/**
 * The room's padding keeps the card off the screen's edges, and `maxHeight: '100%'` holds it
 * within what is left. The scroll part may shrink but not grow, so little content gives a small
 * card and much content scrolls.
 */
const styles = StyleSheet.create({
  room: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.xxl,
    pointerEvents: 'box-none',
  },
  card: {
    width: '100%',
    maxWidth: 400,
    maxHeight: '100%',
    borderRadius: radii.sheet,
    boxShadow: '0px 8px 16px rgba(0,0,0,0.25)',
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { paddingBottom: spacing.md },
  close: {
    position: 'absolute',
    top: spacing.sm,
    right: spacing.sm,
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    borderRadius: radii.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // Leaves room for the close button.
  header: { paddingLeft: spacing.xl, paddingRight: 72, paddingTop: spacing.xl, paddingBottom: spacing.md },
  title: { fontSize: 20, lineHeight: 28, fontWeight: '600', marginBottom: spacing.xs },
  footer: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: spacing.sm,
    paddingHorizontal: spacing.xl,
    paddingTop: spacing.md,
    paddingBottom: spacing.xl,
  },
});
