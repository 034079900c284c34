/*
 * Draws the top card of a case: its title, state pill, a notice, the facts, the labels and the
 * buttons that act on it. Text comes ready-made in the props or from the copy module, and the card
 * keeps no state of its own. Presses go straight to the handlers passed in, so what is decided
 * here is only which buttons appear. That choice rests on whether the record is local, on what the
 * caller allows, and on three feature switches.
 */
import { StyleSheet, View } from 'react-native';
import { isFeatureVisible } from '~/core/config/featureVisibility';
import { CASE_DETAIL_COPY, CASE_SUMMARY_CARD_COPY as COPY } from '~/i18n/casesCopy';
import { Button, StatePill } from '~/ui';
import { spacing } from '~/ui/theme/tokens';
import { formatCaseDateTime } from '../caseFormats';
import type { CaseRecord } from '../caseRecords';
import { KIT_TONES } from '../caseTones';
import type { CasePresentation } from '../state/caseDisplayState';
import type { CaseValues } from './caseValues';
import { DetailCard, Fact, Note, Words } from './DetailCard';
import type { CaseRecordActions } from './useCaseRecordActions';

type Props = {
  record: CaseRecord;
  values: CaseValues;
  presentation: CasePresentation;
  isLocalRecord: boolean;
  canClose: boolean;
  canAddInfo: boolean;
  onAddInfo: () => void;
  actions: CaseRecordActions;
};

export function CaseSummaryCard({
  record,
  values,
  presentation,
  isLocalRecord,
  canClose,
  canAddInfo,
  onAddInfo,
  actions,
}: Props) {
  const createdAt = formatCaseDateTime(record.createdAt);
  // A map record takes the dated map title even when values.title is set. For other records the
  // dated case title steps in only when values.title is null or undefined; an empty string would
  // be kept as the title.
  const title = values.source.isAnonymousMapRecord
    ? COPY.mapTitle(createdAt)
    : (values.title ?? COPY.caseTitle(createdAt));
  // The switches only hide or show buttons. Export needs its switch for every record, while
  // deletion needs one only for a record that is not local.
  const mayExport = isFeatureVisible('caseRecordExport');
  const mayRedact = isFeatureVisible('caseRedaction');
  const mayDeleteSent = isFeatureVisible('caseRemoteDeletion');
  const { facts } = COPY;
  const { sentReportDeletionBody, sentReportDeletionLocalPointer } = CASE_DETAIL_COPY;

  // A local record gets edit and local deletion; another gets add-info, greyed out unless
  // canAddInfo, and deletion only with its switch. Close and redaction share one place, so
  // redaction is hidden as long as the case can be closed. For example, a sent case with canClose
  // false and only caseRedaction on shows add-info and redaction, and the note below the buttons
  // takes the place of the missing delete button.
  return (
    <DetailCard title={title} action={<StatePill label={presentation.label} tone={KIT_TONES[presentation.tone]} />}>
      <Note text={COPY.notice(presentation.description, presentation.nextActionDescription)} />
      <Fact icon="document-text-outline" label={facts.type} value={values.pathway} />
      <Fact icon="attach-outline" label={facts.media} value={COPY.mediaCount(values.mediaCount)} />
      <Fact icon="time-outline" label={facts.captured} value={values.captured} />
      <Fact icon="location-outline" label={facts.location} value={values.locationText} />
      <Fact icon="refresh-outline" label={facts.updated} value={formatCaseDateTime(record.updatedAt)} />
      {values.witnesses && <Fact icon="people-outline" label={facts.witnesses} value={COPY.witnessesIncluded} />}
      {values.reference && <Fact icon="key-outline" label={facts.reference} value={values.reference} />}
      <Words words={values.labels} />
      <View style={styles.buttons}>
        {mayExport && <Button title={COPY.exportRecord} variant="outline" size="sm" onPress={actions.exportRecord} />}
        {isLocalRecord ? (
          <Button title={COPY.edit} variant="outline" size="sm" onPress={actions.edit} />
        ) : (
          <Button title={COPY.addInfo} variant="outline" size="sm" disabled={!canAddInfo} onPress={onAddInfo} />
        )}
        {canClose ? (
          <Button title={COPY.close} variant="ghost" size="sm" onPress={actions.close} />
        ) : (
          mayRedact && <Button title={COPY.redaction} variant="ghost" size="sm" onPress={actions.redact} />
        )}
        {(isLocalRecord || mayDeleteSent) && (
          <Button
            title={isLocalRecord ? COPY.deleteLocal : COPY.deleteSent}
            variant="destructive"
            size="sm"
            onPress={actions.remove}
          />
        )}
      </View>
      {!isLocalRecord && !mayDeleteSent && (
        <Note text={`${sentReportDeletionBody} ${sentReportDeletionLocalPointer}`} />
      )}
    </DetailCard>
  );
}

const styles = StyleSheet.create({ buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs } });
