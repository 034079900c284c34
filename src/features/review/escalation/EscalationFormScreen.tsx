// Prepares a report that asks for action: how much it reveals about the person, and whether they may be contacted.
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { staysOnPhone } from '~/features/cases/state/reportState';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { DraftUnavailable } from '~/features/report/DraftUnavailable';
import { ReportStepFrame } from '~/features/report/ReportStepFrame';
import { ReportWizardProgress } from '~/features/report/ReportWizardProgress';
import { buildEscalationHandoffStatus } from '~/features/support/packet/escalationHandoff';
import { buildEscalationPacket } from '~/features/support/packet/escalationPacket';
import { PartnerSharingOptIn } from '~/features/support/partners/PartnerSharingOptIn';
import { ESCALATION_FORM_COPY as COPY, REDACTION_LEVEL_COPY } from '~/i18n/escalationCopy';
import { Button, Chip, FeatureHeader, TitledCard } from '~/ui';
import { RadioGroup, RadioGroupItem } from '~/ui/choices/RadioGroup';
import { Alert, AlertDescription } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Separator } from '~/ui/text/Separator';
import { spacing } from '~/ui/theme/tokens';
import { ReportNotOpened } from '../ReportNotOpened';
import { SendingSoFar } from '../SendingSoFar';
import { ContactCard } from './ContactCard';
import { RedactionPreview, ReportPreview } from './EscalationPreviews';
import { IdentifiersCard } from './IdentifiersCard';
import { RedactionCard } from './RedactionCard';
import { toEscalationData } from './unsavedEscalation';
import { type EscalationForm, useEscalationForm } from './useEscalationForm';

/**
 * Holds the single form object from useEscalationForm and shares it between the frame's forward
 * button and FormBody, so both act on the same values. The frame and the progress bar render in
 * every state. Below them missing, hasFailed and draft are tested separately, not as exclusive
 * branches, so a failure notice can stand above a form whose draft is still held.
 */
export function EscalationFormScreen() {
  const { isOnline, caseSubmissionEnabled } = useOnline();
  const form = useEscalationForm();
  // savingStep names the step a running save belongs to: 'ConsentGate' puts the spinner on the
  // forward button, 'EscalationForm' changes the label of the save button in FormBody, and any
  // value other than null disables that save button.
  const { draft, missing, savingStep } = form;
  // Kept here and not in FormBody because closing the note has an effect outside the form: the
  // same localOnly text then appears as a caption beneath it. The choice lasts as long as this
  // screen stays mounted.
  const [isNoteShown, setNoteShown] = useState(true);
  // The null test has to come first, since staysOnPhone is given a draft. Until a draft is held
  // this is false, so neither the note nor its caption is shown.
  const isLocalOnly = draft !== null && staysOnPhone(draft);
  // Reading affects the forward button in two ways. A first read, with no draft yet, shows the
  // spinner and disables it; a repeat read with a draft in hand disables it without a spinner.
  return (
    <ReportStepFrame
      onBack={form.back}
      forward={{
        title: COPY.review,
        loading: savingStep === 'ConsentGate' || (form.isReading && !draft),
        disabled: !draft || form.isReading,
        // The void operator drops the promise, so the press handler returns nothing. Progress
        // reaches the user through the form's own state, such as savingStep, and not through a
        // result awaited here.
        onPress: () => void form.reviewConsent(),
      }}
      notices={
        draft && (
          <>
            <SendingSoFar draftId={draft.id} />
            <StatusCard />
            {caseSubmissionEnabled && !isOnline && (
              <Chip label={COPY.offlineChip} leadingIcon="cloud-offline-outline" />
            )}
          </>
        )
      }
    >
      <ReportWizardProgress
        draft={draft}
        currentStep="EscalationForm"
        isSaving={savingStep !== null}
        lastSaved={draft?.updatedAt}
        error={missing}
      />
      {missing && <DraftUnavailable reason={missing} />}
      {form.hasFailed && <ReportNotOpened onAgain={form.readAgain} />}
      {draft && (
        <FormBody
          form={form}
          draft={draft}
          isNoteShown={isLocalOnly && isNoteShown}
          onNoteClose={() => setNoteShown(false)}
        />
      )}
      {isLocalOnly && !isNoteShown && (
        <AppText type="caption" tone="textSecondary" style={styles.note}>
          {COPY.localOnly}
        </AppText>
      )}
    </ReportStepFrame>
  );
}

/**
 * Mounted only once a draft is held, so nothing below has to handle null. The cards keep no copy
 * of the form values: each gets its current values from the form and hands back a partial through
 * change. An open preview is local state and closes if this component unmounts.
 */
function FormBody({
  form,
  draft,
  isNoteShown,
  onNoteClose,
}: {
  form: EscalationForm;
  draft: ReportDraft;
  /**
   * Already combined by the parent: true only when the draft stays on the phone and the note has
   * not been closed.
   */
  isNoteShown: boolean;
  onNoteClose: () => void;
}) {
  const { isOnline } = useOnline();
  const { values, errors, change, savingStep } = form;
  // One value for both modals, so at most one can be open; null means closed.
  const [preview, setPreview] = useState<'redaction' | 'report' | null>(null);
  const handoff = useHandoff();
  const { partnerId, isCallChosen: isCalled } = form.partner;
  // The draft type wants a string id, so a null partnerId becomes an empty string. The sharing
  // request and the callback request both follow the one call choice: with isCalled true, both
  // flags are true.
  const partnerSharing = { partnerStableId: partnerId ?? '', requested: isCalled, callback: { requested: isCalled } };
  // Built during render from the values on screen, not from the saved draft, so a preview shows
  // edits that have not been saved. The order of the spread matters: escalationData and
  // partnerSharing must come after ...draft to replace the stored ones. With no preview open the
  // builder is not called and packet is null, which keeps both modals out of the tree.
  const packet =
    preview && buildEscalationPacket({ ...draft, escalationData: toEscalationData(values), partnerSharing });
  // Takes the stat labels and values out of the header copy; whatever is left is spread onto
  // FeatureHeader as props. A new key in COPY.header that is not a prop of that component must be
  // pulled out here too.
  const { redaction, contact, alias, call, noContact, network, online, offline, ...header } = COPY.header;
  // Used only when the contact preference is not 'alias', which takes precedence. For example,
  // preference 'alias' with a call chosen shows the alias text; another preference with a call
  // chosen shows call, and without one shows noContact.
  const withoutAlias = isCalled ? call : noContact;
  const closePreview = () => setPreview(null);
  return (
    <>
      <FeatureHeader
        {...header}
        icon="send-outline"
        tone="critical"
        stats={[
          { label: redaction, value: REDACTION_LEVEL_COPY[values.redactionLevel].label, icon: 'shield-outline' },
          {
            label: contact,
            value: values.contactPreference === 'alias' ? alias : withoutAlias,
            icon: 'person-outline',
          },
          { label: network, value: isOnline ? online : offline, icon: 'cloud-outline' },
        ]}
      >
        <View style={styles.actions}>
          <Button
            title={savingStep === 'EscalationForm' ? COPY.saving : COPY.saveDraft}
            variant="outline"
            size="sm"
            disabled={savingStep !== null || form.isReading}
            onPress={() => void form.saveFormData()}
          />
          <Button title={COPY.previewReport} variant="outline" size="sm" onPress={() => setPreview('report')} />
        </View>
      </FeatureHeader>
      {isNoteShown && (
        <Alert variant="info" dismissible onDismiss={onNoteClose} dismissLabel={COPY.dismissNote}>
          <AlertDescription>{COPY.localOnly}</AlertDescription>
        </Alert>
      )}
      <RedactionCard
        draft={draft}
        level={values.redactionLevel}
        onChange={(redactionLevel) => change({ redactionLevel })}
        onPreview={() => setPreview('redaction')}
      />
      <IdentifiersCard
        vehiclePlate={values.vehiclePlate}
        saccoOperator={values.saccoOperator}
        plateError={errors.vehiclePlate?.[0]}
        onChange={change}
      />
      <ContactCard
        contactPreference={values.contactPreference}
        alias={values.alias}
        aliasError={errors.alias?.[0]}
        onChange={change}
      />
      <Partners partner={form.partner} redactionLabel={REDACTION_LEVEL_COPY[values.redactionLevel].label} />
      {packet && preview === 'redaction' && <RedactionPreview packet={packet} onClose={closePreview} />}
      {packet && preview === 'report' && <ReportPreview packet={packet} handoff={handoff} onClose={closePreview} />}
    </>
  );
}

/**
 * The two blocks have separate conditions. A picker is drawn only when there is a real choice, so
 * a single partner gets no radio list, yet its opt-in still appears if partnerId is set and
 * routing is available. With two partners and no partnerId, the picker stands alone.
 */
function Partners({ partner, redactionLabel }: { partner: EscalationForm['partner']; redactionLabel: string }) {
  const { partners, partnerId, availability } = partner;
  return (
    <>
      {partners.length > 1 && (
        <TitledCard variant="outlined" title={COPY.partners.title} description={COPY.partners.description}>
          <RadioGroup value={partnerId ?? ''} onValueChange={partner.pick}>
            {partners.map(({ stableId, name }) => (
              <RadioGroupItem key={stableId} value={stableId} label={name} />
            ))}
          </RadioGroup>
        </TitledCard>
      )}
      {partnerId && availability.routing && (
        <PartnerSharingOptIn
          pathway="escalate"
          partnerStableId={partnerId}
          value={partner.form}
          onChange={partner.changeForm}
          callbackAvailable={availability.callback}
          redactionLabel={redactionLabel}
          phoneError={partner.phoneError}
        />
      )}
    </>
  );
}

/**
 * Shared by StatusCard and the report preview, so both describe sending from the same two flags
 * and cannot disagree. It calls useOnline, so it must follow the rules of hooks.
 */
function useHandoff() {
  const { isOnline, caseSubmissionEnabled } = useOnline();
  return buildEscalationHandoffStatus({ isOnline, hasCaseServiceEndpoint: caseSubmissionEnabled });
}

function StatusCard() {
  const { send, share } = useHandoff();
  const { status } = COPY;
  // A plain function called during render, not a component, so a hook placed inside it would count
  // as one of StatusCard's own. Typing the argument from send requires share to have a compatible
  // shape.
  const part = (title: string, { label, reason }: typeof send) => (
    <View style={styles.part}>
      <AppText type="labelMedium" tone="textSecondary">
        {title}
      </AppText>
      <AppText type="labelLarge">{label}</AppText>
      <AppText type="bodySmall" tone="textSecondary">
        {reason}
      </AppText>
    </View>
  );
  return (
    <TitledCard variant="outlined" title={status.title} description={status.description} contentStyle={styles.status}>
      {part(status.send, send)}
      <Separator />
      {part(status.share, share)}
    </TitledCard>
  );
}

const styles = StyleSheet.create({
  note: { textAlign: 'center' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  status: { gap: spacing.sm },
  part: { gap: 2 },
});
