// The way out. Its label says "exit" only to a screen reader; anyone looking on sees a calculator.
import { KIT_COPY } from '../../i18n/kitCopy';
import { IconButton, type IconButtonProps } from './IconButton';

export function QuickExitButton({ onPress, variant = 'outline' }: Pick<IconButtonProps, 'onPress' | 'variant'>) {
  return (
    <IconButton
      icon="calculator-outline"
      accessibilityLabel={KIT_COPY.quickExit.label}
      accessibilityHint={KIT_COPY.quickExit.hint}
      variant={variant}
      size="sm"
      onPress={onPress}
    />
  );
}
