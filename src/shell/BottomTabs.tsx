/*
 * Draws the main tabs and gives each its header, icon and label in the current language. The
 * height of the bar depends on the text: one scale limits how far the labels may grow, each label
 * reports how many lines it took, and the next render turns both into a new height. The component
 * also registers the navigation container with the decoy hold, and its headers lead to the
 * settings and the quick exit.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type BottomTabNavigationOptions, createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { NavigationContainerRefContext, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { use, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { registerNavigationContainer } from '~/core/decoyHold';
import { AppLogo } from '~/features/safety/AppLogo';
import { canUnlockCalculator, useCanUnlockCalculator } from '~/features/safety/useCanUnlockCalculator';
import { useLanguage } from '~/i18n/LanguageProvider';
import { resetToCalculatorDecoyIfUnlockable } from '~/navigation/resetToCalculator';
import type { MainTabParamList, RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { AppHeader } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { koraLuneTokens } from '~/ui/theme/tokens';
import { inScreenBoundary } from './ScreenBoundary';
import { inLanguage, screensOf, TAB_SCREENS } from './screens';
import { largestLabelScale, tabBarHeight } from './tabBarLayout';

const Tab = createBottomTabNavigator<MainTabParamList>();
const { spacing, radii, fontFamilies } = koraLuneTokens;

/**
 * Used for a tab whose entry in TAB_SCREENS has no load of its own. The require stands inside the
 * function, so that the report screens are loaded when their tab is first drawn and not together
 * with the bar.
 */
const loadReportStack = () => require('./ReportStackScreen').ReportStackScreen;

export function BottomTabs() {
  const { colors } = useTheme();
  const { languageCode } = useLanguage();
  const { width, fontScale } = appearance.useWindow();
  const { bottom } = useSafeAreaInsets();
  // The stack around the tabs. Settings is a route of that stack, not a tab.
  const root = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const container = use(NavigationContainerRefContext);
  // This value decides whether the button is shown. The press hands over canUnlockCalculator as
  // well, so it doesn't rely on what was true when the header was drawn.
  const [canQuickExit] = useCanUnlockCalculator();
  // The outer key is the layout, the inner one the tab: { '320:2:en': { Home: 2 } } means that the
  // Home label took two lines at that width, type size and language. Other layouts keep their
  // entries, so turning the phone back finds the old counts.
  const [labelLines, setLabelLines] = useState<Record<string, Record<string, number>>>({});

  useEffect(() => {
    if (container) registerNavigationContainer(container);
  }, [container]);

  // Line counts are valid for one layout: turning the phone or changing the type size measures again.
  const layoutKey = [width, fontScale, languageCode].join(':');
  // Empty until the first label of this layout has been measured, so the first height is worked
  // out without line counts.
  const measured = labelLines[layoutKey] ?? {};
  // Worked out from all labels together, so that they share one limit and no tab has larger type
  // than its neighbours.
  const largestScale = largestLabelScale(
    width,
    screensOf(TAB_SCREENS).map(({ label }) => inLanguage(label, languageCode)),
  );
  // The height has to use the scale that the labels are really drawn with. With a font scale of 2
  // and a limit of 1.5, the text stops at 1.5, and so must the calculation.
  const { contentHeight, height } = tabBarHeight({
    labelScale: Math.min(fontScale, largestScale),
    bottomInset: bottom,
    labelLines: Object.values(measured),
  });
  const noteLines = (name: string, lines: number) => {
    // The comparison ends the circle of measuring: a new count changes the height, which can lay
    // out the label again, and the same count then sets no state.
    if (measured[name] !== lines) setLabelLines({ ...labelLines, [layoutKey]: { ...measured, [name]: lines } });
  };

  const screenOptions = (name: keyof MainTabParamList): BottomTabNavigationOptions => {
    const { icon, ...texts } = TAB_SCREENS[name];
    const label = inLanguage(texts.label, languageCode);
    return {
      title: label,
      tabBarAccessibilityLabel: label,
      // The quick exit gets the tab's own navigation, while the settings are opened through the
      // stack outside.
      header: ({ navigation }) => (
        <AppHeader
          title={inLanguage(texts.title, languageCode)}
          subtitle={name === 'Home' ? undefined : inLanguage(texts.subtitle, languageCode)}
          showAppearance={name === 'Home'}
          onSettingsPress={() => root.navigate('Settings')}
          showQuickExit={canQuickExit}
          onQuickExitPress={() => void resetToCalculatorDecoyIfUnlockable(navigation, canUnlockCalculator)}
          renderWordmark={(width) => <AppLogo width={width} animated={false} />}
        />
      ),
      // The cast to 'ellipse' only satisfies the type of the icon's name. What is drawn is the
      // name from TAB_SCREENS.
      tabBarIcon: ({ focused, color }) => (
        <View style={[styles.icon, focused && { backgroundColor: colors.primaryMuted }]}>
          <Ionicons name={icon as 'ellipse'} size={22} color={focused ? colors.primary : color} />
        </View>
      ),
      // The label is drawn here because its text layout gives the line count. A layout without
      // lines still counts as one, so the bar keeps room for a label.
      tabBarLabel: ({ color }) => (
        <AppText
          type="labelSmall"
          style={[styles.label, { color }]}
          maxFontSizeMultiplier={largestScale}
          onTextLayout={({ nativeEvent }) => noteLines(name, Math.max(1, nativeEvent.lines.length))}
        >
          {label}
        </AppText>
      ),
    };
  };

  // The order of the tabs is that of screensOf, but Home opens first wherever it stands.
  // getComponent puts off loading a tab's code until it is needed.
  return (
    <Tab.Navigator
      initialRouteName="Home"
      screenLayout={inScreenBoundary}
      screenOptions={{
        // On a phone held sideways the labels would stand beside the icons, for which the bar has no room.
        tabBarLabelPosition: 'below-icon',
        tabBarActiveTintColor: colors.primary,
        tabBarInactiveTintColor: colors.textSecondary,
        tabBarItemStyle: styles.item,
        tabBarIconStyle: styles.icon,
        tabBarStyle: {
          height,
          paddingTop: spacing.xs,
          paddingHorizontal: spacing.xs,
          paddingBottom: bottom + spacing.xxs,
          backgroundColor: colors.surface,
          borderTopColor: colors.divider,
          borderTopWidth: StyleSheet.hairlineWidth,
        },
        tabBarLabelStyle: { fontFamily: fontFamilies.text, minHeight: contentHeight - 48 },
      }}
    >
      {screensOf(TAB_SCREENS).map(({ name, load }) => (
        <Tab.Screen key={name} name={name} getComponent={load ?? loadReportStack} options={screenOptions(name)} />
      ))}
    </Tab.Navigator>
  );
}

const styles = StyleSheet.create({
  item: { flex: 1, borderRadius: 0, paddingVertical: spacing.xxxs },
  icon: { width: 56, height: 30, borderRadius: radii.round, alignItems: 'center', justifyContent: 'center' },
  label: { alignSelf: 'stretch', textAlign: 'center', marginTop: 2, flexShrink: 0, minHeight: 16 },
});
