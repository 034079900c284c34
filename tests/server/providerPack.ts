// The directory's pack of listings. The built-in app never asks for it: its controls keep that switched off.
import { Refusal, type Routes } from './routing.ts';
import type { World } from './world.ts';

export type ServedPack = { pack: unknown; manifest: unknown };

export function providerPack(world: World): Routes {
  return {
    'GET /api/provider-pack': () => {
      if (!world.directory.served) throw new Refusal(404, 'not_found', 'No pack is released');
      return world.directory.served;
    },
  };
}
