// Import this first: Node then loads the app's own modules as Jest does, on the phone that is held in memory.
import { registerHooks } from 'node:module';

registerHooks({
  resolve(specifier, context, next) {
    const capability = /^~\/phone\/(?!contracts)(\w+)$/.exec(specifier)?.[1];
    if (capability) return next(new URL(`../tests/phone/${capability}.ts`, import.meta.url).href, context);
    if (specifier.startsWith('~/')) {
      return next(new URL(`../src/${specifier.slice(2)}.ts`, import.meta.url).href, context);
    }
    const isOurs = specifier.startsWith('.') && !context.parentURL?.includes('/node_modules/');
    const found = next(isOurs && !/\.(ts|m?js|json)$/.test(specifier) ? `${specifier}.ts` : specifier, context);
    // Metro and Jest read JSON without being told so.
    return found.url.endsWith('.json') ? { ...found, importAttributes: { type: 'json' } } : found;
  },
});
