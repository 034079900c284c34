/*
 * Lays out cards, headers, illustrations, a form section and badges with fixed sample texts, so
 * that variants and tones can be compared on one page. Nothing here keeps state. The colours
 * handed on come from the theme and the card widths from the font scale, so the page follows both
 * when they change.
 */
import { StyleSheet, View } from 'react-native';
import { appearance } from '~/phone/appearance';
import {
  Badge,
  Button,
  Card,
  CardContent,
  CardDescription,
  CardFooter,
  CardHeader,
  CardTitle,
  CountBadge,
  FeatureHeader,
  FormSection,
  Input,
  JourneyCard,
  Section,
  StatePill,
  StatusBadge,
} from '~/ui';
import { SafetyIllustration } from '~/ui/brand/SafetyIllustration';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { semanticStates } from '~/ui/theme/tokens';
import { DotBadge, NotificationBadge } from '~/ui/unused/Badges';

/**
 * Stands in for each action: the cards and buttons can be pressed, but nothing happens.
 */
const press = () => {};
/**
 * `Object.keys` returns plain strings, so the list is asserted to be tones and the compiler
 * doesn't compare the names with the tokens. A state added to `semanticStates` appears in both
 * rows of pills without a change here. Each name is also the key of its pill, so the names have to
 * differ.
 */
const TONES = ['primary', 'neutral', ...Object.keys(semanticStates)] as ('primary' | keyof typeof semanticStates)[];

/**
 * The basis of the four journey cards grows with the text, so that large type gets fewer cards in
 * a row instead of narrower ones. In a row 400 wide, two cards at scale 1 need 140 + 8 + 140 = 288
 * and a third would need 436, so two stand side by side. At scale 1.5 the basis is 210, two need
 * 428, and each card gets a row of its own.
 */
export function CardsSection() {
  const { colors } = useTheme();
  const { fontScale } = appearance.useWindow();
  return (
    <Section title="Cards, headers and badges" contentStyle={styles.column}>
      <FeatureHeader
        eyebrow="Learn"
        title="Know your rights"
        description="Short guides in plain words, also without a connection."
        icon="book-outline"
        tone="support"
        stats={[
          { label: 'Videos', value: 4, icon: 'play-outline' },
          { label: 'Quick-Exit', value: 'On' },
        ]}
      />
      {(['default', 'elevated', 'outlined', 'filled'] as const).map((variant) => (
        <Card key={variant} variant={variant} accentColor={colors.primary} onPress={press}>
          <CardHeader>
            <CardTitle>{variant}</CardTitle>
            <CardDescription>What you write here stays on this phone.</CardDescription>
          </CardHeader>
          <CardFooter>
            <Badge variant="success">Saved</Badge>
            <Badge variant="outline">2 files</Badge>
          </CardFooter>
        </Card>
      ))}
      <Card selected accentColor={colors.support} accentPosition="left">
        <CardContent>
          <CardTitle variant="small">Selected, with an accent at the left</CardTitle>
        </CardContent>
      </Card>
      <View style={styles.row}>
        {(['support', 'evidence', 'consent', 'privacy'] as const).map((tone) => (
          <View key={tone} style={[styles.half, { flexBasis: 140 * fontScale }]}>
            <JourneyCard
              title="Report what happened"
              description="In private, at your pace."
              icon="create-outline"
              tone={tone}
              accessibilityLabel={`Open ${tone}`}
              infoLabel={`About ${tone}`}
              onPress={press}
              onInfoPress={press}
            />
          </View>
        ))}
      </View>
      <JourneyCard
        row
        title="Find help near you"
        description="Clinics, shelters and legal aid."
        icon="heart-outline"
        tone="support"
        accessibilityLabel="Open help"
        infoLabel="About help"
        onPress={press}
        onInfoPress={press}
      />
      <View style={styles.row}>
        {(['journey', 'support', 'evidence', 'learn'] as const).map((kind) => (
          <SafetyIllustration key={kind} kind={kind} size={88} />
        ))}
      </View>
      <FormSection
        title="Contact"
        description="Only if you want to be reached."
        required
        errorMessage="Add a number or an e-mail address."
        footer={<Button title="Save" size="sm" onPress={press} />}
      >
        <Input label="Phone number" keyboardType="phone-pad" />
      </FormSection>
      <View style={styles.row}>
        {(['default', 'secondary', 'destructive', 'success', 'warning', 'info', 'outline'] as const).map((variant) => (
          <Badge key={variant} variant={variant}>
            {variant}
          </Badge>
        ))}
        <Badge size="sm">small</Badge>
        <Badge size="lg">large</Badge>
        <StatusBadge status="pending" />
        <CountBadge count={120} />
        <DotBadge variant="destructive" />
        <NotificationBadge count={3} variant="destructive" size="sm">
          <Icon name="notifications-outline" size={28} color={colors.foreground} />
        </NotificationBadge>
      </View>
      <View style={styles.row}>
        {TONES.map((tone) => (
          <StatePill key={tone} label={tone} tone={tone} icon="ellipse-outline" />
        ))}
      </View>
      <View style={styles.row}>
        {TONES.map((tone) => (
          <StatePill key={tone} label={tone} tone={tone} emphasized size="sm" />
        ))}
      </View>
    </Section>
  );
}

/**
 * `half` only lets a card grow into the room left in its row; its basis is set where it is drawn,
 * since it depends on the font scale. Without `flexWrap` the rows couldn't break, and the larger
 * basis would have no use.
 */
const styles = StyleSheet.create({
  column: { gap: 12 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  half: { flexGrow: 1 },
});
