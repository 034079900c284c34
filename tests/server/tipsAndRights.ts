// The tips and the kinds of offences, as the server's own people keep them. At first they are those that the app carries.
import builtInTags from '../../src/data/legalTags.json' with { type: 'json' };
import builtInTips from '../../src/data/tips.json' with { type: 'json' };
import type { Routes } from './routing.ts';
import type { World } from './world.ts';

export function newLibrary() {
  const tips = builtInTips.map(({ updated, hasCopySteps, copySteps, ...tip }) => ({
    ...tip,
    updated_at: updated,
    has_copy_steps: hasCopySteps,
    copy_steps: copySteps,
  }));
  return { tips: tips as unknown[], tags: builtInTags as unknown[] };
}

export function tipsAndRights({ library }: World): Routes {
  return {
    'GET /api/tips': () => ({ tips: library.tips }),
    'GET /api/legal-tags': () => ({ tags: library.tags }),
  };
}
