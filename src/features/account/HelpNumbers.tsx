// Kenya's help numbers. A tap asks once and then opens the phone's dialler.
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LANDING_COPY } from '~/i18n/accountCopy';
import {
  KENYA_POLICE_EMERGENCY_CONTACT,
  KENYA_SUPPORT_RESOURCES,
  type KenyaSupportContact,
  PRIMARY_KENYA_GBV_CONTACT,
} from '~/i18n/helpLines';
import { appearance } from '~/phone/appearance';
import { Button, IconButton, InfoModal, InfoModalBullet, InfoModalSection } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useRoomForPictures } from '~/ui/hooks/useRoomForPictures';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { getTonePalette } from '~/ui/theme/tonePalette';
import { useCall } from './useCall';

/**
 * The id is also the key of the row's texts in LANDING_COPY.helpRows, so a new row needs its texts
 * there before it compiles. The tone chooses the colours of the badge and the call button.
 */
type HelpRow = {
  id: keyof typeof LANDING_COPY.helpRows;
  contact: KenyaSupportContact;
  tone: 'critical' | 'support' | 'safety';
  icon: IconName;
};

/**
 * The rows stand on the screen in this order. Their ids serve as React keys too, so none may come
 * twice.
 */
const ROWS: readonly HelpRow[] = [
  { id: 'police', contact: KENYA_POLICE_EMERGENCY_CONTACT, tone: 'critical', icon: 'warning-outline' },
  { id: 'gbv', contact: PRIMARY_KENYA_GBV_CONTACT, tone: 'support', icon: 'heart-outline' },
  { id: 'child', contact: KENYA_SUPPORT_RESOURCES.childHelpline, tone: 'safety', icon: 'happy-outline' },
];

/** In narrow places the call button is below the texts. */
export function HelpNumbers({ narrow = false }: { narrow?: boolean }) {
  const { colors } = useTheme();
  // The rows and the details share this one function, so a call takes the same path from either
  // place.
  const call = useCall();
  const { width, fontScale } = appearance.useWindow();
  // A window 349 wide is compact, one of 350 in normal type is not, and one of 400 is again at a
  // font scale of 1.3. The caller has to pass narrow inside a dialog, because the width measured
  // here is that of the window and not of the place the list stands in.
  const isCompact = narrow || width < 350 || fontScale >= 1.3;
  // Holds the contact itself, with null for closed, so the details exist only while one is chosen.
  // A call from the details leaves it set, and they stay open behind the question.
  const [detailed, setDetailed] = useState<KenyaSupportContact | null>(null);

  return (
    <View style={[styles.list, { backgroundColor: colors.surface, borderColor: colors.border }]}>
      {ROWS.map((row, index) => (
        <View key={row.id} style={index > 0 && { borderTopWidth: borders.hairline, borderTopColor: colors.divider }}>
          <HelpNumberRow
            {...row}
            isCompact={isCompact}
            onCall={() => void call(row.contact)}
            onDetails={() => setDetailed(row.contact)}
          />
        </View>
      ))}
      {detailed && (
        <ContactDetails contact={detailed} onCall={() => void call(detailed)} onClose={() => setDetailed(null)} />
      )}
    </View>
  );
}

/**
 * Builds the call and the details button first and then places them by the room there is. In a
 * compact row the call button gets a second line and fills it. The details button stays beside the
 * texts if there is room for pictures, and otherwise moves down next to the call button.
 */
function HelpNumberRow({
  id,
  contact: { displayPhone },
  tone,
  icon,
  isCompact,
  onCall,
  onDetails,
}: HelpRow & { isCompact: boolean; onCall: () => void; onDetails: () => void }) {
  const { colors } = useTheme();
  // The badge is mere decoration, so it gives way when room is short and leaves its width to the
  // texts.
  const hasRoom = useRoomForPictures();
  const palette = getTonePalette(colors, tone);
  const { title, meta } = LANDING_COPY.helpRows[id];

  // The button shows just the number, so its label adds whom it calls: "Call Emergency at 999 /
  // 112" rather than "999 / 112".
  const callButton = (
    <Touchable
      onPress={onCall}
      accessibilityLabel={LANDING_COPY.callLabel(title, displayPhone)}
      style={[styles.call, isCompact && styles.wide, { backgroundColor: palette.color }]}
    >
      <Icon name="call" size={16} color={palette.foreground} />
      <AppText type="labelLarge" style={{ color: palette.foreground }}>
        {displayPhone}
      </AppText>
    </Touchable>
  );
  const detailsButton = (
    <IconButton
      icon="information-circle-outline"
      accessibilityLabel={LANDING_COPY.detailsLabel(title)}
      onPress={onDetails}
    />
  );
  return (
    <View style={styles.row}>
      <View style={styles.line}>
        {hasRoom && (
          <View style={[styles.badge, { backgroundColor: palette.muted }]}>
            <Icon name={icon} size={20} color={palette.color} />
          </View>
        )}
        <View style={styles.texts}>
          <AppText type="titleSmall">{title}</AppText>
          <AppText type="bodySmall" tone="textSecondary">
            {meta}
          </AppText>
        </View>
        {!isCompact && callButton}
        {hasRoom && detailsButton}
      </View>
      {isCompact && (
        <View style={styles.line}>
          {callButton}
          {!hasRoom && detailsButton}
        </View>
      )}
    </View>
  );
}

/**
 * Shows one contact in a dialog: its number and hours, what to know before calling, and a call
 * button. It keeps no state; the list opens it by choosing a contact and closes it through
 * onClose.
 */
function ContactDetails({
  contact,
  onCall,
  onClose,
}: {
  contact: KenyaSupportContact;
  onCall: () => void;
  onClose: () => void;
}) {
  // The fallback title stands in for an empty label as well as for none. Each of the lines is its
  // own React key, so no two of them may be alike.
  const { fallbackTitle, numberTitle, availability, beforeTitle, beforeLines } = LANDING_COPY.details;
  return (
    <InfoModal visible title={contact.label || fallbackTitle} description={contact.description} onClose={onClose}>
      <InfoModalSection title={numberTitle}>
        <InfoModalBullet>{contact.displayPhone}</InfoModalBullet>
        <InfoModalBullet>{availability(contact.availability)}</InfoModalBullet>
      </InfoModalSection>
      <InfoModalSection title={beforeTitle}>
        {beforeLines.map((line) => (
          <InfoModalBullet key={line}>{line}</InfoModalBullet>
        ))}
      </InfoModalSection>
      <Button title={LANDING_COPY.call(contact.displayPhone)} fullWidth onPress={onCall} />
    </InfoModal>
  );
}

/**
 * Rows and call buttons have a least height, not a fixed one, so large type can make them grow.
 * The list cuts off what overflows, or the rows would cover its rounded corners. The badge is
 * round because its radius of 18 is half its side of 36.
 */
const styles = StyleSheet.create({
  list: { borderRadius: radii.card, borderWidth: borders.standard, overflow: 'hidden' },
  row: { minHeight: 72, justifyContent: 'center', gap: spacing.xs, padding: spacing.xs },
  line: { flexDirection: 'row', alignItems: 'center' },
  badge: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, paddingHorizontal: spacing.xs },
  wide: { flex: 1 },
  call: {
    minHeight: touchTargets.minimum,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xxs,
    paddingHorizontal: spacing.sm,
    borderRadius: radii.button,
  },
});
