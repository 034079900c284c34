// The assistant of a test build, whose model is a file of the stand-in server.
import { createPretendedModel } from '../src/phone/shared/pretendedModel';
import testBuild from './browser/testBuild.json';
import { digestOf } from './server/models.ts';
import type { StandIn } from './server/standIn.ts';

/** Starts the app anew on the same phone. */
export function startAssistantApp(server: StandIn, { writingMs = 5, environment = 'development' } = {}) {
  const { file } = server.modelHost;
  jest.resetModules();
  const { buildSettings } = (require('./phone') as typeof import('./phone')).phone;
  buildSettings.runtime = { ...(buildSettings.runtime as object), environment };
  buildSettings.localAssistant = testBuild.localAssistant;
  jest.doMock('../src/data/modelFiles', () => {
    const real = jest.requireActual<typeof import('../src/data/modelFiles')>('../src/data/modelFiles');
    const proof = { sha256: digestOf(file), sizeBytes: file.length, storageRequiredBytes: file.length };
    return { ...real, MODEL_HOST: `${server.url}/models`, TUNED_MODEL_FILE: { ...real.TUNED_MODEL_FILE, ...proof } };
  });
  const model = createPretendedModel(writingMs);
  const { localModel } = require('../src/phone/localModel') as typeof import('../src/phone/localModel');
  localModel.install(model);
  return {
    model,
    ...(require('../src/features/localAi/assistant/assistantStatus') as typeof import('../src/features/localAi/assistant/assistantStatus')),
    ...(require('../src/features/localAi/assistant/activeModel') as typeof import('../src/features/localAi/assistant/activeModel')),
    ...(require('../src/features/localAi/assistant/preparation') as typeof import('../src/features/localAi/assistant/preparation')),
    ...(require('../src/features/localAi/assistant/runtimeControl') as typeof import('../src/features/localAi/assistant/runtimeControl')),
    ...(require('../src/features/localAi/assistant/replies') as typeof import('../src/features/localAi/assistant/replies')),
    pilot:
      require('../src/features/localAi/pilot/pilotDiagnostics') as typeof import('../src/features/localAi/pilot/pilotDiagnostics'),
  };
}
