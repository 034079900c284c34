// Every part of the kit on one page, to look at and to test. The address sets what is seen:
//
//   /?gallery                        everything
//   /?gallery=buttons,rows           only these sections
//   &mode=dark &style=classic        light, dark or highContrast; warm or classic
//   &fontScale=2                     type as a phone set to large text shows it
import { type ReactNode, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { NOTHING_TO_SEND, OnlineStatusContext } from '~/core/onlineStatus';
import { normalizeThemePreference, normalizeVisualStyle } from '~/core/storage/appearancePreferences';
import { launch } from '~/phone/launch';
import { ToastProvider } from '~/ui';
import { BrandBar } from '~/ui/brand/BrandBar';
import { AppearanceControl } from '~/ui/panels/AppearanceControl';
import { fonts } from '~/ui/theme/fonts';
import { SimpleThemeProvider, useTheme } from '~/ui/theme/ThemeProvider';
import { layout, spacing } from '~/ui/theme/tokens';
import { BrandSection } from './BrandSection';
import { ButtonsSection } from './ButtonsSection';
import { CardsSection } from './CardsSection';
import { ChoicesSection } from './ChoicesSection';
import { FieldsSection } from './FieldsSection';
import { FramesSection } from './FramesSection';
import { PanelsSection } from './PanelsSection';
import { RowsSection } from './RowsSection';
import { StatesSection } from './StatesSection';
import { ToastsSection } from './ToastsSection';

/**
 * The keys are the names that the address accepts, and their order here is the order on the page:
 * "?gallery=rows,buttons" still shows the buttons first. A new section has to be added here to be
 * seen at all.
 */
const SECTIONS: Record<string, () => ReactNode> = {
  brand: BrandSection,
  buttons: ButtonsSection,
  cards: CardsSection,
  choices: ChoicesSection,
  fields: FieldsSection,
  frames: FramesSection,
  panels: PanelsSection,
  rows: RowsSection,
  states: StatesSection,
  toasts: ToastsSection,
};

/**
 * Read once when the module loads, so a change of the address counts only after the page is loaded
 * again.
 */
const address = new URLSearchParams(location.search);
/**
 * An empty list means everything. A bare "?gallery" gives '', which splits into [''] and is
 * filtered to []; "buttons,,rows" gives two names. Names are compared as written, so "Buttons"
 * matches no section.
 */
const asked = address.get('gallery')?.split(',').filter(Boolean) ?? [];

/**
 * Waits for the fonts, then sets up what the sections rely on: safe area, theme, online status and
 * toasts. Page is a component of its own because useTheme has to be called below the theme
 * provider.
 */
export function Gallery() {
  const [isFontReady, setFontReady] = useState(false);
  useEffect(() => {
    // A font that fails counts as ready.
    void launch.loadFonts(fonts).then(() => setFontReady(true));
  }, []);
  // Drawing nothing until then keeps text from showing first in a substitute typeface, which would
  // spoil a picture taken early.
  if (!isFontReady) return null;
  return (
    <SafeAreaProvider>
      <SimpleThemeProvider>
        <OnlineStatusContext value={NOTHING_TO_SEND}>
          <ToastProvider>
            <Page />
          </ToastProvider>
        </OnlineStatusContext>
      </SimpleThemeProvider>
    </SafeAreaProvider>
  );
}

function Page() {
  const { colors, isThemeHydrated, setTheme, setVisualStyle } = useTheme();
  const [isDressed, setDressed] = useState(false);
  // Puts the mode and style from the address into the theme. The checks with has() matter: without
  // them a missing parameter would be normalized from null and set over the current preference.
  useEffect(() => {
    // An effect may return only a cleanup function, not a promise, so the asynchronous work sits
    // in a function of its own.
    const dress = async () => {
      if (address.has('mode')) await setTheme(normalizeThemePreference(address.get('mode')));
      if (address.has('style')) await setVisualStyle(normalizeVisualStyle(address.get('style')));
      // Set last, after both changes have been awaited, so the page doesn't appear in one look and
      // then switch to another.
      setDressed(true);
    };
    void dress();
  }, [setTheme, setVisualStyle]);
  // Both have to be true, in whichever order they come: the theme has its own starting values, and
  // the address has been applied on top.
  if (!isThemeHydrated || !isDressed) return null;
  return (
    <ScrollView
      role="main"
      style={{ backgroundColor: colors.canvas }}
      contentContainerStyle={styles.page}
      testID="gallery"
    >
      <BrandBar />
      <View style={styles.sections}>
        <AppearanceControl />
        {Object.entries(SECTIONS).map(
          ([name, Section]) => (asked.length === 0 || asked.includes(name)) && <Section key={name} />,
        )}
      </View>
    </ScrollView>
  );
}

/**
 * The page fills a phone and stops growing at 840: a window 1200 wide leaves 180 free on each
 * side.
 */
const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 840, alignSelf: 'center', paddingBottom: spacing.massive },
  sections: { gap: spacing.xxl, paddingHorizontal: layout.screenGutter },
});
