import type { LocalModel, LocalModelModule } from './contracts';
import { createPretendedModel } from './shared/pretendedModel';

let module: LocalModelModule | null = createPretendedModel(3000);

export const localModel: LocalModel = {
  native: () => module,
  install(substitute) {
    module = substitute;
  },
};
