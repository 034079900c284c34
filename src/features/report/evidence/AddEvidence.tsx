/*
 * Shows a panel that opens a sheet of evidence sources, and turns the same panel into a recording
 * display while sound is recorded. The component keeps nothing but whether the sheet is open;
 * being busy, the start of a recording and being disabled come from the parent. A choice goes back
 * up through onCapture or onToggleRecording, and the parent's new props then change the panel, the
 * sheet's audio entry and which sources can be chosen.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { EVIDENCE_CAPTURE_COPY as COPY, EVIDENCE_STEP_COPY } from '~/i18n/reportCopy';
import { ActionSheet } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, feedback, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { EVIDENCE_SOURCES, type EvidenceSource } from './evidenceSources';
import { RecordingRow } from './RecordingRow';

const PANEL = EVIDENCE_STEP_COPY.upload;

type AddEvidenceProps = {
  /** A file is being added to the report. */
  isBusy: boolean;
  /** Left out while nothing is recorded. */
  recordingSince?: number;
  /**
   * Blocks the panel and the sheet's entries alike, whereas isBusy and a running recording block
   * entries but leave the panel pressable.
   */
  disabled: boolean;
  onCapture: (source: EvidenceSource) => void;
  /**
   * Serves both directions: the sheet's audio entry starts or stops with it, and the stop button
   * in the recording row calls it too.
   */
  onToggleRecording: () => void;
};

/** One large button. What can be added, and the phone's permission questions, come after it. */
export function AddEvidence({ isBusy, recordingSince, disabled, onCapture, onToggleRecording }: AddEvidenceProps) {
  const { colors } = useTheme();
  const [isOpen, setOpen] = useState(false);
  // Compared with undefined and not by truthiness, so a start time of 0 would still count as
  // recording.
  const isRecording = recordingSince !== undefined;
  // The order of the keys in EVIDENCE_SOURCES is the order in the sheet. The first two stand above
  // the audio entry and the rest below it, so reordering the keys moves entries across that split.
  const sources = (Object.keys(EVIDENCE_SOURCES) as EvidenceSource[]).map((source) => ({
    title: EVIDENCE_SOURCES[source].title,
    icon: EVIDENCE_SOURCES[source].icon,
    disabled: disabled || isBusy || isRecording,
    onPress: () => onCapture(source),
  }));

  // The recording row is laid over the panel as a sibling, not a child, so its stop button isn't
  // nested inside another button. The panel's words stay mounted but transparent, which keeps the
  // panel's height unchanged.
  return (
    <>
      <View>
        <Touchable
          onPress={() => setOpen(true)}
          disabled={disabled}
          accessibilityLabel={PANEL.label}
          accessibilityHint={PANEL.hint}
          accessibilityState={{ busy: isBusy }}
          pressedStyle={{ opacity: feedback.opacity.pressed }}
          style={[
            styles.panel,
            isRecording
              ? { backgroundColor: colors.dangerMuted, borderColor: colors.destructive }
              : { backgroundColor: colors.surface, borderColor: colors.primary },
          ]}
        >
          <View style={[styles.disc, { backgroundColor: isRecording ? colors.surface : colors.primaryMuted }]}>
            {isBusy && <ActivityIndicator color={colors.primary} aria-hidden />}
            {!isBusy && isRecording && <Icon name="mic" size={24} color={colors.destructive} />}
            {!isBusy && !isRecording && <Icon name="cloud-upload-outline" size={24} color={colors.primary} />}
          </View>
          <View style={[styles.texts, isRecording && styles.unseen]}>
            <AppText type="titleS">{PANEL.title}</AppText>
            <AppText type="bodyS" tone="textSecondary">
              {PANEL.caption}
            </AppText>
          </View>
        </Touchable>
        {isRecording && (
          <View style={styles.overTexts}>
            <RecordingRow startedAt={recordingSince} onStop={onToggleRecording} />
          </View>
        )}
      </View>
      <ActionSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={COPY.title}
        message={COPY.message}
        cancelText={COPY.cancel}
        actions={[
          ...sources.slice(0, 2),
          {
            title: isRecording ? COPY.stopAudio : COPY.recordAudio,
            icon: 'mic-outline',
            destructive: isRecording,
            disabled: disabled || isBusy,
            onPress: onToggleRecording,
          },
          ...sources.slice(2),
        ]}
      />
    </>
  );
}

/**
 * The left edge of overTexts adds up the panel's padding, the disc's width and the gap, so it must
 * follow when one of those changes. With 'box-none' the layer itself takes no touches: a tap
 * beside the stop button reaches the panel underneath.
 */
const styles = StyleSheet.create({
  panel: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.card,
    borderWidth: borders.standard,
    borderStyle: 'dashed',
  },
  disc: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    borderRadius: radii.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, gap: spacing.xxs },
  unseen: { opacity: 0 },
  // The clock and its button take the room of the panel's words, so that nothing below moves for them.
  overTexts: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: spacing.md + touchTargets.minimum + spacing.sm,
    right: spacing.md,
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
});
