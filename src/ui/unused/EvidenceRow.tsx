// Nothing in the app uses this at present.
import type { StyleProp, ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { AppText } from '../text/AppText';
import { Badge, StatePill } from '../text/Badge';
import type { IconName } from '../text/Icon';
import type { SemanticTone } from '../theme/tonePalette';
import { RecordRow } from './RecordRow';

/**
 * Shows one piece of evidence as a RecordRow whose look follows from its status. The status picks
 * a label, a tone and a glyph from this table; tone and glyph go both to the row and to the
 * StatePill among its marks, so the two can't disagree. The kind and the privacy labels follow the
 * pill as further marks.
 */
const EVIDENCE_STATUSES = {
  local: { label: KIT_COPY.evidence.local, tone: 'privacy', glyph: 'phone-portrait-outline' },
  queued: { label: KIT_COPY.evidence.queued, tone: 'queued', glyph: 'cloud-upload-outline' },
  uploading: { label: KIT_COPY.evidence.uploading, tone: 'info', glyph: 'sync-outline' },
  uploaded: { label: KIT_COPY.evidence.uploaded, tone: 'success', glyph: 'cloud-done-outline' },
  failed: { label: KIT_COPY.evidence.failed, tone: 'destructive', glyph: 'alert-circle-outline' },
  processing: { label: KIT_COPY.evidence.processing, tone: 'evidence', glyph: 'options-outline' },
  processed: { label: KIT_COPY.evidence.processed, tone: 'success', glyph: 'shield-checkmark-outline' },
  unavailable: { label: KIT_COPY.unavailable, tone: 'unavailable', glyph: 'remove-circle-outline' },
} satisfies Record<string, { label: string; tone: SemanticTone; glyph: IconName }>;

/**
 * Taken from the table's keys, so a lookup by status finds a row for each value the type allows.
 */
export type EvidenceRowStatus = keyof typeof EVIDENCE_STATUSES;

export type EvidenceRowProps = {
  title: string;
  /** Names the kind of evidence. */
  kind: string;
  status: EvidenceRowStatus;
  detail?: string;
  timestampLabel?: string;
  /** The first two are shown. */
  privacyLabels?: readonly string[];
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
};

/**
 * The row's accessibility label is made of title, kind and status label, in that order and joined
 * by commas; the detail, the time and the privacy labels aren't part of it.
 */
export function EvidenceRow({
  title,
  kind,
  status,
  detail,
  timestampLabel,
  privacyLabels = [],
  onPress,
  style,
}: EvidenceRowProps) {
  const { label, tone, glyph } = EVIDENCE_STATUSES[status];
  // Of three privacy labels the third is dropped, so their order matters. Each shown label is its
  // own React key, so the first two must differ.
  return (
    <RecordRow
      title={title}
      description={detail}
      meta={timestampLabel}
      leadingIcon={glyph}
      tone={tone}
      onPress={onPress}
      accessibilityLabel={[title, kind, label].join(', ')}
      style={style}
      marks={
        <>
          <StatePill label={label} tone={tone} icon={glyph} size="sm" />
          <AppText type="caption" tone="textSecondary">
            {kind}
          </AppText>
          {privacyLabels.slice(0, 2).map((privacyLabel) => (
            <Badge key={privacyLabel} variant="outline" size="sm">
              {privacyLabel}
            </Badge>
          ))}
        </>
      }
    />
  );
}
