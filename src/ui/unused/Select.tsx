// Nothing in the app uses this at present.
// A field that opens its options in a list over the screen.
import { type ComponentRef, useRef, useState } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Touchable } from '../actions/Touchable';
import { AppTextInput } from '../fields/AppTextInput';
import { FIELD_INSET, Field, type FieldTexts, type FieldVariant, fieldFrame } from '../fields/Field';
import { ModalLayer } from '../panels/ModalLayer';
import { useInsets } from '../screens/useInsets';
import { AppText } from '../text/AppText';
import { Icon } from '../text/Icon';
import { shadow } from '../theme/shadow';
import { useTheme } from '../theme/ThemeProvider';
import { borders, radii, spacing, touchTargets, typography } from '../theme/tokens';
import { placeSelectList, type Rectangle } from './placeSelectList';

/**
 * The value is compared with the chosen values and is also the React key of the row, so two
 * options of one list must not share it.
 */
export type SelectOption = {
  /** Identifies the option within its list. */
  value: string;
  label: string;
  /**
   * Shown under the label and spoken after it; the search does not look at it.
   */
  description?: string;
  /**
   * Stops presses on the row. A value that is already chosen stays chosen and is still shown in
   * the field.
   */
  disabled?: boolean;
};

type Single = { multiple?: false; value?: string; onValueChange: (value: string) => void };
/** The chosen values in the order in which they were chosen. */
type Multiple = { multiple: true; value?: string[]; onValueChange: (value: string[]) => void };

/**
 * What both kinds of select share. The value and its callback are kept out, because their types
 * depend on `multiple`.
 */
type SelectLook = FieldTexts & {
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  searchable?: boolean;
  size?: keyof typeof TRIGGER_SIZES;
  variant?: FieldVariant;
  /** The greatest height of the open list. */
  maxHeight?: number;
  style?: StyleProp<ViewStyle>;
  /**
   * Falls back to `label`, and names the open layer as well as the field.
   */
  accessibilityLabel?: string;
};

export type SelectProps = SelectLook & (Single | Multiple);

/**
 * The value belongs to the caller: this component stores only whether the list is open and where
 * the field was measured, so a choice shows once the caller passes the new value back. `props` is
 * kept whole because a check of `props.multiple` then also settles whether `onValueChange` takes a
 * string or an array.
 */
export function Select(props: SelectProps) {
  const {
    options,
    placeholder = KIT_COPY.select.placeholder,
    disabled = false,
    searchable = false,
    size = 'md',
    variant = 'default',
    label,
    error,
    helperText,
    maxHeight = 300,
    style,
    accessibilityLabel = label,
  } = props;
  const { colors } = useTheme();
  // Sits on a plain View with `collapsable={false}`; Android could otherwise drop that View from
  // the native tree, and there would be nothing to measure.
  const trigger = useRef<ComponentRef<typeof View>>(null);
  const [isOpen, setOpen] = useState(false);
  // The field's rectangle in window coordinates. It is not cleared on closing, so a reopened list
  // starts from the old place until the new measurement arrives.
  const [place, setPlace] = useState<Rectangle>();

  // A disabled field does not get the error frame, though its error text still goes to Field.
  const frame = fieldFrame(colors, { variant, active: isOpen, hasError: Boolean(error) && !disabled, disabled });
  // Brings both kinds to one array: undefined becomes [], "a" becomes ["a"], and ["a", "b"] stays
  // as it is. A blank entry counts as no choice.
  const chosen = [props.value ?? []].flat().filter((value) => value !== '');
  const shown = describeChoice(chosen, options, props.multiple) ?? placeholder;

  // The measurement comes back through a callback, so the list may be mounted before the place is
  // known; OptionList stays transparent until then.
  const open = () => {
    trigger.current?.measureInWindow((x, y, width, height) => setPlace({ x, y, width, height }));
    setOpen(true);
  };
  // With `multiple`, a press toggles the value and the list stays open: from ["a", "b"], pressing
  // "a" gives ["b"], and pressing it again gives ["b", "a"]. A single choice is reported and
  // closes the list; pressing the chosen option again reports the same value and does not clear
  // it.
  const choose = (value: string) => {
    if (props.multiple) {
      props.onValueChange(chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value]);
    } else {
      props.onValueChange(value);
      setOpen(false);
    }
  };

  return (
    <Field label={label} error={error} helperText={helperText} style={style}>
      <View ref={trigger} collapsable={false}>
        <Touchable
          onPress={open}
          disabled={disabled}
          accessibilityLabel={accessibilityLabel}
          accessibilityHint={KIT_COPY.select.hint}
          accessibilityValue={{ text: shown }}
          accessibilityState={{ expanded: isOpen }}
          style={[
            styles.trigger,
            frame,
            // Its text is aligned with the text of the text fields.
            { minHeight: TRIGGER_SIZES[size].minHeight, paddingHorizontal: FIELD_INSET - 1 + frame.padding },
          ]}
        >
          <AppText
            tone={chosen.length > 0 && !disabled ? 'foreground' : 'textTertiary'}
            style={[styles.shown, TRIGGER_SIZES[size].text]}
          >
            {shown}
          </AppText>
          <View style={isOpen && styles.turned}>
            <Icon name="chevron-down" size={16} color={colors.mutedForeground} />
          </View>
        </Touchable>
      </View>
      {isOpen && (
        <OptionList
          label={accessibilityLabel}
          options={options}
          chosen={chosen}
          multiple={props.multiple ?? false}
          searchable={searchable}
          maxHeight={maxHeight}
          trigger={place}
          onChoose={choose}
          onClose={() => setOpen(false)}
        />
      )}
    </Field>
  );
}

/**
 * Gives undefined when nothing is chosen, so that the caller can put the placeholder there. Two or
 * more values of a multiple select become a count. One value becomes its option's label, or the
 * raw value when no option has it, for instance while the options are still loading.
 */
function describeChoice(chosen: string[], options: readonly SelectOption[], multiple = false): string | undefined {
  const [first] = chosen;
  if (first === undefined) return undefined;
  if (multiple && chosen.length > 1) return KIT_COPY.select.chosen(chosen.length);
  return options.find((option) => option.value === first)?.label ?? first;
}

type OptionListProps = {
  label?: string;
  options: readonly SelectOption[];
  chosen: string[];
  multiple: boolean;
  searchable: boolean;
  maxHeight: number;
  /** Unknown until it has been measured. */
  trigger?: Rectangle;
  onChoose: (value: string) => void;
  onClose: () => void;
};

/**
 * Mounted only while the select is open, so each opening starts with an empty search. The panel is
 * drawn in two passes: first transparent, to let `onLayout` report the room, then at the place
 * worked out from that room and the field's rectangle.
 */
function OptionList(props: OptionListProps) {
  const { label, options, chosen, multiple, searchable, maxHeight, trigger, onChoose, onClose } = props;
  const { colors } = useTheme();
  const insets = useInsets();
  const [search, setSearch] = useState('');
  const [room, setRoom] = useState<{ width: number; height: number }>();

  // Ignores case and matches anywhere in the label: "BU" finds both "Bus" and "Ambulance". Chosen
  // options that the search hides stay chosen.
  const found = options.filter((option) => option.label.toLowerCase().includes(search.toLowerCase()));
  // Undefined until both measurements are in, and worked out again when either changes. The field
  // is measured in the window but the result is applied inside `room`, so the two must share their
  // top left corner. With a height of 800 and insets of 24, the list may use 24 to 776.
  const place =
    trigger &&
    room &&
    placeSelectList(trigger, { width: room.width, top: insets.top, bottom: room.height - insets.bottom }, maxHeight);

  return (
    <ModalLayer fade label={label} onClose={onClose}>
      <View style={styles.room} onLayout={(event) => setRoom(event.nativeEvent.layout)}>
        <View
          style={[
            styles.place,
            place ? { top: place.top, left: place.left, width: place.width, height: place.height } : styles.unplaced,
            place?.atBottom && styles.atBottom,
          ]}
        >
          <View
            accessibilityViewIsModal
            style={[styles.panel, shadow('card'), { backgroundColor: colors.surface, borderColor: colors.divider }]}
          >
            {searchable && (
              <View style={[styles.search, { borderColor: colors.divider }]}>
                <AppTextInput
                  autoFocus
                  value={search}
                  onChangeText={setSearch}
                  placeholder={KIT_COPY.select.search}
                  placeholderTextColor={colors.mutedForeground}
                  style={[styles.searchEntry, { backgroundColor: colors.surfaceAlt, outlineColor: colors.focusRing }]}
                />
              </View>
            )}
            <ScrollView
              bounces={false}
              showsVerticalScrollIndicator={false}
              keyboardShouldPersistTaps="handled"
              style={styles.options}
            >
              {found.map((option, index) => (
                <OptionRow
                  key={option.value}
                  option={option}
                  isChosen={chosen.includes(option.value)}
                  multiple={multiple}
                  isLast={index === found.length - 1}
                  onPress={() => onChoose(option.value)}
                />
              ))}
            </ScrollView>
          </View>
        </View>
      </View>
    </ModalLayer>
  );
}

type OptionRowProps = {
  option: SelectOption;
  isChosen: boolean;
  multiple: boolean;
  /**
   * Counted among the options found, not all options, so the last visible row has no divider
   * during a search either.
   */
  isLast: boolean;
  onPress: () => void;
};

/**
 * With `multiple`, each row has a box, ticked or empty; otherwise only the chosen row has a mark.
 * The role changes along with it, so that a screen reader announces the same kind of choice.
 */
function OptionRow({ option, isChosen, multiple, isLast, onPress }: OptionRowProps) {
  const { colors } = useTheme();
  return (
    <Touchable
      onPress={onPress}
      disabled={option.disabled}
      accessibilityRole={multiple ? 'checkbox' : 'radio'}
      accessibilityLabel={option.description ? `${option.label}. ${option.description}` : option.label}
      accessibilityState={{ checked: isChosen }}
      style={[
        styles.option,
        isChosen && { backgroundColor: colors.primaryMuted },
        !isLast && { borderBottomWidth: borders.hairline, borderBottomColor: colors.divider },
        option.disabled && styles.optionDisabled,
      ]}
    >
      <View style={styles.optionTexts}>
        <AppText tone="foreground" style={styles.optionLabel}>
          {option.label}
        </AppText>
        {option.description && (
          <AppText type="caption" tone="textSecondary">
            {option.description}
          </AppText>
        )}
      </View>
      {multiple ? (
        <Icon
          name={isChosen ? 'checkbox' : 'square-outline'}
          size={20}
          color={isChosen ? colors.primary : colors.mutedForeground}
        />
      ) : (
        isChosen && <Icon name="checkmark" size={20} color={colors.primary} />
      )}
    </Touchable>
  );
}

/**
 * Removes `value`, makes the callback optional and adds a `defaultValue` of the same type as the
 * removed value. `multiple` is left in place, so it can still tell the two kinds apart.
 */
type ControlledProps<Props> = Props extends Single | Multiple
  ? Omit<Props, 'value' | 'onValueChange'> & Partial<Pick<Props, 'onValueChange'>> & { defaultValue?: Props['value'] }
  : never;

export type ControlledSelectProps = SelectLook & (ControlledProps<Single> | ControlledProps<Multiple>);

/** A select that keeps its value itself. */
export function ControlledSelect(props: ControlledSelectProps) {
  // Two components, because the state is a string in one and an array in the other. If `multiple`
  // changes, React mounts the other one, which starts again from its default.
  return props.multiple ? <ControlledMultiple {...props} /> : <ControlledSingle {...props} />;
}

/**
 * `defaultValue` is read on the first render only; a later change of it has no effect.
 */
function ControlledSingle({ defaultValue = '', onValueChange, ...select }: SelectLook & ControlledProps<Single>) {
  const [value, setValue] = useState(defaultValue);
  const change = (next: string) => {
    setValue(next);
    onValueChange?.(next);
  };
  return <Select {...select} value={value} onValueChange={change} />;
}

/**
 * `multiple: true` travels to Select inside `select`, which is what makes it pass arrays to
 * `change`.
 */
function ControlledMultiple({ defaultValue = [], onValueChange, ...select }: SelectLook & ControlledProps<Multiple>) {
  const [value, setValue] = useState(defaultValue);
  const change = (next: string[]) => {
    setValue(next);
    onValueChange?.(next);
  };
  return <Select {...select} value={value} onValueChange={change} />;
}

/**
 * Declared below its users, which works because they read it while rendering, after the module has
 * been evaluated.
 */
const TRIGGER_SIZES = {
  sm: { minHeight: 48, text: typography.bodyS },
  md: { minHeight: 56, text: typography.bodyM },
  lg: { minHeight: 60, text: typography.bodyM },
};

/**
 * `panel` and `options` may shrink but do not grow: a long list is cut to the placed height and
 * scrolls, a short one keeps its own height. A panel 120 high in a place of 300 leaves 180 free,
 * and `atBottom` puts that space above it, so that the panel stays next to its field. `box-none`
 * lets touches beside the panel pass through `room` and `place`.
 */
const styles = StyleSheet.create({
  trigger: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  shown: { flex: 1 },
  turned: { transform: [{ rotate: '180deg' }] },
  room: { flex: 1, pointerEvents: 'box-none' },
  place: { position: 'absolute', pointerEvents: 'box-none' },
  unplaced: { opacity: 0 },
  atBottom: { justifyContent: 'flex-end' },
  panel: {
    flexShrink: 1,
    overflow: 'hidden',
    paddingVertical: spacing.xs,
    borderRadius: radii.card,
    borderWidth: borders.standard,
  },
  search: { paddingHorizontal: spacing.md, paddingVertical: spacing.sm, borderBottomWidth: borders.hairline },
  searchEntry: { minHeight: 48, borderRadius: radii.input, paddingHorizontal: spacing.lg, fontSize: 16 },
  options: { flexGrow: 0, flexShrink: 1 },
  option: {
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
  },
  optionDisabled: { opacity: 0.5 },
  optionTexts: { flex: 1, gap: spacing.xxs },
  optionLabel: { ...typography.bodyM, fontWeight: '500' },
});
