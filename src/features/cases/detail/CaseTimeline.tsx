/*
 * Lists the events of a case one under another, in the order they are handed in, or shows a line
 * saying there are none. Each event becomes a marker with a card beside it, holding icon, title,
 * time, text and chips. Long texts start out shortened, and each entry remembers for itself
 * whether it has been opened, so opening one leaves the others as they are.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CASE_DETAIL_COPY, CASE_TIMELINE_COPY as COPY } from '~/i18n/casesCopy';
import { Card } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';
import { startOf } from '../caseFormats';
import type { CaseTimelineEntry } from './caseTimeline';
import { Words } from './DetailCard';

/**
 * Compared with body.length, so it counts UTF-16 units. A body of exactly 160 is shown whole and
 * gets no toggle; one of 161 starts out cut.
 */
const LONGEST_BODY = 160;
/**
 * The keys are looked up with the entry's type as a plain string, so the compiler won't point out
 * a type that is absent here; such an entry gets the information icon. Action-required stands in
 * two spellings, with hyphen and with underscore, and both must stay for either to find its alert
 * icon.
 */
const ICONS: Readonly<Record<string, IconName>> = {
  created: 'add-circle-outline',
  submission: 'send-outline',
  sent: 'send-outline',
  status_change: 'shield-checkmark-outline',
  partner_routed: 'people-outline',
  evidence: 'attach-outline',
  evidence_uploaded: 'attach-outline',
  tags: 'pricetag-outline',
  consent: 'checkmark-done-outline',
  acknowledged: 'mail-unread-outline',
  'action-required': 'alert-circle-outline',
  action_required: 'alert-circle-outline',
  needs_attention: 'alert-circle-outline',
  failed_sync: 'alert-circle-outline',
  note: 'document-text-outline',
  additional_info: 'document-text-outline',
  closed: 'flag-outline',
  deletion_requested: 'trash-outline',
  queued: 'cloud-upload-outline',
  redaction: 'eye-off-outline',
};

/**
 * The id of an entry serves as its React key, and the opened state hangs on that key. Ids must
 * therefore be unique within the list and stay the same between renders, or an entry would fold up
 * again or pass its state to another.
 */
export function CaseTimeline({ entries }: { entries: readonly CaseTimelineEntry[] }) {
  return (
    <View style={styles.section}>
      <AppText accessibilityRole="header" type="titleMedium">
        {COPY.title}
      </AppText>
      {entries.length === 0 && (
        <AppText type="bodyMedium" tone="textSecondary">
          {COPY.empty}
        </AppText>
      )}
      {entries.map((entry) => (
        <Entry key={entry.id} entry={entry} />
      ))}
    </View>
  );
}

/**
 * A key event differs from an ordinary one only in its marker: a primary-coloured ring with a tick
 * in place of an empty ring in the border colour.
 */
function Entry({ entry: { type, title, body, time, chips, isKeyEvent } }: { entry: CaseTimelineEntry }) {
  const { colors } = useTheme();
  const [isExpanded, setExpanded] = useState(false);
  // An empty body has length 0 and is never long, so it reaches the second branch below, where the
  // || puts the "no details" text in its place. The ellipsis is added only to a shortened text.
  const isLong = body.length > LONGEST_BODY;
  const { showLessA11y, showLessLabel, showMoreA11y, showMoreLabel } = CASE_DETAIL_COPY;
  return (
    <View style={styles.entry}>
      <View style={[styles.dot, { borderColor: isKeyEvent ? colors.primary : colors.border }]}>
        {isKeyEvent && <Icon name="checkmark" size={12} color={colors.primary} />}
      </View>
      <Card variant="outlined" style={styles.card}>
        <View style={styles.content}>
          <View style={styles.title}>
            <Icon name={ICONS[type] ?? 'information-circle-outline'} size={18} color={colors.mutedForeground} />
            <AppText type="labelLarge" style={styles.shrink}>
              {title}
            </AppText>
          </View>
          <AppText type="caption" tone="textSecondary">
            {time}
          </AppText>
          <AppText type="bodySmall">
            {isLong && !isExpanded ? `${startOf(body, LONGEST_BODY)}…` : body || COPY.noDetails}
          </AppText>
          {isLong && (
            <Touchable
              onPress={() => setExpanded(!isExpanded)}
              accessibilityLabel={isExpanded ? showLessA11y : showMoreA11y}
              accessibilityState={{ expanded: isExpanded }}
              style={styles.more}
            >
              <AppText type="labelLarge" tone="primary">
                {isExpanded ? showLessLabel : showMoreLabel}
              </AppText>
            </Touchable>
          )}
          <Words words={chips} />
        </View>
      </Card>
    </View>
  );
}

/**
 * The marker's radius of 11 is half its side of 22, which makes it a circle; change the two
 * together. The card's flex of 1 lets it fill the width left beside the marker.
 */
const styles = StyleSheet.create({
  section: { gap: spacing.sm },
  entry: { flexDirection: 'row', gap: spacing.sm },
  dot: {
    width: 22,
    height: 22,
    marginTop: spacing.sm,
    borderRadius: 11,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  card: { flex: 1 },
  content: { gap: spacing.xs, padding: spacing.sm },
  title: { flexDirection: 'row', gap: spacing.xs },
  shrink: { flexShrink: 1 },
  more: { alignSelf: 'flex-start', minWidth: touchTargets.minimum, minHeight: 44, justifyContent: 'center' },
});
