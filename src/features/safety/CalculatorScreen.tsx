// The screen that stands in for the app: digits, operators and a display, and nothing that says whose it is.
import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  createNavigationDecoyProbe,
  holdForDecoy,
  isDecoyHeld,
  pickDecoyNavigation,
  watchNavigationState,
} from '../../core/decoyHold';
import { CALCULATOR_KEY_LABELS as LABELS } from '../../i18n/safetyCopy';
import { type RootStackParamList, SCREEN_NAMES } from '../../navigation/routes';
import { AppText } from '../../ui/AppText';
import { Screen } from '../../ui/Screen';
import { Touchable } from '../../ui/Touchable';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { borders, spacing } from '../../ui/tokens';
import { DecoyCalculator } from './DecoyCalculator';
import { DecoyModeDetector } from './DecoyModeDetector';

type Key = { label: string; name?: string; isWide?: boolean; press: (calculator: DecoyCalculator) => void };

const digit = (label: string): Key => ({ label, press: (calculator) => calculator.inputNumber(label) });
const operation = (label: '+' | '-' | '×' | '÷', name: string): Key => ({
  label,
  name,
  press: (calculator) => calculator.inputOperation(label),
});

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
  const { colors } = useTheme();
  const [calculator] = useState(DecoyCalculator.getInstance);
  const [display, setDisplay] = useState('0');

  useEffect(() => calculator.addListener((state) => setDisplay(state.display)), [calculator]);
  useFocusEffect(
    useCallback(() => {
      calculator.clear();
      if (isDecoyHeld()) return;
      const watched = pickDecoyNavigation(navigation);
      holdForDecoy({
        probe: createNavigationDecoyProbe(watched, SCREEN_NAMES.CALCULATOR),
        watch: watchNavigationState(watched),
      });
    }, [calculator, navigation]),
  );

  async function equals() {
    const { shouldUnlock } = await calculator.submit();
    if (!shouldUnlock || !(await DecoyModeDetector.getInstance().exitDecoyMode())) return;
    const { routeNames } = navigation.getState();
    const name = routeNames.includes(SCREEN_NAMES.MAIN_TABS) ? SCREEN_NAMES.MAIN_TABS : SCREEN_NAMES.LANDING;
    navigation.reset({ index: 0, routes: [{ name }] });
  }

  const lastRow: Key[] = [
    { ...digit('0'), isWide: true },
    { label: '.', name: LABELS.decimal, press: () => calculator.inputDecimal() },
    { label: '=', name: LABELS.equals, press: () => void equals() },
  ];

  return (
    <Screen edges={['top']}>
      <View style={styles.display}>
        <AppText
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.4}
          accessibilityLiveRegion="polite"
          style={styles.number}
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
              <AppText maxFontSizeMultiplier={1.6} style={styles.label}>
                {label}
              </AppText>
            </Touchable>
          ))}
        </View>
      ))}
    </Screen>
  );
}

// The phone's own typeface: the app's would be recognised.
const plain = { fontFamily: 'sans-serif' };
const KEY_HEIGHT = 80;

const styles = StyleSheet.create({
  display: { flex: 1, minHeight: 56, justifyContent: 'flex-end', padding: spacing.md },
  number: { ...plain, fontSize: 48, fontWeight: '300', textAlign: 'right' },
  // On a phone held sideways the keys share what there is.
  row: { flexDirection: 'row', height: KEY_HEIGHT, flexShrink: 1 },
  key: { flex: 1, alignItems: 'center', justifyContent: 'center', borderWidth: borders.hairline / 2 },
  wide: { flex: 2 },
  label: { ...plain, fontSize: 28 },
});
