/*
 * Changes one section of the built-in controls at a time and compares the complete list of
 * problems. Because the whole list must match, a row also proves that its change breaks no other
 * rule.
 */
import {
  TUNED_ARTIFACT_CONTROLS,
  type TunedArtifactControls,
  validateTunedArtifactControls,
} from './tunedArtifactControls';

const built = TUNED_ARTIFACT_CONTROLS;
/**
 * Taken apart so that a row can spread a section and alter one field without losing the others.
 */
const { activation, rollback, selection, lifecycleOrder } = built;

const unsafe = 'tuned artifact controls contain an unsafe manifest identity';
/**
 * Shared by two rows: the same states reversed, and the right states with one too many.
 */
const wrongOrder = 'tuned artifact lifecycle order is invalid';

// The switched-off row breaks two rules at once: 'm' is a selection, and 10 is a rollout above
// zero.
test.each<[string, Partial<TunedArtifactControls>, string[]]>([
  ['the built-in record', {}, []],
  ['another order', { lifecycleOrder: [...lifecycleOrder].reverse() }, [wrongOrder]],
  ['a tenth state', { lifecycleOrder: [...lifecycleOrder, 'retired'] }, [wrongOrder]],
  [
    'a silent fallback',
    { selection: { ...selection, silentFallbackAllowed: true } },
    ['tuned artifact selection must forbid fallback and require a bundled manifest ID'],
  ],
  ['a rollback out of the folder', { rollback: { ...rollback, targetManifestId: '../x' } }, [unsafe]],
  ['a revoked id with a space', { activation: { ...activation, revokedManifestIds: ['a b'] } }, [unsafe]],
  [
    'switched off, yet selecting and rolling out',
    { activation: { ...activation, activeManifestId: 'm', rolloutPercent: 10 } },
    [
      'disabled tuned artifact controls cannot select a manifest',
      'disabled tuned artifact controls require zero rollout and disabled download',
    ],
  ],
  [
    'an artifact kept after revocation',
    { rollback: { ...rollback, removeArtifactOnRevocation: false } },
    ['tuned artifact rollback controls are incomplete'],
  ],
])('%s', (_, change, problems) => {
  expect(validateTunedArtifactControls({ ...built, ...change })).toEqual(problems);
});
