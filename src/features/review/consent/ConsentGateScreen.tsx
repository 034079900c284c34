// The last step of a report: it explains what will happen to the report before anyone agrees.
import { useNavigation } from '@react-navigation/native';
import { useState, useSyncExternalStore } from 'react';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { type ReportState, staysOnPhone } from '~/features/cases/state/reportState';
import { ReportStepFrame } from '~/features/report/ReportStepFrame';
import { ReportStepHeader } from '~/features/report/ReportStepHeader';
import { ReportWizardProgress } from '~/features/report/ReportWizardProgress';
import { CONFIRMATION_COPY, CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { SUPPORT_CONTENT_COPY } from '~/i18n/supportCopy';
import { Badge, Button } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { ReportNotOpened } from '../ReportNotOpened';
import { SendingSoFar } from '../SendingSoFar';
import { ConsentReview } from './ConsentReview';
import { DraftMissing } from './DraftMissing';
import { EditActions, REPORT_EDIT_ACTIONS } from './EditActions';
import { MissingDetails, missingDetails } from './MissingDetails';
import { PathwayChoices } from './PathwayChoices';
import { isPathwayConsentGiven } from './reviewPathway';

import { useConsentGate } from './useConsentGate';

/**
 * Defined outside the component to stay the same function between renders; useSyncExternalStore
 * subscribes anew whenever it gets another one. The arrows also keep the manager as the object of
 * the call.
 */
const followQueue = (look: () => void) => offlineSyncManager.followQueue(look);
const getSendingView = () => offlineSyncManager.getSendingView();
const { fallbackRoutingChecking, fallbackRoutingCheckingHelp } = SUPPORT_CONTENT_COPY.referral;
const PARTNER_CHECK = { title: fallbackRoutingChecking, message: fallbackRoutingCheckingHelp };

/**
 * The gate holds the draft, the choice and the saving; this component decides what to show of
 * them. A missing draft or a failed read replaces the page. Otherwise the pathways are followed
 * either by what is still missing or by the review, never both, because isReady demands that
 * nothing is missing.
 */
export function ConsentGateScreen() {
  const { colors } = useTheme();
  // A count and not a flag, so that a second press without agreement is a change for ConsentReview
  // as well.
  const [timesMissed, setTimesMissed] = useState(0);
  const gate = useConsentGate();
  const sending = useSyncExternalStore(followQueue, getSendingView);
  const navigation = useNavigation();
  /** Decided once, as soon as the page says what became of the report. */
  const [opensAtAgreement, setOpensAtAgreement] = useState<boolean>();
  const { draft, pathway, summary, isReading, isSaving } = gate;
  const missing = draft && missingDetails(draft, pathway);
  const isReady = summary !== null && !missing;

  const isGiven = isPathwayConsentGiven(pathway, gate.isTicked);
  const isValid = summary?.validation.valid === true;
  const { waitsForPartner } = gate;
  const { outOfReach } = gate.partner;
  const toGoOn = outOfReach
    ? CONFIRMATION_COPY.outOfReach(outOfReach, PRIMARY_KENYA_GBV_CONTACT.displayPhone)
    : CONFIRMATION_COPY.consentRequired;
  // The partner check comes before the request to tick, since ticking wouldn't help yet. With a
  // valid summary, no tick and a partner within reach this is the request for consent; with the
  // tick given it is false, and the frame gets null.
  const reason = waitsForPartner ? PARTNER_CHECK : isValid && !isGiven && toGoOn;

  /** After the partner took no reports, "Review" leads to that decision. Whoever edits begins at the top. */
  function chooseStart(state: ReportState) {
    const isRefused = state.kind === 'held_back' && ['partner_closed', 'referral_closed'].includes(state.why);
    // "Edit" comes here from another step.
    const isFromReview = navigation.getState()?.routes.at(-2)?.name === 'ReportHome';
    // Only undefined is replaced, so a first decision of false stands too. If the report is
    // refused after the page has opened at the top, the page doesn't jump.
    setOpensAtAgreement((before) => before ?? (isRefused && isFromReview));
  }
  return (
    <ReportStepFrame
      onBack={() => void gate.handleCancel()}
      backTitle={COPY.cancel}
      forward={
        isReady
          ? {
              title: summary.primaryButtonLabel,
              loading: isSaving,
              disabled: isReading || waitsForPartner || outOfReach !== null,
              // The button stays enabled without a tick, so that a press can lead to the checkbox
              // instead of doing nothing.
              onPress() {
                // Asked at the moment of the press, because a choice may still be on its way to
                // storage while this render shows the old one.
                if (gate.isChoosing()) return;
                if (isValid && isGiven) void gate.handleConfirm();
                else setTimesMissed(timesMissed + 1);
              },
            }
          : missing && {
              title: COPY.details[missing.kind].action,
              // While details are missing the button doesn't confirm but leads to the step where
              // they are filled in.
              onPress: () => gate.navigateToEditRoute(missing.route),
            }
      }
      reason={(isReady && reason) || null}
      notices={
        <>
          {draft && !isSaving && <SendingSoFar draftId={draft.id} onShown={chooseStart} />}
          {isReady && isGiven && summary.offlineBadge && <Badge variant="secondary">{summary.offlineBadge}</Badge>}
        </>
      }
    >
      <ReportWizardProgress
        draft={draft}
        currentStep="ConsentGate"
        isSaving={isSaving}
        lastSaved={draft?.updatedAt}
        error={gate.missing}
      />
      {gate.hasFailed && <ReportNotOpened onAgain={gate.checkAgain} />}
      {gate.missing && <DraftMissing gate={gate} />}
      {!gate.missing && !gate.hasFailed && (
        <>
          <Button
            title={COPY.backToEvidence}
            variant="ghost"
            size="sm"
            icon={<Icon name="arrow-back" size={18} color={colors.primary} />}
            onPress={gate.back}
            flush
          />
          <ReportStepHeader
            title={COPY.title}
            helper={draft && !staysOnPhone(draft, sending) ? COPY.alreadyAgreed : COPY.helper}
          />
          <PathwayChoices
            chosen={pathway}
            disabled={isReading || isSaving || !draft}
            onChoose={(next) => {
              // Whoever picks a pathway is reading from the choices on. Setting false also settles
              // the question for chooseStart, which may be called later.
              setOpensAtAgreement(false);
              void gate.handleSelectPathway(next);
            }}
          />
          {missing && (
            <BroughtIntoView key={missing.kind}>
              <MissingDetails {...missing} onEscalate={() => void gate.handleSelectPathway('escalate')} />
            </BroughtIntoView>
          )}
          {missing && (
            <EditActions title={COPY.editSteps} actions={REPORT_EDIT_ACTIONS} onEdit={gate.navigateToEditRoute} />
          )}
          {isReady && (
            <ConsentReview
              gate={gate}
              summary={summary}
              timesMissed={timesMissed}
              opensAtAgreement={opensAtAgreement === true}
            />
          )}
        </>
      )}
    </ReportStepFrame>
  );
}
