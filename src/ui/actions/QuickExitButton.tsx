// Opens the calculator. Only the label for screen readers says "exit"; on the screen it shows a calculator.
import { KIT_COPY } from '~/i18n/kitCopy';
import { IconButton, type IconButtonProps } from './IconButton';
import { WayOut } from './WayOut';

export function QuickExitButton({ onPress, variant = 'outline' }: Pick<IconButtonProps, 'onPress' | 'variant'>) {
  return (
    <WayOut onPress={onPress}>
      <IconButton
        icon="calculator-outline"
        accessibilityLabel={KIT_COPY.quickExit.label}
        accessibilityHint={KIT_COPY.quickExit.hint}
        variant={variant}
        size="sm"
        onPress={onPress}
      />
    </WayOut>
  );
}
