// Leaves the calculator after the right PIN. If the PIN's settings ask for it, the phone's owner also has to unlock
// with the screen lock.
import { createListeners } from '~/core/createListeners';
import { isDecoyHeld, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { CALCULATOR_EXIT_COPY } from '~/i18n/safetyCopy';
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
