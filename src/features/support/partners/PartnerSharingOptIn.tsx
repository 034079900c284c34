/*
 * Draws a card on which a person turns sharing with one partner on and, once it is on, reads the
 * consent wording and may ask for a call-back. The card holds no state of its own: the two choice
 * switches and the phone field each build a complete new form value and pass it to onChange, and
 * the parent hands it back through value. The details switch reports separately, through
 * details.onChange. Turning a switch on records no agreement; withPartnerConsentAgreement stamps
 * that later on the stored record.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { DORVA_PARTNER_STABLE_ID, getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { PartnerPathway } from '~/data/partnerProviders';
import { MAX_CALLBACK_INPUT_LENGTH } from '~/i18n/kenyanMobile';
import { PARTNER_REFERRAL_COPY as COPY } from '~/i18n/partnerCopy';
import { Input, Switch, TitledCard } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import type { PartnerSharingFormState } from './partnerChoice';
import { buildPartnerConsentParagraphs, getPartnerAgreementSentences } from './partnerConsentTexts';

type Props = {
  pathway: PartnerPathway;
  /**
   * Left out, it means DORVA. The default is set once, where the props are taken apart, so the
   * copy, the agreement sentences and the consent paragraphs speak of the same partner.
   */
  partnerStableId?: string;
  value: PartnerSharingFormState;
  /**
   * Gets the whole state, not a patch. Turning sharing off also clears callbackRequested but
   * leaves phoneInput, so turning it on again brings back the typed number without the wish for a
   * call.
   */
  onChange: (value: PartnerSharingFormState) => void;
  /**
   * False hides the call-back part but does not reset value.callbackRequested;
   * buildPartnerSharingChoice drops that wish when the availability it is given has no call-back.
   */
  callbackAvailable: boolean;
  /** The level of redaction, such as "Light". */
  redactionLabel?: string;
  /**
   * Shown at the phone field, which exists only while sharing and the call-back are both on and
   * available. It also moves asked from 0 to 1; replacing one message by another leaves it at 1.
   */
  phoneError?: string;
  /** Nothing can be sent without it. */
  isNeeded?: boolean;
  /** Whether a referral takes the report's details along. */
  details?: { included: boolean; onChange: (included: boolean) => void };
  style?: StyleProp<ViewStyle>;
};

/**
 * Lets a person share a report with one partner organisation after reading what that means. The screen that uses it
 * stores the answers.
 */
export function PartnerSharingOptIn({
  pathway,
  partnerStableId = DORVA_PARTNER_STABLE_ID,
  value,
  onChange,
  callbackAvailable,
  redactionLabel,
  phoneError,
  isNeeded = false,
  details,
  style,
}: Props) {
  const { optIn, consent, partnerShortName } = getPartnerSharingCopyFor(partnerStableId);
  const title = isNeeded ? COPY.cardTitle(partnerShortName) : optIn.cardTitle;
  const hint = isNeeded ? COPY.hint(partnerShortName) : optIn.toggleHint;
  // The call-back sentence depends on the number as typed so far: "12" cannot be normalised and
  // gives null, while "0712 345 678" gives a sentence that names the number. The follow-up
  // sentence is there in either case.
  const agreement = getPartnerAgreementSentences(value.phoneInput, partnerStableId);

  // In the sharing switch, the new fields must come after the spread of value, or the old ones
  // would win. The consent paragraphs use their own text as React key, so the paragraphs of one
  // partner have to differ from each other.
  return (
    <TitledCard variant="elevated" style={style} title={title} description={hint} contentStyle={styles.content}>
      <Switch
        value={value.requested}
        onValueChange={(requested) =>
          onChange({ ...value, requested, callbackRequested: requested && value.callbackRequested })
        }
        label={optIn.toggleLabel}
        description={agreement.followUp}
        accessibilityLabel={optIn.toggleLabel}
        accessibilityHint={`${agreement.followUp} ${hint}`}
      />
      {value.requested && (
        <>
          {details && (
            <Switch
              value={details.included}
              onValueChange={details.onChange}
              label={COPY.details}
              description={COPY.detailsHint(partnerShortName)}
            />
          )}
          <AppText accessibilityRole="header" type="titleSmall">
            {consent.title}
          </AppText>
          {buildPartnerConsentParagraphs({ pathway, redactionLabel, partnerStableId }).map((text) => (
            <AppText key={text} type="bodySmall" tone="textSecondary">
              {text}
            </AppText>
          ))}
          {callbackAvailable && (
            <CallbackChoice
              partnerStableId={partnerStableId}
              value={value}
              onChange={onChange}
              agreement={agreement.callback}
              phoneError={phoneError}
            />
          )}
        </>
      )}
    </TitledCard>
  );
}

/**
 * Edits the same form value as the card, changing either callbackRequested or phoneInput and
 * spreading the rest. As long as agreement is null, the switch goes without a description and its
 * accessibility hint is the toggle hint alone.
 */
function CallbackChoice({
  partnerStableId,
  value,
  onChange,
  agreement,
  phoneError,
}: Pick<Props, 'partnerStableId' | 'value' | 'onChange' | 'phoneError'> & { agreement: string | null }) {
  const { callback } = getPartnerSharingCopyFor(partnerStableId);
  return (
    <View style={styles.content}>
      <Switch
        value={value.callbackRequested}
        onValueChange={(callbackRequested) => onChange({ ...value, callbackRequested })}
        label={callback.toggleLabel}
        description={agreement ?? undefined}
        accessibilityLabel={callback.toggleLabel}
        accessibilityHint={agreement ? `${agreement} ${callback.toggleHint}` : callback.toggleHint}
      />
      <AppText type="bodySmall" tone="textSecondary">
        {callback.toggleHint}
      </AppText>
      {value.callbackRequested && (
        <>
          <BroughtIntoView asked={phoneError ? 1 : 0}>
            <Input
              label={callback.inputLabel}
              placeholder={callback.inputPlaceholder}
              value={value.phoneInput}
              onChangeText={(phoneInput) => onChange({ ...value, phoneInput })}
              keyboardType="phone-pad"
              textContentType="none"
              maxLength={MAX_CALLBACK_INPUT_LENGTH}
              error={phoneError}
            />
          </BroughtIntoView>
          <AppText type="bodySmall" tone="textSecondary">
            {callback.body}
          </AppText>
          <Alert variant="warning">
            <AlertDescription>{callback.safetyTip}</AlertDescription>
          </Alert>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.sm },
});
