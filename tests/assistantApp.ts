// The assistant of a test build, whose model is a file of the stand-in server.
import { createPretendedModel } from '~/phone/shared/pretendedModel';
import testBuild from './browser/testBuild.json';
import { digestOf } from './server/models.ts';
import type { StandIn } from './server/standIn.ts';

/** Starts the app anew on the same phone. */
export function startAssistantApp(server: StandIn, { writingMs = 5, environment = 'development' } = {}) {
  const { file } = server.modelHost;
  // The requires below now load fresh copies of the app's modules, which is what makes this a new
  // start on old storage.
  jest.resetModules();
  const { buildSettings } = (require('./phone') as typeof import('./phone')).phone;
  // Set before the requires below, so that a module that reads the settings while loading finds
  // these.
  buildSettings.runtime = { ...(buildSettings.runtime as object), environment };
  buildSettings.localAssistant = testBuild.localAssistant;
  // Unlike jest.mock, doMock is not hoisted: the factory may use the server and file from here,
  // but only later requires get the mock.
  jest.doMock('~/data/modelFiles', () => {
    const real = jest.requireActual<typeof import('~/data/modelFiles')>('~/data/modelFiles');
    // Taken from the very bytes the server holds, so the expected digest and sizes agree with the
    // download.
    const proof = { sha256: digestOf(file), sizeBytes: file.length, storageRequiredBytes: file.length };
    return { ...real, MODEL_HOST: `${server.url}/models`, TUNED_MODEL_FILE: { ...real.TUNED_MODEL_FILE, ...proof } };
  });
  const model = createPretendedModel(writingMs);
  const { localModel } = require('~/phone/localModel') as typeof import('~/phone/localModel');
  // No reset comes in between, so the assistant's modules below share this localModel with the
  // model already installed.
  localModel.install(model);
  return {
    model,
    ...(require('~/features/localAi/assistant/assistantStatus') as typeof import('~/features/localAi/assistant/assistantStatus')),
    ...(require('~/features/localAi/assistant/activeModel') as typeof import('~/features/localAi/assistant/activeModel')),
    ...(require('~/features/localAi/assistant/preparation') as typeof import('~/features/localAi/assistant/preparation')),
    ...(require('~/features/localAi/assistant/runtimeControl') as typeof import('~/features/localAi/assistant/runtimeControl')),
    ...(require('~/features/localAi/assistant/replies') as typeof import('~/features/localAi/assistant/replies')),
    pilot:
      require('~/features/localAi/pilot/pilotDiagnostics') as typeof import('~/features/localAi/pilot/pilotDiagnostics'),
  };
}
