// The calculator that hides the app. Nothing on it shows which app it is.
import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  createNavigationDecoyProbe,
  holdForDecoy,
  isDecoyHeld,
  pickDecoyNavigation,
  watchNavigationState,
} from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import { CALCULATOR_KEY_LABELS as LABELS } from '~/i18n/safetyCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { Touchable } from '~/ui/actions/Touchable';
import { Screen } from '~/ui/screens/Screen';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, spacing } from '~/ui/theme/tokens';
import { DecoyCalculator } from './DecoyCalculator';
import { DecoyModeDetector } from './DecoyModeDetector';

/**
 * `label` is what the key shows, `name` what a screen reader says; without a `name` the label
 * serves for both. `press` is handed the calculator, so the keypad can be built outside the
 * component.
 */
type Key = { label: string; name?: string; isWide?: boolean; press: (calculator: DecoyCalculator) => void };

/**
 * The label is also the input, so it has to be a single character from 0 to 9: `inputNumber`
 * ignores anything else.
 */
const digit = (label: string): Key => ({ label, press: (calculator) => calculator.inputNumber(label) });
const operation = (label: '+' | '-' | '×' | '÷', name: string): Key => ({
  label,
  name,
  press: (calculator) => calculator.inputOperation(label),
});

/**
 * The last row is made inside the component, because "=" needs its navigation.
 */
const KEYPAD: Key[][] = [
  [
    { label: 'C', name: LABELS.clear, press: (calculator) => calculator.clear() },
    { label: '⌫', name: LABELS.backspace, press: (calculator) => calculator.backspace() },
    { label: '%', name: LABELS.percent, press: (calculator) => calculator.inputPercent() },
    operation('÷', LABELS.divide),
  ],
  [digit('7'), digit('8'), digit('9'), operation('×', LABELS.multiply)],
  [digit('4'), digit('5'), digit('6'), operation('-', LABELS.minus)],
  [digit('1'), digit('2'), digit('3'), operation('+', LABELS.plus)],
];

export function CalculatorScreen() {
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const isFocused = useIsFocused();
  /** Of a first run that is not at its end. */
  const { nextStep } = useOnboarding();
  const { colors } = useTheme();
  const window = appearance.useWindow();
  // Passed without calling it, so React runs it for the first render. It works detached because it
  // refers to the class by name and not by `this`.
  const [calculator] = useState(DecoyCalculator.getInstance);
  const [display, setDisplay] = useState('0');

  // Stands before the effect that clears: effects run in order, so the listener is already there
  // when `clear` announces "0". The calculator outlives this screen and could otherwise differ
  // from the display.
  useEffect(() => calculator.addListener((state) => setDisplay(state.display)), [calculator]);
  // `useFocusEffect` would also run when only the navigation object is new, and delete typed digits.
  useEffect(() => {
    if (isFocused) calculator.clear();
  }, [calculator, isFocused]);
  useEffect(() => {
    // A hold that is already there stays as it is. This effect covers arrivals by plain
    // navigation, and it has no cleanup of its own: the probe and the watcher go along with the
    // hold.
    if (!isFocused || isDecoyHeld()) return;
    const watched = pickDecoyNavigation(navigation);
    holdForDecoy({
      probe: createNavigationDecoyProbe(watched, 'Calculator'),
      watch: watchNavigationState(watched),
    });
  }, [isFocused, navigation]);

  // Does nothing if `exitDecoyMode` says no, for example when the phone's owner was not confirmed.
  // The calculator then stays in front.
  async function leave() {
    if (!(await DecoyModeDetector.getInstance().exitDecoyMode())) return;
    const { routeNames } = navigation.getState();
    // `Landing` is the way out when the navigator has no `MainTabs`. Otherwise an unfinished first
    // run goes on at its next step, and a finished one opens the tabs.
    const name = routeNames.includes('MainTabs') ? (nextStep ?? 'MainTabs') : 'Landing';
    // Replaces the whole stack, so that going back can't lead to the calculator.
    navigation.reset({ index: 0, routes: [{ name }] });
  }
  // `submit` shows the result before it waits for the PIN check, so a wrong PIN looks like an
  // ordinary calculation.
  async function equals() {
    if ((await calculator.submit()).shouldUnlock) await leave();
  }
  // As an effect event it stays out of the dependencies below. The check therefore belongs to
  // mounting and isn't repeated when `navigation` or `nextStep` changes.
  const leaveWithoutPin = useEffectEvent(async () => {
    if (!(await DecoyPinManager.getInstance().hasPinConfigured())) await leave();
  });
  // If a slow start could not find out whether there is a PIN, the calculator may be in front although nobody could
  // leave it.
  useEffect(() => void leaveWithoutPin(), []);

  const lastRow: Key[] = [
    { ...digit('0'), isWide: true },
    { label: '.', name: LABELS.decimal, press: () => calculator.inputDecimal() },
    { label: '=', name: LABELS.equals, press: () => void equals() },
  ];

  return (
    <Screen>
      {/* plugins/everyWindow.ts finds it by this name. */}
      <View nativeID="calculator" style={styles.display}>
        <AppText
          numberOfLines={1}
          maxFontSizeMultiplier={LARGEST_TYPE}
          accessibilityLiveRegion="polite"
          style={[styles.number, { fontSize: sizeToFit(display, window) }]}
        >
          {display}
        </AppText>
      </View>
      {[...KEYPAD, lastRow].map((row) => (
        <View key={row[0]?.label} style={styles.row}>
          {row.map(({ label, name = label, isWide, press }) => (
            <Touchable
              key={label}
              accessibilityLabel={name}
              onPress={() => press(calculator)}
              style={[styles.key, isWide && styles.wide, { backgroundColor: colors.card, borderColor: colors.border }]}
            >
              <AppText maxFontSizeMultiplier={LARGEST_TYPE} style={styles.label}>
                {label}
              </AppText>
            </Touchable>
          ))}
        </View>
      ))}
    </Screen>
  );
}

/** Shrinks the text so that the whole number fits, also in the widest typefaces that people choose for their phone. */
function sizeToFit(text: string, { width, fontScale }: { width: number; fontScale: number }): number {
  // Reckons 0.65 of the font size as the width of one character. With 312 of usable width, 15
  // characters get 312 / 9.75 = 32, while a single "0" would get 480 and is cut to `NUMBER_SIZE`.
  // The phone enlarges text by its own scale, so that is divided out: at a scale of 1.5, 32
  // becomes about 21.3.
  const room = (width - 2 * spacing.md) / (text.length * 0.65);
  return Math.min(NUMBER_SIZE, room / Math.min(fontScale, LARGEST_TYPE));
}

const NUMBER_SIZE = 48;
/**
 * The texts and `sizeToFit` have to use the same limit. If the text could grow further than the
 * calculation assumes, long numbers would no longer fit.
 */
const LARGEST_TYPE = 1.5;

// Uses the phone's own typeface, because the app's could be recognised.
const plain = { fontFamily: 'sans-serif' };
const KEY_HEIGHT = 80;

/**
 * Four keys of 25% fill a row. The last row has three, so its "0" takes 50%.
 */
const styles = StyleSheet.create({
  display: { flex: 1, minHeight: 88, justifyContent: 'flex-end', paddingHorizontal: spacing.md },
  number: { ...plain, fontWeight: '300', textAlign: 'right', marginBottom: spacing.xs },
  // On a phone held sideways the keys share the available height.
  row: { flexDirection: 'row', height: KEY_HEIGHT, flexShrink: 1 },
  key: {
    width: '25%',
    alignItems: 'center',
    justifyContent: 'center',
    borderTopWidth: borders.hairline,
    borderLeftWidth: borders.hairline,
  },
  wide: { width: '50%' },
  label: { ...plain, fontSize: 28 },
});
