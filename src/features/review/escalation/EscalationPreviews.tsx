// Previews of the report as it would be sent with the current choices.
import { StyleSheet, View } from 'react-native';
import type { EscalationHandoffStatus } from '~/features/support/packet/escalationHandoff';
import type { EscalationPacket } from '~/features/support/packet/escalationPacket';
import { ESCALATION_FORM_COPY } from '~/i18n/escalationCopy';
import { Badge, InfoModal, InfoModalSection } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { cut } from '../consent/consentFacts';

/**
 * Limit handed to cut for the statement in both previews and for the incident description. The
 * other fields are shown in full, apart from checksums.
 */
const LONGEST_EXCERPT = 220;
/**
 * Number of leading characters of a checksum to show: one of 64 characters appears as its first
 * 16, and a shorter one appears whole.
 */
const CHECKSUM_START = 16;

/**
 * The excerpt is read from the packet, not the draft, so it shows the statement as the packet
 * builder left it. The quotation marks are added after the cut and do not count towards the limit.
 * The modal is permanently visible; the caller opens and closes it by mounting and unmounting.
 */
export function RedactionPreview({ packet, onClose }: { packet: EscalationPacket; onClose: () => void }) {
  const copy = ESCALATION_FORM_COPY.redactionPreview;
  return (
    <InfoModal visible title={copy.title} closeLabel={copy.close} onClose={onClose}>
      <Part title={copy.excerpt} lines={[`"${cut(packet.content.statement, LONGEST_EXCERPT)}"`]} />
      <Applied labels={packet.redaction.appliedLabels} />
    </InfoModal>
  );
}

export function ReportPreview({
  packet,
  handoff: { send, share },
  onClose,
}: {
  packet: EscalationPacket;
  handoff: EscalationHandoffStatus;
  onClose: () => void;
}) {
  const copy = ESCALATION_FORM_COPY.reportPreview;
  const { content, contact, evidenceManifest, redaction } = packet;
  // Joins label and metadata status with a bar, then adds the fingerprint text only if there is a
  // checksum. An item labelled "Photo" with status "kept" and no checksum gives "Photo | kept".
  const evidence = evidenceManifest.map(
    ({ label, metadataStatus, checksum }) =>
      `${label} | ${metadataStatus}${checksum ? copy.fingerprint(checksum.slice(0, CHECKSUM_START)) : ''}`,
  );
  // Tags fall back in order because joining an empty list gives an empty, falsy string: no tags
  // with patterns a and b shows "a, b", and with both lists empty the noTags text is used.
  return (
    <InfoModal visible title={copy.title} closeLabel={copy.close} onClose={onClose}>
      <Part title={copy.time} lines={[content.timeRange]} />
      <Part title={copy.location} lines={[content.location]} />
      <Part title={copy.tags} lines={[content.tags.join(', ') || content.patterns.join(', ') || copy.noTags]} />
      <Part title={copy.identity} lines={[contact.label]} />
      <Part title={copy.incident} lines={[cut(content.incidentDescription, LONGEST_EXCERPT)]} />
      <Part title={copy.statement} lines={[cut(content.statement, LONGEST_EXCERPT)]} />
      <InfoModalSection title={copy.redaction}>
        <Applied labels={redaction.appliedLabels} />
      </InfoModalSection>
      <Part title={copy.evidence} lines={evidence.length > 0 ? evidence : [copy.noEvidence]} />
      <Part title={copy.sending} lines={[`${send.label}: ${send.reason}`, `${share.label}: ${share.reason}`]} />
    </InfoModal>
  );
}

/**
 * Takes a list even for a single value, so evidence and sending can pass several lines through the
 * same layout. It has no empty state of its own; fallback text must come from the caller.
 */
function Part({ title, lines }: { title: string; lines: readonly string[] }) {
  return (
    <InfoModalSection title={title}>
      {lines.map((line) => (
        <AppText key={line} type="bodySmall" tone="textSecondary">
          {line}
        </AppText>
      ))}
    </InfoModalSection>
  );
}

/**
 * An empty list draws the row with no badges and no placeholder.
 */
function Applied({ labels }: { labels: readonly string[] }) {
  return (
    <View style={styles.chips}>
      {labels.map((label) => (
        <Badge key={label} variant="secondary">
          {label}
        </Badge>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs } });
