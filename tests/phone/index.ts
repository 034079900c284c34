// The phone that every unit and screen test runs on, and what a test does to it.
import { controls } from './controls';
import { buildSettings } from './device';
import { cache, documents, fileBytes } from './files';
import { keyValues } from './keyValueStore';
import { setNetwork } from './network';
import { secureItems } from './secureStore';

export const phone = {
  keyValues,
  secureItems,
  files: fileBytes,
  documents,
  cache,
  buildSettings,
  setNetwork,
  ...controls,
};
