// A field whose value is chosen in a sheet with one column for each part.
import { type ComponentRef, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { twoDigits } from '~/features/drafts/record/draftLocalTime';
import { DATE_TIME_PICKER_COPY as COPY } from '~/i18n/reportCopy';
import { appearance } from '~/phone/appearance';
import { Button, Sheet, SheetContent, SheetFooter, SheetHeader, SheetTitle } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { fieldFrame } from '~/ui/fields/Field';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing, touchTargets, typography } from '~/ui/theme/tokens';

/**
 * One list of numbers in the sheet. The pick is held by the caller: onPick reports a press, and
 * the mark moves when a new picked value comes back.
 */
type PickerColumn = {
  /**
   * Also the React key of the column, so two columns of one field need different labels.
   */
  label: string;
  values: readonly number[];
  /**
   * Has to be one of the values, because its index sets where the list opens.
   */
  picked: number;
  onPick: (value: number) => void;
};

type PickerFieldProps = {
  text: string;
  title: string;
  columns: readonly PickerColumn[];
  /** The columns start from the stored value, whatever was picked and cancelled before. */
  onOpen: () => void;
  /**
   * The only call that tells the caller to keep what was picked. Cancelling or dismissing the
   * sheet just closes it.
   */
  onApply: () => void;
};

/** Of a list in the sheet. */
const HEIGHT = 240;

/** `first` and the numbers after it. */
export const numbersFrom = (first: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => first + index * step);

/**
 * Keeps only whether the sheet is open. The picked numbers live with the caller, which resets them
 * in onOpen and takes them over in onApply.
 */
export function PickerField({ text, title, columns, onOpen, onApply }: PickerFieldProps) {
  const { colors } = useTheme();
  const [isOpen, setOpen] = useState(false);
  // The frame looks active as long as the sheet is open, as a text field does while it has the
  // focus.
  const frame = fieldFrame(colors, { variant: 'default', active: isOpen, hasError: false, disabled: false });

  function open() {
    // Resets the caller's picks before the sheet is shown, so the columns are laid out, and
    // scrolled, with the stored value and not with a cancelled one.
    onOpen();
    setOpen(true);
  }
  function apply() {
    // The caller takes the picks over first, while the sheet still counts as open.
    onApply();
    setOpen(false);
  }

  return (
    <>
      <Touchable onPress={open} style={[frame, styles.field]}>
        <AppText maxFontSizeMultiplier={1.8} style={styles.text}>
          {text}
        </AppText>
      </Touchable>
      <Sheet open={isOpen} onOpenChange={setOpen}>
        <SheetContent snapPoints={[0.95]}>
          <SheetHeader>
            <SheetTitle>{title}</SheetTitle>
          </SheetHeader>
          <View style={styles.columns}>
            {columns.map((column) => (
              <Column key={column.label} {...column} />
            ))}
          </View>
          <SheetFooter>
            <Button title={COPY.cancel} variant="outline" onPress={() => setOpen(false)} />
            <Button title={COPY.apply} onPress={apply} />
          </SheetFooter>
        </SheetContent>
      </Sheet>
    </>
  );
}

function Column({ label, values, picked, onPick }: PickerColumn) {
  const { colors } = useTheme();
  const { fontScale } = appearance.useWindow();
  const list = useRef<ComponentRef<typeof ScrollView>>(null);
  // Each cell gets this exact height, so an offset is simply index times cell. It grows with the
  // type: with a minimum of 48 and a line height of 24, a font scale of 1 gives 48 and a scale of
  // 2.5 gives 60.
  const cell = Math.max(touchTargets.minimum, typography.bodyMedium.lineHeight * fontScale);

  // With cells of 48 the padding is (240 - 48) / 2 = 96. The value at index 3 starts at 96 + 144 =
  // 240, and scrolling to 3 * 48 = 144 shows it at 96, in the middle. Scrolling is tied to the
  // layout, so a pick only moves the mark and the list stays where the finger left it.
  return (
    <View style={styles.column}>
      <AppText maxFontSizeMultiplier={1.4} tone="textSecondary" style={styles.label}>
        {label}
      </AppText>
      <ScrollView
        ref={list}
        nestedScrollEnabled
        style={styles.list}
        // The list opens with the chosen value in the middle, also the first and the last one.
        contentContainerStyle={{ paddingVertical: (HEIGHT - cell) / 2 }}
        onLayout={() => list.current?.scrollTo({ y: values.indexOf(picked) * cell, animated: false })}
      >
        {values.map((value) => {
          const isPicked = value === picked;
          return (
            <Touchable
              key={value}
              onPress={() => onPick(value)}
              accessibilityLabel={`${label} ${twoDigits(value)}`}
              accessibilityState={{ selected: isPicked }}
              style={[styles.cell, { height: cell }, isPicked && { backgroundColor: colors.primary }]}
            >
              <AppText type="bodyMedium" style={isPicked && { color: colors.primaryForeground, fontWeight: '700' }}>
                {twoDigits(value)}
              </AppText>
            </Touchable>
          );
        })}
      </ScrollView>
    </View>
  );
}

/**
 * The list's maxHeight has to be the same HEIGHT that the padding is worked out from, or the
 * chosen value would not open in the middle.
 */
const styles = StyleSheet.create({
  // Two columns share the width if both fit.
  field: { flexGrow: 1, maxWidth: '100%', justifyContent: 'center', minHeight: touchTargets.row },
  text: { ...typography.bodySmall, marginHorizontal: spacing.sm },
  columns: { flexDirection: 'row', gap: spacing.sm },
  column: { flex: 1, gap: spacing.xs },
  label: { ...typography.label, textAlign: 'center' },
  list: { maxHeight: HEIGHT },
  cell: { alignItems: 'center', justifyContent: 'center', borderRadius: radii.button },
});
