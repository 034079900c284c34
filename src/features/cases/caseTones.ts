import type { SemanticTone } from '~/ui/theme/tonePalette';
import type { CaseTone } from './state/caseDisplayState';

/** How the kit names the colour of a case's state. */
export const KIT_TONES: Readonly<Record<CaseTone, SemanticTone>> = {
  success: 'success',
  warning: 'warning',
  destructive: 'destructive',
  info: 'primary',
  muted: 'neutral',
};
