import { linksLocalModel } from './build.settings.ts';

// The runtime of the on-device model is large: only builds that may start it carry it.
const leftOut = { 'react-native-litert-lm': { platforms: { android: null } } };

export default { dependencies: linksLocalModel ? {} : leftOut };
