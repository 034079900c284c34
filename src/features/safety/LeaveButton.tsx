import { QuickExitButton } from '~/ui/actions/QuickExitButton';
import { useQuickExit } from './useCanUnlockCalculator';

/** Quick exit, for every screen that opens from inside the app. Nothing shows where there is no calculator to go to. */
export function LeaveButton() {
  const { quickExitAvailable, quickExit } = useQuickExit();
  return quickExitAvailable && <QuickExitButton variant="ghost" onPress={() => void quickExit()} />;
}
