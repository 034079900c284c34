import type { LocalModel, LocalModelModule } from '../../src/phone/contracts';
import { onReset } from './controls';

let installed: LocalModelModule | null = null;

export const localModel: LocalModel = {
  native: () => installed,
  install(substitute) {
    installed = substitute;
  },
};

onReset(() => localModel.install(null));
