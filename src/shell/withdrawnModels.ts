// The maker can withdraw a language model that lies on phones: it goes as soon as the app hears of it.

import type { LocalAiRuntimeControl } from '~/core/config/runtimeConfig';
import { subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { handleLocalAssistantRuntimeConfigUpdate } from '~/features/localAi/assistant/runtimeControl';
import { getModelRootDirectory } from '~/features/localAi/files/modelPaths';
import { hydrateTunedArtifactRolloutBucket } from '~/features/localAi/models/rolloutBucket';
import { files } from '~/phone/files';

/** Until the returned function is called. */
export async function watchForWithdrawnModels(): Promise<() => void> {
  await hydrateTunedArtifactRolloutBucket().catch((error) =>
    warnOfFailure('local AI rollout assignment unavailable', error),
  );
  let last: LocalAiRuntimeControl | undefined;
  return subscribeToRuntimeConfig(({ localAi }) => {
    if (localAi === last) return;
    last = localAi;
    removeWithdrawnModel(localAi).catch((error) => {
      // The next news of the configuration tries again.
      last = undefined;
      noteFailure('local AI runtime control update failed', error);
    });
  });
}

async function removeWithdrawnModel(control: LocalAiRuntimeControl) {
  // Most phones never have a model, and load nothing of all this.
  if (!(await files.info(getModelRootDirectory())).exists) return;
  await handleLocalAssistantRuntimeConfigUpdate(control);
}
