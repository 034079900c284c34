/*
 * Shows the rows of the kit with fixed sample content: list rows, evidence, providers, the
 * timeline of a case and a summary of consent. It holds no state and reads none, so it looks the
 * same each time under the same theme. Full and sparse versions stand next to each other, to show
 * how a row looks when its optional parts are left out.
 */
import { StyleSheet } from 'react-native';
import { CaseTimelineItem, ConsentSummary, EvidenceRow, ListRow, ProviderRow, Section } from '~/ui';

/**
 * Does nothing, and is made once outside the component so that rows get the same function on each
 * render.
 */
const press = () => {};

export function RowsSection() {
  // The three timeline items differ in status: complete, current, and none given, which leaves the
  // choice to the item's default. The consent summary has one item that is included and one that
  // is not, so both forms can be compared.
  return (
    <Section title="Rows" contentStyle={styles.column}>
      <ListRow title="Language" meta="English" leadingIcon="language-outline" onPress={press} />
      <ListRow
        title="A row with a title that needs more than one line on a small phone"
        description="And a description under it."
        leadingIcon="time-outline"
        tone="support"
        selected
        onPress={press}
      />
      <ListRow title="Not available" description="Pressing it does nothing." disabled onPress={press} />
      <EvidenceRow
        title="Photo of the number plate"
        kind="Photo"
        status="processing"
        detail="Faces are being covered."
        timestampLabel="17:45"
        privacyLabels={['No location', 'Faces covered', 'Never shown']}
        onPress={press}
      />
      <EvidenceRow title="Voice note" kind="Audio" status="local" onPress={press} />
      <ProviderRow
        name="Women's health centre"
        serviceType="Medical care"
        description="Free care after an assault, day and night."
        distanceLabel="1.2 km"
        availabilityLabel="Open now"
        verified
        cached
        onPress={press}
      />
      <CaseTimelineItem title="Report received" timestampLabel="Monday, 9:12" status="complete" />
      <CaseTimelineItem
        title="Someone is reading it"
        description="You hear from them within two days."
        status="current"
      />
      <CaseTimelineItem title="First call" />
      <ConsentSummary
        pathwayLabel="Referral"
        recipientLabel="the health centre"
        retentionNote="They keep it for 30 days."
        items={[
          { id: 'a', label: 'What happened', description: 'Your own words', included: true },
          { id: 'b', label: 'Your name', included: false },
        ]}
      />
    </Section>
  );
}

const styles = StyleSheet.create({ column: { gap: 12 } });
