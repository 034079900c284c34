// npm run provider-pack: writes the digest of the built-in directory into its manifest. Run it after every change to
// src/data/providerPack/pack.json: a pack that its manifest doesn't vouch for leaves the directory empty.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { canonicalProviderPackJson } from '../src/data/providerPack/canonicalProviderPackJson.ts';

const folder = new URL('../src/data/providerPack/', import.meta.url);
const read = (name: string) => JSON.parse(readFileSync(new URL(name, folder), 'utf8'));

const pack = read('pack.json');
const packSha256 = createHash('sha256').update(canonicalProviderPackJson(pack)).digest('hex');
const manifest = {
  ...read('manifest.json'),
  manifestId: `${pack.packId}-${pack.version}`,
  packId: pack.packId,
  packVersion: pack.version,
  packSha256,
  createdAt: pack.updatedAt,
  expiresAt: pack.expiresAt,
};
writeFileSync(new URL('manifest.json', folder), `${JSON.stringify(manifest, null, 2)}\n`);
console.log(`${manifest.manifestId}: ${packSha256}`);
