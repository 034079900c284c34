/*
 * Draws a card with a heading, two call buttons and a closing note. Pressing a button places no
 * call by itself: it hands the contact to onCall, and the caller does the rest. The number in a
 * button's title is taken from the same contact object that is handed on, so a changed contact
 * changes both together.
 */
import { KENYA_POLICE_EMERGENCY_CONTACT, type KenyaSupportContact, PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { Button } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { SetupCard } from './SetupCard';

type HelpNowCardProps = {
  copy: OnlineAssistantCopy['chat']['model'];
  note: string;
  onCall: (contact: KenyaSupportContact) => void;
};

/** Shown where no assistant is available yet, with numbers to call. */
export function HelpNowCard({ copy, note, onCall }: HelpNowCardProps) {
  const { colors } = useTheme();
  // A plain function that returns an element, not a component, so it can use the colors read
  // above.
  const call = (contact: KenyaSupportContact, title: string) => (
    <Button
      title={title}
      fullWidth
      icon={<Icon name="call" size={18} color={colors.primaryForeground} />}
      onPress={() => onCall(contact)}
    />
  );
  return (
    <SetupCard>
      <AppText accessibilityRole="header" type="titleMedium">
        {copy.helpTitle}
      </AppText>
      {call(KENYA_POLICE_EMERGENCY_CONTACT, copy.helpEmergency(KENYA_POLICE_EMERGENCY_CONTACT.displayPhone))}
      {call(PRIMARY_KENYA_GBV_CONTACT, copy.helpGbv(PRIMARY_KENYA_GBV_CONTACT.displayPhone))}
      <AppText type="bodyS" tone="textSecondary">
        {note}
      </AppText>
    </SetupCard>
  );
}
