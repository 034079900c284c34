import { createLLM, estimateMemory } from 'react-native-litert-lm';
import { NitroModules } from 'react-native-nitro-modules';
import type { KoraLuneLiteRtLm, LocalModel } from './contracts';
import { files } from './files';
import { createModelRuntime } from './shared/modelRuntime';

let module: KoraLuneLiteRtLm | null | undefined;

export const localModel: LocalModel = {
  native() {
    // Only some builds carry the library: react-native.config.ts says which.
    if (module === undefined) {
      module = NitroModules.hasHybridObject('LiteRTLM') ? createModelRuntime(createLLM(), files) : null;
    }
    return module;
  },
  install(substitute) {
    module = substitute;
  },
  fits({ bytes, contextTokens }, memoryBytes) {
    const config = { backend: 'cpu', maxContextTokens: contextTokens } as const;
    const inputs = { modelFileSizeBytes: bytes, availableMemoryBytes: memoryBytes, config };
    return estimateMemory(inputs).verdict !== 'critical';
  },
};
