import { isFeatureVisible } from '~/core/config/featureVisibility';
import { CASE_REPORT_COPY as COPY, PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE } from '~/i18n/casesCopy';
import { IconButton, useToast } from '~/ui';
import { hasWords, toTitleWords } from '../caseFormats';
import type { CaseValues } from './caseValues';
import { DetailCard, Group, Words } from './DetailCard';

export function ReportDetailsCard({ values }: { values: CaseValues }) {
  const { show } = useToast();
  const isMap = values.source.isAnonymousMapRecord;
  const { impactLevel, impactSummary, tags, place, accuracy, duration, isOngoing, witnesses, immediateHelp } = values;
  const download = isFeatureVisible('caseRecordExport') && (
    <IconButton
      icon="download-outline"
      accessibilityLabel={COPY.download}
      onPress={() =>
        show({ title: COPY.pdfUnavailable, message: PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE, variant: 'info' })
      }
    />
  );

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
      {impactLevel && <Group label={COPY.impactLevel} value={toTitleWords(impactLevel)} />}
      {tags.length > 0 && (
        <>
          <Group label={isMap ? COPY.mapTags : COPY.tags} />
          <Words words={tags} />
        </>
      )}
      <Group
        label={isMap ? COPY.mapPlace : COPY.place}
        value={values.locationText}
        notes={[
          hasWords(place?.type) && place.type !== 'general_area' && COPY.context(toTitleWords(place.type)),
          coordinatesNote(place?.coordinates),
        ]}
      />
      <Group
        label={isMap ? COPY.mapTime : COPY.time}
        value={values.captured}
        notes={[
          accuracy && COPY.accuracy(toTitleWords(accuracy)),
          duration && COPY.duration(toTitleWords(duration)),
          isOngoing !== null && (isOngoing ? COPY.ongoing : COPY.single),
        ]}
      />
      {witnesses !== null && (
        <Group
          label={COPY.witnesses}
          value={witnesses ? COPY.witnessesYes : COPY.witnessesNo}
          notes={[values.witnessDetails]}
        />
      )}
      {values.statement && values.statement !== values.description && (
        <Group label={COPY.notes} value={values.statement} />
      )}
      {values.answers.length > 0 && <Group label={COPY.answers} />}
      {values.answers.map(([key, answer]) => (
        <Group key={key} label={toTitleWords(key)} value={answer} />
      ))}
      {immediateHelp !== null && <Group label={COPY.help} value={immediateHelp ? COPY.helpYes : COPY.helpNo} />}
    </DetailCard>
  );
}

function coordinatesNote(coordinates: unknown): string | false {
  const { latitude, longitude } = (coordinates ?? {}) as Record<string, unknown>;
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return false;
  return COPY.coordinates(`${latitude.toFixed(4)}, ${longitude.toFixed(4)}`);
}
