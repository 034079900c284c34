/*
 * Offers the help numbers from another screen of the account. Whether the navigator has a Landing
 * route decides everything about the button: its icon, its spoken label and what a press does. The
 * dialog is opened only where there is no such route.
 */
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';
import { AUTH_COPY, LANDING_COPY } from '~/i18n/accountCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { Button, InfoModal } from '~/ui';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { HelpNumbers } from './HelpNumbers';

/** Leads back to the numbers on the first screen, or shows them right here if that screen doesn't exist now. */
export function HelpNumbersLink() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { colors } = useTheme();
  const [isOpen, setOpen] = useState(false);
  // routeNames holds the routes the navigator defines now, not those visited, so it tells whether
  // popTo has a target. Navigating to a route that isn't defined would lead nowhere, hence the
  // dialog as the other way.
  const hasLanding = navigation.getState().routeNames.includes('Landing');
  return (
    <>
      <Button
        title={AUTH_COPY.emergencyNumbers}
        accessibilityLabel={hasLanding ? AUTH_COPY.emergencyNumbersLabel : undefined}
        variant="link"
        icon={<Icon name={hasLanding ? 'chevron-back' : 'call-outline'} size={18} color={colors.primary} />}
        onPress={() => (hasLanding ? navigation.popTo('Landing') : setOpen(true))}
      />
      <InfoModal
        visible={isOpen}
        title={LANDING_COPY.helpTitle}
        description={LANDING_COPY.helpNote}
        onClose={() => setOpen(false)}
      >
        <HelpNumbers narrow />
      </InfoModal>
    </>
  );
}
