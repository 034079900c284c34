/*
 * Shows what would reach a partner organisation, next to the sentences the person agrees to.
 * PartnerReviewCard gathers the texts for the partner and passes a draft to PartnerPreview, which
 * builds the packet from it and lists its fields and evidence. A callback number decides about
 * both halves: without one, the draft goes through withoutCall first, and the callback sentences
 * are left out. Declining is handed to the caller.
 */
import { StyleSheet, View } from 'react-native';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { withoutCall } from '~/features/drafts/record/partnerSharing';
import { wordFor } from '~/features/drafts/record/reportWords';
import { shouldIncludeReferralBrief } from '~/features/support/directory/referralSelection';
import { buildDorvaPacket } from '~/features/support/packet/escalationPacket';
import {
  buildPartnerCallbackParagraphs,
  buildPartnerConsentParagraphs,
  getPartnerAgreementSentences,
} from '~/features/support/partners/partnerConsentTexts';
import { CONSENT_GATE_COPY } from '~/i18n/consentCopy';
import { REDACTION_LIMIT } from '~/i18n/escalationCopy';
import { formatKenyanMobileForDisplay } from '~/i18n/kenyanMobile';
import { Button, Card, CardContent, CardHeader, CardTitle } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import type { PartnerOnReview } from './partnerOnReview';

const COPY = CONSENT_GATE_COPY.partner;

/** Shows everything that a partner organisation gets, and what the person agrees to with it. */
export function PartnerReviewCard({
  draft,
  partnerStableId,
  kind,
  callbackNumber,
  onDecline,
}: {
  draft: ReportDraft;
  partnerStableId: string;
  /**
   * The card changes nothing itself when sharing is turned off; it disappears when the caller
   * passes on the new state.
   */
  onDecline: () => void;
} & Pick<PartnerOnReview, 'kind' | 'callbackNumber'>) {
  const { review, partnerShortName } = getPartnerSharingCopyFor(partnerStableId);
  const agreement = getPartnerAgreementSentences(callbackNumber, partnerStableId);
  // A draft without escalationData, which a referral can be, is described with the 'light' level.
  const redactionLabel = wordFor('redaction', draft.escalationData?.redactionLevel ?? 'light');

  // Preview and agreement must speak of the same thing. That is why the draft loses its call here
  // when there is no callbackNumber, instead of showing a wish for a call that the sentences below
  // don't mention. The paragraphs are keyed by their text, so no two in one list may be equal.
  return (
    <Card variant="elevated">
      <CardHeader>
        <CardTitle variant="small">{review.cardTitle}</CardTitle>
      </CardHeader>
      <CardContent style={styles.content}>
        {buildPartnerConsentParagraphs({ pathway: kind, redactionLabel, partnerStableId }).map((text) => (
          <AppText key={text} type="bodySmall" tone="textSecondary">
            {text}
          </AppText>
        ))}
        <PartnerPreview
          draft={callbackNumber ? draft : withoutCall(draft)}
          kind={kind}
          partnerName={partnerShortName}
          canCall={callbackNumber !== undefined}
        />
        <AppText type="bodySmall" style={styles.strong}>
          {agreement.followUp}
        </AppText>
        {callbackNumber && (
          <>
            <AppText type="bodySmall" style={styles.strong}>
              {`${review.callbackNumberLabel}: ${formatKenyanMobileForDisplay(callbackNumber)}`}
            </AppText>
            {buildPartnerCallbackParagraphs(partnerStableId).map((text) => (
              <AppText key={text} type="bodySmall" tone="textSecondary">
                {text}
              </AppText>
            ))}
            <AppText type="bodySmall" style={styles.strong}>
              {agreement.callback}
            </AppText>
          </>
        )}
        <Button title={review.turnOff} variant="ghost" size="sm" onPress={onDecline} />
      </CardContent>
    </Card>
  );
}

/**
 * Reads the draft it is given and not the one in the gate, so whatever the caller removed is
 * missing from the preview too.
 */
function PartnerPreview({
  draft,
  kind,
  partnerName,
  canCall,
}: {
  draft: ReportDraft;
  kind: 'referral' | 'escalate';
  partnerName: string;
  canCall: boolean;
}) {
  const { colors } = useTheme();
  // The pathway goes into the packet, so the same draft can give another preview for a referral
  // than for an escalation.
  const { contact, content, evidenceManifest, redactionLevel } = buildDorvaPacket(draft, { pathway: kind });
  // An escalation counts as having details in any case; a referral does so if
  // shouldIncludeReferralBrief says so. Without them the card says that they are left out, and the
  // note on the limits of redaction is dropped, as it also is at level 'none'.
  const hasDetails = kind === 'escalate' || shouldIncludeReferralBrief(draft);
  // Puts the contact label beside the content so that one loop over COPY.fields can show both. The
  // order of COPY.fields is the order on screen, and a field without an entry there is not listed.
  const values = { contact: contact.label, ...content };
  return (
    <View
      role="group"
      accessibilityLabel={COPY.previewLabel(partnerName)}
      style={[styles.preview, { backgroundColor: colors.surfaceAlt }]}
    >
      <AppText accessibilityRole="header" type="titleSmall">
        {COPY.preview(partnerName)}
      </AppText>
      {!canCall && (
        <AppText type="bodySmall" style={styles.strong}>
          {COPY.withoutNumber(partnerName)}
        </AppText>
      )}
      {!hasDetails && (
        <AppText type="bodySmall" style={styles.strong}>
          {COPY.withoutDetails(partnerName)}
        </AppText>
      )}
      {hasDetails && redactionLevel !== 'none' && <AppText type="bodySmall">{REDACTION_LIMIT}</AppText>}
      {(Object.keys(COPY.fields) as (keyof typeof COPY.fields)[]).map((field) => {
        // Brings single values, lists and missing values into one form: 'a' gives 'a', ['a', 'b']
        // gives 'a, b', and undefined gives an empty string, for which no line is drawn.
        const value = [values[field] ?? []].flat().join(', ');
        return (
          value && (
            <AppText key={field} type="bodySmall">
              <AppText style={styles.strong}>{`${COPY.fields[field]}: `}</AppText>
              {value}
            </AppText>
          )
        );
      })}
      <AppText accessibilityRole="header" type="titleSmall">
        {COPY.evidence}
      </AppText>
      {evidenceManifest.length === 0 && <AppText type="bodySmall">{COPY.noEvidence}</AppText>}
      {evidenceManifest.map(({ id, label, description, transcript }) => (
        <AppText key={id} type="bodySmall">
          {[label, description, transcript].filter(Boolean).join('\n')}
        </AppText>
      ))}
      <AppText type="bodySmall">{COPY.notShared(partnerName)}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
  strong: { fontWeight: '700' },
  preview: { gap: spacing.xs, padding: spacing.sm, borderRadius: radii.sm },
});
