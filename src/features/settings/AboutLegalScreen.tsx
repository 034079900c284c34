/*
 * Shows what the app is for, its legal documents, the support contact and the age of its catalog
 * lists. Texts and links come from constants, so the screen is complete at once; only the catalog
 * dates are loaded, and they fill in when the answer arrives. Links go through one opener, which
 * turns a failure into a toast. The small components below share the styles at the end, so a
 * change there shows in several cards.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type CatalogInfo, getCatalogInfo } from '~/features/support/directory/catalogLists';
import { ABOUT_COPY as COPY } from '~/i18n/aboutCopy';
import { LEGAL_LINKS, SUPPORT_CONTACT_EMAIL } from '~/i18n/buildFacts';
import { device } from '~/phone/device';
import { links } from '~/phone/links';
import { Badge, Card, CardContent, CardTitle, FeatureHeader, SettingsTemplate, useToast } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { breakAddress } from '~/ui/text/breakAddress';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';

export function AboutLegalScreen() {
  const { show } = useToast();
  const info = useCatalogInfo();
  // Without a version the header gets an empty list of stats instead of a stat without a value.
  const version = device.appVersion();

  // Returns a handler, so `open(url)` in the markup opens nothing while rendering. The rejection
  // is caught here because a press handler has nobody waiting for its promise.
  const open = (url: string) => () =>
    void links
      .open(url)
      .catch(() => show({ title: COPY.linkFailedTitle, message: COPY.linkFailedMessage, variant: 'info' }));

  return (
    <SettingsTemplate scrollContentStyle={styles.content}>
      <FeatureHeader
        icon="information-circle-outline"
        tone="privacy"
        eyebrow={COPY.eyebrow}
        title={COPY.title}
        description={COPY.description}
        stats={version ? [{ label: COPY.versionLabel, value: version, icon: 'information-circle-outline' }] : []}
      />
      <AboutCard icon="lock-closed-outline" title={COPY.purposeTitle} badge={COPY.purposeBadge}>
        <AppText type="bodyMedium" tone="textSecondary">
          {COPY.purpose}
        </AppText>
      </AboutCard>
      <AboutCard icon="scale-outline" title={COPY.noticesTitle}>
        <AppText type="bodyMedium" tone="textSecondary">
          {COPY.notices}
        </AppText>
        <View style={styles.links}>
          <LinkButton icon="document-text-outline" text={COPY.terms} onPress={open(LEGAL_LINKS.terms)} />
          <LinkButton icon="shield-outline" text={COPY.privacy} onPress={open(LEGAL_LINKS.privacy)} />
        </View>
      </AboutCard>
      <AboutCard icon="mail-outline" title={COPY.supportTitle}>
        <LinkButton
          icon="mail-outline"
          text={SUPPORT_CONTACT_EMAIL}
          label={`${COPY.supportLabel}: ${SUPPORT_CONTACT_EMAIL}`}
          onPress={open(`mailto:${SUPPORT_CONTACT_EMAIL}`)}
        />
      </AboutCard>
      <AboutCard icon="sync-outline" title={COPY.catalogTitle}>
        <CatalogDate icon="people-outline" label={COPY.providers} date={info?.providersLastUpdated} />
        <CatalogDate icon="pricetags-outline" label={COPY.legalTags} date={info?.legalTagsLastUpdated} />
        <CatalogDate icon="book-outline" label={COPY.tips} date={info?.tipsLastUpdated} />
      </AboutCard>
    </SettingsTemplate>
  );
}

/** Until the answer is known, every list counts as built in. */
function useCatalogInfo(): CatalogInfo | null {
  // `null` stands both for "not answered yet" and for "failed": either way the dates below are
  // undefined and `CatalogDate` shows its bundled text.
  const [info, setInfo] = useState<CatalogInfo | null>(null);
  useEffect(() => {
    // Belongs to this one run of the effect. The request can't be called back, so an answer that
    // comes after the cleanup is dropped by this flag.
    let isShown = true;
    // The second handler swallows a failed lookup on purpose of the fallback: `info` stays `null`,
    // and no rejection is left unhandled.
    getCatalogInfo().then(
      (found) => isShown && setInfo(found),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, []);
  return info;
}

type AboutCardProps = { icon: IconName; title: string; badge?: string; children: ReactNode };

/**
 * The title takes the width that is left, which puts a badge at the end of the line. Without
 * `badge` the line holds only icon and title.
 */
function AboutCard({ icon, title, badge, children }: AboutCardProps) {
  const { colors } = useTheme();
  return (
    <Card variant="outlined">
      <CardContent style={styles.card}>
        <View style={styles.line}>
          <Icon name={icon} size={20} color={colors.primary} />
          <CardTitle style={styles.title}>{title}</CardTitle>
          {badge && (
            <Badge variant="info" size="sm">
              {badge}
            </Badge>
          )}
        </View>
        {children}
      </CardContent>
    </Card>
  );
}

type LinkButtonProps = { icon: IconName; text: string; label?: string; onPress: () => void };

/**
 * Only the visible text goes through `breakAddress`; a screen reader gets `label`, which is the
 * unchanged `text` unless the caller gives another. The support link does, so that the address is
 * announced together with what it is for.
 */
function LinkButton({ icon, text, label = text, onPress }: LinkButtonProps) {
  const { colors } = useTheme();
  return (
    <Touchable accessibilityRole="link" accessibilityLabel={label} onPress={onPress} style={styles.link}>
      <Icon name={icon} size={18} color={colors.primary} />
      <AppText type="labelLarge" tone="primary" style={styles.linkText}>
        {breakAddress(text)}
      </AppText>
    </Touchable>
  );
}

function CatalogDate({ icon, label, date }: { icon: IconName; label: string; date?: string | Date | null }) {
  const { colors } = useTheme();
  // A missing, `null` or empty date stays falsy here, and the bundled text is shown in its place.
  // `undefined` as the locale means the device's own: 5 January 2026 reads "Jan 5, 2026" in
  // American English.
  const day = date && new Date(date).toLocaleDateString(undefined, { month: 'short', day: 'numeric', year: 'numeric' });
  return (
    <View style={styles.line}>
      <Icon name={icon} size={18} color={colors.textSecondary} />
      <AppText type="bodyMedium" style={styles.title}>
        {label}
      </AppText>
      <AppText type="bodyMedium" tone="textSecondary">
        {day || COPY.bundled}
      </AppText>
    </View>
  );
}

/**
 * `title` serves the card headings and the labels of the catalog lines alike; its `flex: 1` pushes
 * badge and date to the end. In `link`, the minimum width and height keep short texts easy to hit,
 * while `maxWidth` with the shrinking `linkText` makes a long address wrap inside the card instead
 * of running out of it.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.md, paddingVertical: spacing.md },
  card: { gap: spacing.sm, paddingVertical: spacing.md },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.sm },
  title: { flex: 1, marginBottom: 0 },
  links: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md },
  link: {
    maxWidth: '100%',
    minWidth: touchTargets.minimum,
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xs,
  },
  linkText: { flexShrink: 1, minWidth: 0, textDecorationLine: 'underline' },
});
