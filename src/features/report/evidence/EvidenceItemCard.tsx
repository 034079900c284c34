/*
 * Draws one piece of evidence as a card with a preview, a title, status badges and a details
 * button. Labels and statuses come ready-made in vaultItem, while the raw item supplies the type,
 * the uri and the annotations. The preview is chosen in order: a missing file gets a text, a photo
 * gets PhotoPreview, and other types get an icon. For a photo, Picture lays the image over the
 * icon once there is a uri to show. The card changes no data and reports presses through its two
 * callbacks.
 */
import { Image, StyleSheet, View } from 'react-native';
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_PRIVACY_COPY } from '~/i18n/draftsCopy';
import { EVIDENCE_CARD_COPY as COPY } from '~/i18n/reportCopy';
import { appearance } from '~/phone/appearance';
import { Badge, Button, Card } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { SteadyRoom } from '~/ui/screens/SteadyRoom';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import { countPrivacyRequests, type EvidenceVaultItem, getEvidenceVaultStatusVariant } from './evidenceVault';
import { useViewUri } from './useViewUri';

/**
 * The map is partial, so a type without an entry falls back to 'document-outline' where the icon
 * is picked.
 */
const TYPE_ICONS: Partial<Record<EvidenceMediaFile['type'], IconName>> = {
  photo: 'image-outline',
  audio: 'mic-outline',
  video: 'videocam-outline',
};

export type EvidenceItemCardProps = {
  item: EvidenceMediaFile;
  /**
   * Must be built from the same item as the one above, because the card mixes the two: isMissing
   * and the title come from here, the picture and its marks from item.
   */
  vaultItem: EvidenceVaultItem;
  /** Its picture can be shown. */
  isFileHere: boolean;
  /** The item's number, starting with 1. */
  position: number;
  /**
   * Decided by the caller, since item.transcript alone does not say how the transcription went.
   */
  hasTranscript: boolean;
  width: number;
  /**
   * Reached through the photo preview alone, so a missing photo or another type of file offers no
   * way to call it from the card.
   */
  onAnnotate: () => void;
  onOpenDetails: () => void;
};

/**
 * isMissing and isFileHere are separate answers. A missing file replaces the preview with a text;
 * a photo that is neither missing nor here keeps its icon and can still be pressed.
 */
export function EvidenceItemCard(props: EvidenceItemCardProps) {
  const { item, vaultItem, isFileHere, position, hasTranscript, width, onAnnotate, onOpenDetails } = props;
  const { colors } = useTheme();
  // From a font scale of 1.3 the title loses its two-line limit and claims at least 75% of the
  // row, which makes the type badge wrap below it. At 1.2 the title is cut after two lines and
  // needs just 50%.
  const isLarge = appearance.useWindow().fontScale >= 1.3;
  const { title, typeLabel, localStatus, uploadStatus, note } = vaultItem;
  const icon = TYPE_ICONS[item.type] ?? 'document-outline';
  // The markup compares this with zero instead of testing it directly, because a bare 0 would be
  // rendered as text outside a Text element, which React Native does not allow.
  const privacyRequests = countPrivacyRequests(vaultItem);
  // Used for both the type badge beside the title and the upload badge, so the two change colour
  // together.
  const uploadVariant = getEvidenceVaultStatusVariant(uploadStatus.status);

  // The upload badge is made of two layers. A hidden badge with the notIncluded label stays in the
  // layout and fixes the room, and the real badge lies over it in an absolute View. Whatever
  // uploadStatus.label says, the row keeps its size.
  return (
    <View role="group" accessibilityLabel={COPY.label(position, typeLabel, title)} style={{ width }}>
      <Card variant="outlined" style={styles.card}>
        {vaultItem.isMissing ? (
          <View style={[styles.preview, { backgroundColor: colors.surfaceAlt }]}>
            <AppText type="bodyS" tone="textSecondary" style={styles.missing}>
              {COPY.missing(item.type)}
            </AppText>
          </View>
        ) : item.type === 'photo' ? (
          <PhotoPreview item={item} isFileHere={isFileHere} icon={icon} onPress={onAnnotate} />
        ) : (
          <View style={[styles.preview, { backgroundColor: colors.surfaceAlt }]}>
            <Icon name={icon} size={40} color={colors.textSecondary} />
          </View>
        )}
        <View style={styles.body}>
          <View style={styles.head}>
            <Icon name={icon} size={18} color={colors.textSecondary} />
            <AppText
              numberOfLines={isLarge ? undefined : 2}
              type="titleS"
              style={[styles.title, isLarge && styles.largeTitle]}
            >
              {title}
            </AppText>
            <Badge size="sm" variant={uploadVariant}>
              {typeLabel}
            </Badge>
          </View>
          <AppText type="caption" tone="textSecondary">
            {metadataLine(vaultItem)}
          </AppText>
          <View style={styles.badges}>
            <Badge size="sm" variant={getEvidenceVaultStatusVariant(localStatus.status)}>
              {localStatus.label}
            </Badge>
            {privacyRequests > 0 && (
              <Badge size="sm" variant="warning">
                {COPY.privacyBadge(privacyRequests)}
              </Badge>
            )}
            {note !== '' && (
              <Badge size="sm" variant="info">
                {COPY.notesBadge}
              </Badge>
            )}
            {hasTranscript && (
              <Badge size="sm" variant="success">
                {COPY.transcriptBadge}
              </Badge>
            )}
            {/* Its text changes while the report is sent, and must not move the button below. */}
            <View style={styles.wide}>
              <SteadyRoom isShown={false}>
                <Badge size="sm">{EVIDENCE_PRIVACY_COPY.upload.notIncluded.label}</Badge>
              </SteadyRoom>
              <View style={[StyleSheet.absoluteFill, styles.upload]}>
                <Badge size="sm" variant={uploadVariant}>
                  {uploadStatus.label}
                </Badge>
              </View>
            </View>
          </View>
          <Button
            title={COPY.details}
            accessibilityLabel={COPY.detailsLabel(typeLabel, position)}
            variant="secondary"
            size="sm"
            onPress={onOpenDetails}
            style={styles.details}
          />
        </View>
      </Card>
    </View>
  );
}

/**
 * The separators do not depend on the content: 'Camera', '2 MB' and 'Today' give 'Camera / 2 MB /
 * Today', and an empty label would leave its slash behind.
 */
const metadataLine = ({ sourceLabel, fileSizeLabel, timestampLabel }: EvidenceVaultItem) =>
  [sourceLabel, fileSizeLabel, timestampLabel].join(' / ');

type PhotoPreviewProps = { item: EvidenceMediaFile; isFileHere: boolean; icon: IconName; onPress: () => void };

/**
 * The icon is drawn first and the picture covers it, so the icon serves as the placeholder while
 * no picture can be shown. The mark count comes last to stay on top of the picture.
 */
function PhotoPreview({ item, isFileHere, icon, onPress }: PhotoPreviewProps) {
  const { colors } = useTheme();
  // A photo without an annotations list counts as 0 and gets no pencil badge.
  const marks = item.annotations?.length ?? 0;
  return (
    <Touchable
      onPress={onPress}
      accessibilityLabel={COPY.annotateLabel}
      accessibilityHint={COPY.annotateHint}
      pressedStyle={styles.pressed}
      style={[styles.preview, { backgroundColor: colors.surfaceAlt }]}
    >
      <Icon name={icon} size={40} color={colors.textSecondary} />
      {isFileHere && <Picture uri={item.uri} />}
      {marks > 0 && (
        <View style={[styles.marks, { backgroundColor: colors.surface }]}>
          <Icon name="pencil" size={12} color={colors.foreground} />
          <AppText type="labelSmall">{marks}</AppText>
        </View>
      )}
    </Touchable>
  );
}

/**
 * A component of its own so that useViewUri runs just when the file is here; a hook cannot be
 * called conditionally inside PhotoPreview.
 */
function Picture({ uri }: { uri: string }) {
  // While this gives no uri, no Image is mounted and the icon underneath stays visible.
  const shown = useViewUri(uri);
  return shown && <Image source={{ uri: shown }} resizeMode="cover" style={StyleSheet.absoluteFill} />;
}

/**
 * The growing card and body, together with the automatic top margin of details, push the button to
 * the bottom edge. Cards stretched to one height thus keep their buttons in line even when their
 * badges take up different numbers of rows. largeTitle is applied after title and so overrides its
 * minWidth.
 */
const styles = StyleSheet.create({
  card: { flexGrow: 1 },
  missing: { padding: spacing.sm, textAlign: 'center' },
  preview: { minHeight: 112, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.82 },
  marks: {
    position: 'absolute',
    top: spacing.xs,
    right: spacing.xs,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.xxs,
    paddingVertical: spacing.xxs,
    paddingHorizontal: spacing.xs,
    borderRadius: radii.badge,
  },
  body: { flexGrow: 1, gap: spacing.xs, padding: spacing.sm },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  title: { flex: 1, minWidth: '50%' },
  // The badge moves below it.
  largeTitle: { minWidth: '75%' },
  badges: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xxs },
  wide: { maxWidth: '100%' },
  upload: { alignItems: 'flex-start' },
  details: { marginTop: 'auto', alignSelf: 'stretch' },
});
