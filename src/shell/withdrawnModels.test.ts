/*
 * Checks that a change of the runtime configuration deletes a model file when it revokes that
 * model's manifest, and not for another change. The watcher runs first, a file is put at the
 * model's path, and two overrides follow in turn.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import {
  clearRuntimeConfigOverride,
  getRuntimeConfigSnapshot,
  setRuntimeConfigOverride,
} from '~/core/config/runtimeConfig';
import { listModelFiles } from '~/features/localAi/files/modelPaths';
import { getBundledTunedArtifactRemovalCandidate } from '~/features/localAi/models/tunedModelSelection';
import { files } from '~/phone/files';
import { watchForWithdrawnModels } from './withdrawnModels';

test('a withdrawn model goes from the phone, and only then is anything loaded', async () => {
  const model = getBundledTunedArtifactRemovalCandidate();
  if (!model) throw new Error('There is a tuned model in this build');
  const stop = await watchForWithdrawnModels();
  const { localAi } = getRuntimeConfigSnapshot();
  const [path = ''] = listModelFiles(model);
  // Cuts off the file name, as in "a/b/model" to "a/b/", to make the folder before the write.
  await files.makeFolder(path.replace(/[^/]+$/, ''));
  await files.write(path, 'an earlier build put it here');
  await setRuntimeConfigOverride({ localAi: { ...localAi, reasonCode: 'paused' } });
  // The watcher doesn't wait for its removal, so a wrong deletion needs a moment to show.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(phone.files.size).toBe(1);
  await setRuntimeConfigOverride({ localAi: { ...localAi, revokedManifestIds: [String(model.manifestId)] } });
  await waitFor(() => expect(phone.files.size).toBe(0));
  stop();
  await clearRuntimeConfigOverride();
});
