/*
 * Draws the language, contrast, screen reader and vibration settings as cards between a header
 * with the current values and a footer. A press goes to a handler from useAccessibilitySettings,
 * and the new value comes back through the hooks for language, theme and settings on a later
 * render. The screen itself remembers only whether the banner still shows. The local components
 * below the screen build the cards, small buttons and colour samples; they get their texts ready
 * to show and hold no state.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '~/core/dialogs/dialogs';
import { ACCESSIBILITY_SCREEN_COPY, getLanguageAccessHeaderCopy } from '~/i18n/accessibilityCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { APP_LANGUAGES, getLanguageByCode } from '~/i18n/languages';
import type { RootStackParamList } from '~/navigation/routes';
import { Badge, Button, Card, CardContent, CardDescription, CardTitle, FeatureHeader, ShellScreen, Switch } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, fontFamilies, radii, spacing, themeColors, touchTargets } from '~/ui/theme/tokens';
import { useAccessibilitySettings } from './useAccessibilitySettings';

/**
 * The controls show what their sources say and keep no copy: a radio compares its code with
 * languageCode, the contrast switch reads isHighContrast, and the vibration switch reads
 * settings.vibrates. A refused change therefore needs no undoing here. The promises of the
 * handlers are dropped with void, so this component doesn't learn how they end, and messages about
 * that have to come from the hook.
 */
export function LanguageAccessibility() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  // colors follows the active theme, so the samples filled from it change along. The foreground
  // sample and the border of the high contrast preview come from themeColors.highContrast instead,
  // and look the same whichever theme is active.
  const { colors, isHighContrast } = useTheme();
  // If getLanguageByCode finds nothing for this code, the header shows header.fallbackLanguage in
  // place of the name.
  const { languageCode } = useLanguage();
  // isBusy locks the contrast switch as well as the restore button, so neither can be used while
  // it is true. The language rows, the vibration switch and "Done" don't depend on it.
  const settings = useAccessibilitySettings();
  // Dismissing the banner is not stored, so it is back when the screen is mounted anew.
  const [showsBanner, setShowsBanner] = useState(true);
  const { copy } = settings;
  const header = getLanguageAccessHeaderCopy(languageCode);

  /** If a link opened this screen, there is no screen to go back to. */
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : navigation.popTo('MainTabs', { screen: 'Home' }));

  // Built apart from the cards because ShellScreen takes it as a prop of its own. One flag both
  // disables the restore button and shows it as loading, so a second press can't start another
  // restore while the hook is busy.
  const footer = (
    <View style={styles.footer}>
      <View style={styles.footerButtons}>
        <Button
          title={copy.restoreDefaults}
          variant="link"
          disabled={settings.isBusy}
          loading={settings.isBusy}
          onPress={() => void settings.handleRestoreDefaults()}
        />
        <Button title={copy.done} onPress={leave} />
      </View>
      <AppText type="caption" tone="textSecondary">
        {copy.footerNote}
      </AppText>
    </View>
  );

  // An unavailable language stays pressable: Touchable gets no disabled prop, and only the
  // accessibility state says that the row is disabled. With available false the row takes the
  // tertiary colour and the badge, yet a press still calls handleLanguageChange(code), which leads
  // to the message that the language is unavailable. Passing disabled to Touchable would silence
  // that message. With available true the tone is undefined, which leaves the text in its default
  // colour.
  return (
    <ShellScreen footer={footer} scrollContentStyle={styles.content}>
      <FeatureHeader
        icon="accessibility-outline"
        tone="privacy"
        eyebrow={header.eyebrow}
        title={header.title}
        description={header.description}
        stats={[
          {
            label: header.statLanguage,
            value: getLanguageByCode(languageCode)?.name ?? header.fallbackLanguage,
            icon: 'language-outline',
          },
          {
            label: header.statHaptics,
            value: settings.vibrates ? header.hapticsOn : header.hapticsOff,
            icon: 'phone-portrait-outline',
          },
        ]}
      />
      {showsBanner && (
        <Alert variant="info" dismissible dismissLabel={copy.close} onDismiss={() => setShowsBanner(false)}>
          <AlertDescription>{copy.bannerText}</AlertDescription>
          <Button
            title={copy.learnMore}
            about={copy.previewAlertTitle}
            variant="link"
            size="sm"
            style={styles.inText}
            onPress={() => showAlert(copy.previewAlertTitle, copy.previewAlertMessage)}
          />
        </Alert>
      )}

      <SettingCard title={copy.languageTitle} description={copy.languageDescription} footnote={copy.languageFootnote}>
        <View accessibilityRole="radiogroup" accessibilityLabel={copy.languageTitle}>
          {APP_LANGUAGES.map(({ code, name, flag, available }) => (
            <Touchable
              key={code}
              accessibilityRole="radio"
              accessibilityLabel={name}
              accessibilityState={{
                selected: code === languageCode,
                checked: code === languageCode,
                disabled: !available,
              }}
              onPress={() => void settings.handleLanguageChange(code)}
              style={styles.language}
            >
              <Icon
                name={code === languageCode ? 'radio-button-on' : 'radio-button-off'}
                size={22}
                color={available ? colors.primary : colors.textTertiary}
              />
              <AppText type="labelLarge" tone={available ? undefined : 'textTertiary'}>
                {flag}
              </AppText>
              <AppText type="bodyMedium" tone={available ? undefined : 'textTertiary'} style={styles.fill}>
                {name}
              </AppText>
              {!available && <Badge variant="secondary">{copy.unavailableBadge}</Badge>}
            </Touchable>
          ))}
        </View>
      </SettingCard>

      <SettingCard title={copy.highContrastTitle} footnote={copy.highContrastFootnote}>
        <Switch
          label={copy.highContrastToggle}
          labelPosition="left"
          accessibilityHint={ACCESSIBILITY_SCREEN_COPY.contrastHint}
          value={isHighContrast}
          disabled={settings.isBusy}
          onValueChange={(on) => void settings.handleHighContrastToggle(on)}
        />
        <View style={styles.previews}>
          <Swatches title={copy.normalSwatch} badge={copy.draftBadge} fills={[colors.primary, colors.secondary]} />
          <Swatches
            title={copy.highContrastSwatch}
            badge={copy.draftBadge}
            fills={[themeColors.highContrast.foreground, colors.muted]}
            border={themeColors.highContrast.foreground}
          />
        </View>
      </SettingCard>

      <SettingCard
        title={copy.screenReaderTitle}
        description={copy.screenReaderDescription}
        footnote={copy.screenReaderFootnote}
      >
        <View style={[styles.demo, { backgroundColor: colors.surfaceAlt }]}>
          <AppText type="bodyMedium">{copy.demoTitle}</AppText>
          {settings.showsLabels && (
            <AppText type="bodyS" style={[styles.spoken, { backgroundColor: colors.surface }]}>
              {copy.demoAnnouncement}
            </AppText>
          )}
        </View>
        <View style={styles.buttons}>
          <SmallButton title={copy.playDemo} icon="volume-high" onPress={() => void settings.handlePlayDemo()} />
          <SmallButton
            title={settings.showsLabels ? copy.hideLabels : copy.showLabels}
            icon="eye"
            onPress={settings.toggleLabels}
          />
        </View>
      </SettingCard>

      <SettingCard title={copy.hapticsTitle} footnote={copy.hapticsFootnote} warns>
        <Switch
          label={copy.hapticsToggle}
          labelPosition="left"
          value={settings.vibrates}
          onValueChange={(on) => void settings.saveVibrationCues(on)}
        />
        <SmallButton
          title={copy.testHaptic}
          icon="phone-portrait"
          disabled={!settings.vibrates}
          onPress={settings.handleTestHaptic}
        />
      </SettingCard>
    </ShellScreen>
  );
}

/**
 * The footnote is required because each card ends with one. A card without a description shows its
 * title alone above the controls.
 */
type SettingCardProps = {
  title: string;
  description?: string;
  footnote: string;
  /** The footnote is a warning. */
  warns?: boolean;
  children: ReactNode;
};

/**
 * Title and description share a View, so they count as one item for the gap in styles.card, while
 * the children and the footnote are spaced by that gap. A caller can therefore pass several
 * controls without margins of their own. warns changes only the tone of the footnote, so its
 * wording has to carry the warning for somebody who hears it read.
 */
function SettingCard({ title, description, footnote, warns = false, children }: SettingCardProps) {
  return (
    <Card variant="outlined">
      <CardContent style={styles.card}>
        <View>
          <CardTitle>{title}</CardTitle>
          {description && <CardDescription>{description}</CardDescription>}
        </View>
        {children}
        <AppText type="caption" tone={warns ? 'warning' : 'textSecondary'}>
          {footnote}
        </AppText>
      </CardContent>
    </Card>
  );
}

/**
 * Takes icon and disabled out of the props because the colour of the icon depends on disabled; the
 * rest goes on to Button unchanged. disabled then has to be passed by hand, or the icon would turn
 * grey while the button still reacts. The fixed props stand after the spread, so they win over
 * anything in it.
 */
function SmallButton({
  icon,
  disabled,
  ...button
}: {
  title: string;
  icon: IconName;
  disabled?: boolean;
  onPress: () => void;
}) {
  const { colors } = useTheme();
  return (
    <Button
      {...button}
      disabled={disabled}
      variant="outline"
      size="sm"
      style={styles.inText}
      icon={<Icon name={icon} size={16} color={disabled ? colors.textTertiary : colors.primary} />}
    />
  );
}

/**
 * A fill is also the React key of its sample, so the colours within one list must differ.
 */
type SwatchesProps = { title: string; badge: string; fills: readonly string[]; border?: string };

/**
 * The border goes around the samples and the badge alike. The high contrast preview passes one, so
 * its samples stay 32 by 32 with an edge of 2 drawn inside that size. The normal preview passes
 * none; the style expressions then yield undefined, which React Native skips.
 */
function Swatches({ title, badge, fills, border }: SwatchesProps) {
  return (
    <View style={styles.preview}>
      <AppText type="labelMedium">{title}</AppText>
      <View style={styles.swatches}>
        {fills.map((backgroundColor) => (
          <View
            key={backgroundColor}
            style={[styles.swatch, { backgroundColor }, border && { borderWidth: 2, borderColor: border }]}
          />
        ))}
        <Badge variant="outline" style={border && { borderWidth: 2, borderColor: border }}>
          {badge}
        </Badge>
      </View>
    </View>
  );
}

/**
 * Rows of buttons, samples and footer actions wrap, so large text or a narrow phone moves an item
 * to the next line instead of squeezing it. For the same reason the language row has a minimum
 * height and no fixed one. inText keeps a small button at its own width, since a column would
 * stretch it. The border of demo is transparent but still takes up its hairline of room.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.md, paddingVertical: spacing.md },
  fill: { flex: 1 },
  inText: { alignSelf: 'flex-start' },
  card: { gap: spacing.sm, paddingVertical: spacing.md },
  language: {
    minHeight: touchTargets.row,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.sm,
    paddingVertical: spacing.xs,
  },
  previews: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md },
  preview: { gap: spacing.xs },
  swatches: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  swatch: { width: 32, height: 32, borderRadius: radii.xs },
  demo: {
    gap: spacing.xs,
    padding: spacing.sm,
    borderRadius: radii.xs,
    borderWidth: borders.hairline,
    borderColor: 'transparent',
  },
  spoken: { fontFamily: fontFamilies.mono, padding: spacing.xs, borderRadius: radii.xs },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  footer: { gap: spacing.xs, paddingBottom: spacing.sm },
  footerButtons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: spacing.xs },
});
