// Ends the decoy: after the right PIN, and after the phone's owner has proved to be there where the PIN asks for that.
import { isDecoyHeld } from '../../core/decoyHold';
import { CALCULATOR_EXIT_COPY } from '../../i18n/safetyCopy';
import { ownerAuthentication } from '../../phone/ownerAuthentication';
import { DecoyPinManager } from './DecoyPinManager';

type Listener = (isDecoyActive: boolean) => void;

export class DecoyModeDetector {
  private static instance?: DecoyModeDetector;
  private readonly listeners = new Set<Listener>();

  static getInstance(): DecoyModeDetector {
    DecoyModeDetector.instance ??= new DecoyModeDetector();
    return DecoyModeDetector.instance;
  }

  addListener(listener: Listener): () => void {
    this.listeners.add(listener);
    return () => {
      this.listeners.delete(listener);
    };
  }

  /** False when the owner did not prove to be there: then nothing has changed. */
  async exitDecoyMode(): Promise<boolean> {
    if (!(await this.authenticateForExit())) return false;
    for (const listener of [...this.listeners]) listener(false);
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
