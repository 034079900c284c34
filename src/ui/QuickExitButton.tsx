// QuickExitButton.tsx: the way out. Its label says "exit" only to a screen reader; anyone looking on sees a calculator.
import { IconButton, type IconButtonProps } from './IconButton';

export function QuickExitButton({ onPress, variant = 'outline' }: Pick<IconButtonProps, 'onPress' | 'variant'>) {
  return (
    <IconButton
      icon="calculator-outline"
      accessibilityLabel="Quick exit"
      accessibilityHint="Opens the calculator decoy screen."
      variant={variant}
      size="sm"
      onPress={onPress}
    />
  );
}
