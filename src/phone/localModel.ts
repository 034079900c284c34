import { requireOptionalNativeModule } from 'expo';
import type { LocalModel, LocalModelModule } from './contracts';

let substitute: LocalModelModule | null | undefined;

export const localModel: LocalModel = {
  native: () =>
    substitute === undefined ? requireOptionalNativeModule<LocalModelModule>('KoraLuneLiteRtLm') : substitute,
  install(module) {
    substitute = module;
  },
};
