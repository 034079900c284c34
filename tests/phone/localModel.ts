/*
 * Holds the model that a test installs, with null before that and after each reset.
 */
import type { KoraLuneLiteRtLm, LocalModel } from '~/phone/contracts';
import { onReset } from './controls';

let installed: KoraLuneLiteRtLm | null = null;

export const localModel: LocalModel = {
  native: () => installed,
  install(substitute) {
    installed = substitute;
  },
  fits: () => true,
};

onReset(() => localModel.install(null));
