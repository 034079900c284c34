import { KIT_COPY } from '~/i18n/kitCopy';
import { WORDMARK_CANVAS } from './wordmarkKeyframes';

export const wordmarkFrame = (width: number) => ({
  width,
  height: (width * WORDMARK_CANVAS.height) / WORDMARK_CANVAS.width,
});

/** What a screen reader hears; nothing when the wordmark only decorates. */
export const wordmarkName = (accessible: boolean) =>
  accessible
    ? ({ accessible: true, accessibilityRole: 'image', accessibilityLabel: KIT_COPY.logo } as const)
    : ({ 'aria-hidden': true, importantForAccessibility: 'no-hide-descendants' } as const);
