/*
 * Lends the preview a pretended model in place of a native one; `install` swaps it for all later
 * `native()` calls.
 */
import type { KoraLuneLiteRtLm, LocalModel } from './contracts';
import { createPretendedModel } from './shared/pretendedModel';

let module: KoraLuneLiteRtLm | null = createPretendedModel(3000);

export const localModel: LocalModel = {
  native: () => module,
  install(substitute) {
    module = substitute;
  },
  fits: () => true,
};
