// Nothing in the app uses this at present.
import { createListeners } from '~/core/createListeners';

/** Android lets no app close itself without a trace, so leaving always means the calculator. */
export class AppExitHandler {
  private static instance?: AppExitHandler;
  private readonly listeners = createListeners();

  static getInstance(): AppExitHandler {
    AppExitHandler.instance ??= new AppExitHandler();
    return AppExitHandler.instance;
  }

  addExitListener(listener: () => void): () => void {
    return this.listeners.add(listener);
  }

  async forceExit(): Promise<boolean> {
    return false;
  }
}
