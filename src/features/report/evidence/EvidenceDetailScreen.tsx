/*
 * Draws the evidence step of a report and wires its parts to one hook. useEvidenceStep supplies
 * the report, the edits to its items, the capture tools and the navigation, and the screen passes
 * these down without keeping state of its own. Media enters through capture, shows up in
 * edits.items, and is matched by id with the places map that tells whether a file is still there.
 * Written text takes another path: changes go to report.updateDraft and save follows when the
 * field loses focus. When the report is unavailable, the frame and the progress bar stay while the
 * rest gives way to ReportUnavailable.
 */
import { StyleSheet, View } from 'react-native';
import { useOnline } from '~/core/onlineStatus';
import { resolveEvidencePrivacySettingsForDraft } from '~/features/drafts/record/evidencePrivacy';
import { getEvidencePhotoNoticeCopy } from '~/i18n/evidenceCopy';
import { useLanguage } from '~/i18n/LanguageProvider';
import { CONTINUE_REASON_COPY, EVIDENCE_STEP_COPY as COPY, EVIDENCE_CAPTURE_COPY } from '~/i18n/reportCopy';
import { OfflineBanner, SectionHeader, StatusBanner, Textarea } from '~/ui';
import { SteadyRoom } from '~/ui/screens/SteadyRoom';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { ReportStepFrame } from '../ReportStepFrame';
import { ReportStepHeader } from '../ReportStepHeader';
import { isReportUnavailable, ReportUnavailable } from '../ReportUnavailable';
import { ReportWizardProgress } from '../ReportWizardProgress';
import { AddEvidence } from './AddEvidence';
import { EvidenceItems } from './EvidenceItems';
import { EvidencePrivacyRequests } from './EvidencePrivacyRequests';
import { useEvidenceStep } from './useEvidenceStep';
import { useFilePlaces } from './useFilePlaces';

/**
 * The hooks all run before the check for an unavailable report, because React needs the same hooks
 * in the same order on every render. The check therefore sits in the markup and not in an early
 * return.
 */
export function EvidenceDetailScreen() {
  const { colors } = useTheme();
  const { isOnline } = useOnline();
  const { languageCode } = useLanguage();
  // Three flags hold back different things. isSelecting marks the add buttons and the item list as
  // busy, isFinishing shows the spinner on the continue button and disables adding, and isBlocked
  // disables the continue button and dims its arrow.
  const { report, edits, select, capture, save, isSelecting, isFinishing, isBlocked, goBack, goOn, progress } =
    useEvidenceStep();
  // It can be null. The text field then shows an empty value and is not editable, so typing cannot
  // reach updateDraft without a draft.
  const { draftData } = report;
  // The count under the title leaves out just the items marked 'missing'. An id with no entry
  // still counts: of three items, one 'here', one 'missing' and one without an entry, the text
  // gets 2.
  const places = useFilePlaces(edits.items);
  const isUnavailable = isReportUnavailable(report);
  // One button both starts and ends a recording, and this value decides which: if it is set, a
  // press calls saveRecording, otherwise startRecording. It also supplies the start time for
  // AddEvidence and the reason shown by the continue button.
  const { recording, saveRecording } = capture;
  // Either mark is enough, so an item whose isFromStealth is unset still raises the warning when
  // its captureSource is 'stealth_auto'. An empty list gives false.
  const hasStealthEvidence = edits.items.some(
    ({ isFromStealth, captureSource }) => isFromStealth || captureSource === 'stealth_auto',
  );

  return (
    <ReportStepFrame
      onBack={goBack}
      forward={{
        title: COPY.continue,
        accessibilityLabel: COPY.continueLabel,
        icon: (
          <Icon name="arrow-forward" size={18} color={isBlocked ? colors.textSecondary : colors.primaryForeground} />
        ),
        iconPosition: 'right',
        loading: isFinishing,
        disabled: isBlocked,
        // The promise is dropped on purpose, since the button takes its loading state from
        // isFinishing and not from this call.
        onPress: () => void goOn(),
      }}
      reason={recording ? CONTINUE_REASON_COPY.recording : null}
      notices={
        !isUnavailable && (
          <>
            {hasStealthEvidence && (
              <Alert variant="warning">
                <AlertTitle>{COPY.stealthTitle}</AlertTitle>
                <AlertDescription>{COPY.stealthMessage}</AlertDescription>
              </Alert>
            )}
            {!isOnline && <OfflineBanner message={COPY.offline} />}
          </>
        )
      }
    >
      <ReportWizardProgress {...progress} currentStep="EvidenceDetail" skipOptionalLabel={COPY.skip} keepsSkipRoom />
      {isUnavailable ? (
        <ReportUnavailable report={report} />
      ) : (
        <>
          <View style={styles.intro}>
            <ReportStepHeader title={COPY.title} />
            <View>
              <SteadyRoom isShown={!capture.unsavedTitle} style={styles.about}>
                <AppText type="bodyMedium" tone="textSecondary">
                  {COPY.helper}
                </AppText>
                <View style={styles.private}>
                  <Icon name="lock-closed-outline" size={16} color={colors.textSecondary} />
                  <View style={styles.privateText}>
                    <SteadyText type="bodySmall" tone="textSecondary" longest={COPY.staysHere(2)}>
                      {COPY.staysHere(edits.items.filter(({ id }) => places.get(id) !== 'missing').length)}
                    </SteadyText>
                  </View>
                </View>
              </SteadyRoom>
              {/* It takes the room of these lines, so that nothing below moves when it comes or goes. */}
              {capture.unsavedTitle && (
                <StatusBanner
                  tone="destructive"
                  icon="alert-circle-outline"
                  title={capture.unsavedTitle}
                  actionLabel={EVIDENCE_CAPTURE_COPY.saveAgain}
                  onAction={() => void capture.saveAgain()}
                  compact
                  style={styles.unsaved}
                />
              )}
            </View>
          </View>
          <AddEvidence
            isBusy={isSelecting}
            recordingSince={recording?.startedAt}
            disabled={isFinishing}
            onCapture={(source) => void capture.capture(source)}
            onToggleRecording={() => void (recording ? saveRecording() : capture.startRecording())}
          />
          <AppText type="caption" tone="textSecondary">
            {getEvidencePhotoNoticeCopy(languageCode).evidenceScreen}
          </AppText>
          <SectionHeader title={COPY.text.title} description={COPY.text.caption} />
          <Textarea
            accessibilityLabel={COPY.text.title}
            rows={4}
            value={draftData?.textEvidence ?? ''}
            editable={draftData !== null}
            placeholder={COPY.text.placeholder}
            helperText={COPY.text.helper}
            onChangeText={(textEvidence) => report.updateDraft({ textEvidence }, true)}
            onBlur={() => void save()}
          />
          <EvidenceItems draft={draftData} edits={edits} places={places} isBusy={isSelecting} select={select} />
          <EvidencePrivacyRequests
            settings={resolveEvidencePrivacySettingsForDraft(draftData?.privacySettings)}
            onChange={(privacySettings) => void save({ privacySettings })}
          />
        </>
      )}
    </ReportStepFrame>
  );
}

/**
 * The unsaved banner is taken out of the layout and pinned to the top of the plain View around it,
 * which is as tall as the helper lines. Without the absolute position it would add its own height
 * and push the buttons down. privateText takes the rest of its row, so long text wraps beside the
 * lock icon.
 */
const styles = StyleSheet.create({
  intro: { gap: spacing.xxs },
  about: { gap: spacing.md },
  unsaved: { position: 'absolute', top: 0, left: 0, right: 0 },
  private: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.xs },
  privateText: { flex: 1 },
});
