/*
 * Lays out the details of one report from values that are already worded, without loading or
 * keeping anything itself. One flag, for an anonymous map record, switches several labels and
 * swaps the description for two fixed texts. Place and time are shown in both modes, while the
 * other groups depend on their own value being there. Notes are handed to the groups as arrays in
 * which false or null stands for a line that doesn't apply.
 */
import { isFeatureVisible } from '~/core/config/featureVisibility';
import { CASE_REPORT_COPY as COPY, PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE } from '~/i18n/casesCopy';
import { DRAFT_OVERVIEW_COPY } from '~/i18n/reportCopy';
import { Button, IconButton, useToast } from '~/ui';
import type { CaseValues } from './caseValues';
import { DetailCard, Group, Words } from './DetailCard';

type Props = {
  /**
   * Worded beforehand by `readCaseValues`; a null or an empty array hides the group concerned,
   * except that a null description gets a text saying so.
   */
  values: CaseValues;
  /** Missing when the report isn't on this phone. */
  onReadStatement: (() => void) | undefined;
};

export function ReportDetailsCard({ values, onReadStatement }: Props) {
  const { show } = useToast();
  // `readCaseValues` gives a map record no description, so without this switch the card would say
  // that the description is missing instead of explaining the record's scope.
  const isMap = values.source.isAnonymousMapRecord;
  const { impactLevel, impactSummary, tags, accuracy, duration, isOngoing, isSingle, witnesses, immediateHelp } =
    values;
  // With the feature hidden this is `false` and not an element. Pressing the button creates no
  // file: it only tells that the export is unavailable.
  const download = isFeatureVisible('caseRecordExport') && (
    <IconButton
      icon="download-outline"
      accessibilityLabel={COPY.download}
      onPress={() =>
        show({ title: COPY.pdfUnavailable, message: PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE, variant: 'info' })
      }
    />
  );

  // Of the last time note just one variant is used, and ongoing wins over single. The statement is
  // skipped when it equals the description, so the same words don't appear twice. Answers use
  // their label as React key, so labels have to differ within a report.
  return (
    <DetailCard title={isMap ? COPY.mapTitle : COPY.title} icon="document-text-outline" action={download}>
      {isMap ? (
        <>
          <Group label={COPY.scope} value={COPY.scopeText} notes={[COPY.scopeNote]} />
          <Group label={COPY.sent} value={COPY.sentText} notes={[COPY.sentNote]} />
        </>
      ) : (
        <Group
          label={COPY.whatHappened}
          value={values.description ?? COPY.noDescription}
          notes={[values.isOwnReport && COPY.ownWords]}
        />
      )}
      {impactSummary && <Group label={COPY.impact} value={impactSummary} />}
      {impactLevel && <Group label={COPY.impactLevel} value={impactLevel} />}
      {tags.length > 0 && (
        <>
          <Group label={isMap ? COPY.mapTags : COPY.tags} />
          <Words words={tags} />
        </>
      )}
      <Group label={isMap ? COPY.mapPlace : COPY.place} value={values.locationText} notes={values.placeNotes} />
      <Group
        label={isMap ? COPY.mapTime : COPY.time}
        value={values.captured}
        notes={[
          accuracy && COPY.accuracy(accuracy),
          duration && COPY.duration(duration),
          isOngoing ? COPY.ongoing : isSingle && COPY.single,
        ]}
      />
      {witnesses && (
        <Group
          label={COPY.witnesses}
          value={values.witnessDetails ? COPY.witnessesTold : COPY.witnessesYes}
          notes={[values.witnessDetails]}
        />
      )}
      {values.statement && values.statement !== values.description && (
        <Group label={COPY.notes} value={values.statement} />
      )}
      {values.answers.length > 0 && <Group label={COPY.answers} />}
      {values.answers.map(([key, answer]) => (
        <Group key={key} label={key} value={answer} />
      ))}
      {immediateHelp && <Group label={COPY.help} value={COPY.helpYes} />}
      {onReadStatement && (
        <Button
          title={DRAFT_OVERVIEW_COPY.statement}
          accessibilityHint={DRAFT_OVERVIEW_COPY.statementHint}
          variant="outline"
          onPress={onReadStatement}
        />
      )}
    </DetailCard>
  );
}
