/*
 * Finds the library that runs a language model on the phone and judges whether a model fits into
 * memory. The library and the module built on it are made on first use and then kept: undefined
 * means not looked for yet, null means not there.
 */
import { createLLM, estimateMemory } from 'react-native-litert-lm';
import { NitroModules } from 'react-native-nitro-modules';
import type { KoraLuneLiteRtLm, LocalModel } from './contracts';
import { files } from './files';
import { createModelRuntime } from './shared/modelRuntime';

let library: ReturnType<typeof createLLM> | null | undefined;
let module: KoraLuneLiteRtLm | null | undefined;

function findLibrary() {
  // Only some builds carry it: react-native.config.ts says which.
  if (library === undefined) library = NitroModules.hasHybridObject('LiteRTLM') ? createLLM() : null;
  return library;
}

export const localModel: LocalModel = {
  native() {
    const found = findLibrary();
    if (module === undefined) module = found && createModelRuntime(found, files);
    return module;
  },
  install(substitute) {
    // Later calls of native give the substitute, while fits goes on asking the library.
    module = substitute;
  },
  fits({ bytes, contextTokens }) {
    const availableMemoryBytes = findLibrary()?.getMemoryUsage().availableMemoryBytes;
    // Without a memory reading there is no ground for refusing a model.
    if (availableMemoryBytes === undefined) return true;
    const config = { backend: 'cpu', maxContextTokens: contextTokens } as const;
    // Any verdict short of critical fits: in the test, 2.6 GB pass with 6 GB free but not with 3.
    return estimateMemory({ modelFileSizeBytes: bytes, availableMemoryBytes, config }).verdict !== 'critical';
  },
};
