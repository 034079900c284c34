// Leaves the calculator after the right PIN. If the PIN's settings ask for it, the phone's owner also has to unlock
// with the screen lock.
import { createListeners } from '~/core/createListeners';
import { isDecoyHeld, pickDecoyNavigation, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { CALCULATOR_EXIT_COPY } from '~/i18n/safetyCopy';
import { resetToCalculatorDecoyIfUnlockable } from '~/navigation/resetToCalculator';
import { ownerAuthentication } from '~/phone/ownerAuthentication';

type Listener = (isDecoyActive: boolean) => void;

export class DecoyModeDetector {
  private static instance?: DecoyModeDetector;
  private readonly listeners = createListeners<[isDecoyActive: boolean]>();

  static getInstance(): DecoyModeDetector {
    DecoyModeDetector.instance ??= new DecoyModeDetector();
    return DecoyModeDetector.instance;
  }

  addListener(listener: Listener): () => void {
    return this.listeners.add(listener);
  }

  /** Shows the calculator, if a PIN leads back from it. */
  async enterDecoyMode(): Promise<void> {
    const canUnlock = () => DecoyPinManager.getInstance().canUnlockCalculator();
    // The app's whole navigation, which has registered itself.
    const isShown = await resetToCalculatorDecoyIfUnlockable(pickDecoyNavigation({}), canUnlock);
    if (isShown) this.listeners.tell(true);
  }

  /** A calculator that stood in front when the app was closed comes back without this. */
  async shouldShowDecoyOnLaunch(): Promise<boolean> {
    return false;
  }

  /** Returns false if the owner did not unlock; then nothing has changed. */
  async exitDecoyMode(): Promise<boolean> {
    if (!(await this.authenticateForExit())) return false;
    releaseDecoyHold();
    this.listeners.tell(false);
    return true;
  }

  isDecoyActive(): boolean {
    return isDecoyHeld();
  }

  private async authenticateForExit(): Promise<boolean> {
    try {
      if (!(await DecoyPinManager.getInstance().shouldRequireToExit())) return true;
      return await ownerAuthentication.authenticate(CALCULATOR_EXIT_COPY.prompt, CALCULATOR_EXIT_COPY.cancel);
    } catch {
      return false;
    }
  }
}
