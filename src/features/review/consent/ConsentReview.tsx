// Everything a person reads before agreeing, and the checkbox to agree.
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { IncidentStep, ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasOtherWordsInStatement } from '~/features/drafts/record/ownWords';
import { formatEscalationTagLabel } from '~/features/support/packet/escalationPacket';
import { CONFIRMATION_COPY, CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { DRAFT_OVERVIEW_COPY } from '~/i18n/reportCopy';
import { Badge, Button, Card, CardContent, Checkbox, Chip, SectionHeader, StatusBanner, TitledCard } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';
import { useCall } from '../referral/useCall';
import { ConsentRow } from './ConsentRow';
import type { ConsentSummaryRow } from './consentRow';
import type { ConsentEditAction, PathwayConsentSummary } from './consentSummary';
import { EditActions, REPORT_EDIT_ACTIONS } from './EditActions';
import { PartnerReviewCard } from './PartnerReviewCard';
import { needsPathwayConsentTick } from './reviewPathway';
import type { ConsentGate } from './useConsentGate';

/**
 * gate carries the live side (the draft, the tick, the partner and the handlers), while summary
 * carries texts, rows and the result of validation. Nothing is stored in this component: taps go
 * back through the functions of gate, and new props bring the result.
 */
type ConsentReviewProps = {
  gate: ConsentGate;
  summary: PathwayConsentSummary;
  /** How often the person wanted to go on although something is missing. */
  timesMissed: number;
  /**
   * Puts a BroughtIntoView with isStart at the top of the agreement block. It has no effect while
   * that block is not drawn, which is the case when no tick is needed and validation.valid is
   * true.
   */
  opensAtAgreement: boolean;
};

/** Everything stands before the agreement: nobody agrees to what comes later. */
export function ConsentReview({ gate, summary, timesMissed, opensAtAgreement }: ConsentReviewProps) {
  const { colors } = useTheme();
  // The draft can be null. The warning about other words, the statement button, the tags and the
  // partner part are then left out, while the rows, the notices and the edit buttons still come
  // from summary.
  const { draft, pathway, isTicked, navigateToEditRoute } = gate;
  const { validation, consentStatement } = summary;
  // Two conditions have to hold: the pathway needs a tick, and the partner is not out of reach. In
  // the second case PartnerPart offers a call instead, so a checkbox here would ask for agreement
  // to something that can't go ahead now.
  const hasTick = needsPathwayConsentTick(pathway) && !gate.partner.outOfReach;
  // A failed validation comes before a missing tick. For example, with validation.valid false and
  // the box unticked, BroughtIntoView gets validation.message; once the details are complete, it
  // gets the message that consent is required. Both texts belong to one block, so a single
  // sentence has to stand for it.
  const missing = validation.valid ? CONFIRMATION_COPY.consentRequired.message : validation.message;
  return (
    <>
      <SectionHeader title={summary.checklistTitle} />
      <Rows rows={summary.checklistItems} />
      {draft && hasOtherWordsInStatement(draft) && (
        <StatusBanner tone="warning" icon="alert-circle-outline" {...COPY.otherWords} />
      )}
      {draft && (
        <Button
          title={DRAFT_OVERVIEW_COPY.statement}
          accessibilityHint={DRAFT_OVERVIEW_COPY.statementHint}
          variant="outline"
          fullWidth
          onPress={gate.readStatement}
        />
      )}
      {draft && <ContextTags draft={draft} />}
      <HowItWorks rows={summary.keyPoints} />
      {summary.redactionChips && (
        <Redaction
          chips={summary.redactionChips}
          limit={summary.redactionLimit}
          action={summary.redactionAction}
          onEdit={navigateToEditRoute}
        />
      )}
      <EditActions
        actions={onePerRoute([...REPORT_EDIT_ACTIONS, ...summary.editActions])}
        onEdit={navigateToEditRoute}
      />
      <Alert variant="warning">
        <AlertTitle>{summary.retentionNoticeTitle}</AlertTitle>
        <AlertDescription>{summary.retentionNotice}</AlertDescription>
      </Alert>
      {draft && !gate.waitsForPartner && <PartnerPart draft={draft} gate={gate} sends={summary.sends} />}
      {(hasTick || !validation.valid) && (
        <BroughtIntoView asked={timesMissed} says={missing}>
          <View style={styles.missing}>
            {opensAtAgreement && (
              <View style={styles.start}>
                <BroughtIntoView isStart />
              </View>
            )}
            {!validation.valid && (
              <>
                <AppText type="bodyMedium" tone="destructive">
                  {validation.message}
                </AppText>
                <Button
                  title={validation.actionLabel}
                  variant="outline"
                  onPress={() => navigateToEditRoute(validation.actionRoute)}
                />
              </>
            )}
            {hasTick && (
              <View
                style={[
                  styles.tick,
                  { backgroundColor: colors.surface, borderColor: isTicked ? colors.primary : colors.border },
                ]}
              >
                <Checkbox
                  checked={isTicked}
                  onCheckedChange={gate.setTicked}
                  label={consentStatement}
                  accessibilityHint={COPY.tickHint}
                />
              </View>
            )}
          </View>
        </BroughtIntoView>
      )}
    </>
  );
}

/** What the partner gets, or that the partner can't get it now. */
function PartnerPart({
  draft,
  gate: { partner, declineSharing },
  sends,
}: {
  draft: ReportDraft;
  gate: ConsentGate;
  sends: PathwayConsentSummary['sends'];
}) {
  const call = useCall();
  const { requested, sharesWith, outOfReach } = partner;
  const { displayPhone, phoneNumbers } = PRIMARY_KENYA_GBV_CONTACT;
  // Tested before requested, so the call banner appears whatever else partner holds. ConsentReview
  // hides the checkbox on the same field; change both together, or the tick could stand beside
  // this banner.
  if (outOfReach) {
    return (
      <StatusBanner
        tone="support"
        icon="call-outline"
        {...CONFIRMATION_COPY.outOfReach(outOfReach, displayPhone)}
        actionLabel={COPY.partner.call(displayPhone)}
        onAction={() => void call(phoneNumbers[0])}
      />
    );
  }
  // No partner was asked for, so there is nothing to show. The lines below rely on this return,
  // since they read partnerStableId from requested.
  if (!requested) return null;
  const { partnerStableId } = requested;
  // With sharesWith set, the person gets the full card. The spread hands over kind and
  // callbackNumber; the props written after it win over fields of the same name in partner, so
  // their order matters.
  if (sharesWith) {
    return (
      <PartnerReviewCard
        {...partner}
        draft={draft}
        partnerStableId={partnerStableId}
        onDecline={() => void declineSharing()}
      />
    );
  }
  // Reached when a partner is requested but sharesWith is empty. The notice then depends on sends:
  // 'nothing' gives the sentence with the partner's short name, and any other value gives the
  // partner's own unavailableNotice.
  const { review, partnerShortName } = getPartnerSharingCopyFor(partnerStableId);
  return (
    <Alert variant="info">
      <AlertDescription>
        {sends === 'nothing' ? COPY.partner.notNow(partnerShortName) : review.unavailableNotice}
      </AlertDescription>
    </Alert>
  );
}

/**
 * Keeps the first action for each route and drops later ones. ConsentReview puts
 * REPORT_EDIT_ACTIONS in front, so if summary.editActions also holds one for 'WhereWhen',
 * findIndex returns 1 for both, the later index differs from it, and the label of the report's own
 * action stays.
 */
function onePerRoute(actions: readonly ConsentEditAction[]): ConsentEditAction[] {
  return actions.filter(({ route }, index) => actions.findIndex((other) => other.route === route) === index);
}

/**
 * Rows are keyed by label, so labels have to differ within one list. The key also ties the open or
 * closed state of a ConsentRow to its label: a row whose label changes starts closed again.
 */
function Rows({ rows }: { rows: readonly ConsentSummaryRow[] }) {
  return (
    <Card variant="outlined">
      <CardContent style={styles.rows}>
        {rows.map((row) => (
          <ConsentRow key={row.label} {...row} />
        ))}
      </CardContent>
    </Card>
  );
}

/**
 * The defaults stand in for lists that are undefined. They don't cover null, which would make the
 * spread below throw.
 */
function ContextTags({
  draft: { selectedTags = [], acceptedSuggestions = [], customTags = [] },
}: {
  draft: ReportDraft;
}) {
  // Labels are made before the Set removes duplicates, so two different tags with the same label
  // give one chip. That also keeps the chip keys unique. A tag that is both selected and accepted
  // as a suggestion therefore shows once, at its first position.
  const tags = [...new Set([...selectedTags, ...acceptedSuggestions, ...customTags].map(formatEscalationTagLabel))];
  return (
    <TitledCard variant="outlined" title={COPY.contextTags} contentStyle={styles.chips}>
      {tags.length === 0 && (
        <AppText type="bodySmall" tone="textSecondary">
          {COPY.noContextTags}
        </AppText>
      )}
      {tags.map((tag) => (
        <Chip key={tag} label={tag} />
      ))}
    </TitledCard>
  );
}

function HowItWorks({ rows }: { rows: readonly ConsentSummaryRow[] }) {
  const { colors } = useTheme();
  // Closed at first. Closing removes Rows from the tree, so details that were opened in a single
  // row are closed again when the section is reopened.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Card
        variant="outlined"
        onPress={() => setOpen(!isOpen)}
        accessibilityLabel={COPY.howItWorks}
        accessibilityHint={COPY.howItWorksHint}
        accessibilityState={{ expanded: isOpen }}
      >
        <CardContent style={styles.header}>
          <AppText type="titleSmall" style={styles.grow}>
            {COPY.howItWorks}
          </AppText>
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={20} color={colors.textSecondary} />
        </CardContent>
      </Card>
      {isOpen && <Rows rows={rows} />}
    </>
  );
}

/**
 * Drawn whenever summary.redactionChips exists; an empty list still gives the card, just without
 * badges. The chip text is the key, so texts must not repeat. limit and action are independent of
 * each other, and each is left out when missing.
 */
function Redaction({
  chips,
  limit,
  action,
  onEdit,
}: {
  chips: readonly string[];
  limit?: string;
  action?: ConsentEditAction;
  onEdit: (route: IncidentStep) => void;
}) {
  return (
    <TitledCard variant="outlined" title={COPY.redaction} contentStyle={styles.chips}>
      {chips.map((chip) => (
        <Badge key={chip} variant="secondary">
          {chip}
        </Badge>
      ))}
      {limit && <AppText type="bodyMedium">{limit}</AppText>}
      {action && <Button title={action.label} variant="ghost" size="sm" onPress={() => onEdit(action.route)} />}
    </TitledCard>
  );
}

/**
 * start is positioned absolutely so that the marker for the start of the agreement takes no room:
 * the message or checkbox below it stays where it would be without the marker.
 */
const styles = StyleSheet.create({
  rows: { gap: spacing.md },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  grow: { flex: 1 },
  missing: { gap: spacing.xs },
  start: { position: 'absolute', top: 0 },
  tick: { padding: spacing.sm, borderWidth: borders.emphasized, borderRadius: radii.card },
});
