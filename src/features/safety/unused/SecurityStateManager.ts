// Nothing in the app uses this at present.
import { createListeners } from '~/core/createListeners';
import { QuickExitManager } from '../QuickExitManager';

/** Lets the gesture for quick exit rest and work again, until the app is closed. */
export class SecurityStateManager {
  private static instance?: SecurityStateManager;
  private isSecure = false;
  private readonly listeners = createListeners<[isSecure: boolean]>();

  static getInstance(): SecurityStateManager {
    SecurityStateManager.instance ??= new SecurityStateManager();
    return SecurityStateManager.instance;
  }

  enableSecureMode(): void {
    QuickExitManager.getInstance().enable();
    this.change(true);
  }

  disableSecureMode(): void {
    QuickExitManager.getInstance().disable();
    this.change(false);
  }

  isInSecureMode(): boolean {
    return this.isSecure;
  }

  addListener(listener: (isSecure: boolean) => void): () => void {
    return this.listeners.add(listener);
  }

  private change(isSecure: boolean) {
    this.isSecure = isSecure;
    this.listeners.tell(isSecure);
  }
}
