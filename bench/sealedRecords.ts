import './onPretendedPhone.ts';
import { ratioOfMedians } from './ratio.ts';

const { phone } = await import('../tests/phone/index.ts');
const { crypto } = await import('../tests/phone/crypto.ts');
const { keyValueStore } = await import('../tests/phone/keyValueStore.ts');
const { encryptedKeyValueStore } = await import('../src/core/storage/encryptedKeyValueStore.ts');

const KEYS = Array.from({ length: 1000 }, (_, index) => `@offline_${index}`);
const TEXT = 'What happened '.repeat(147);
async function time(work: () => Promise<void>) { phone.reset(); const s = performance.now(); await work(); return performance.now() - s; }

async function throughTheStore() {
  await Promise.all(KEYS.map((key) => encryptedKeyValueStore.setItem(key, TEXT)));
  await encryptedKeyValueStore.multiGet(KEYS);
}
async function seq() {
  for (const key of KEYS) await encryptedKeyValueStore.setItem(key, TEXT);
  for (const key of KEYS) await encryptedKeyValueStore.getItem(key);
}
  const k = crypto.randomBytes(32);
  const context = new TextEncoder().encode('koralune:1:x');
  const plain = new TextEncoder().encode(TEXT);
  const aloneS = async () => {
    const sealed: Uint8Array[] = [];
    for (const key of KEYS) {
      sealed.push(await crypto.seal(k, crypto.randomBytes(12), plain, context));
      await keyValueStore.set(key, 'y'.repeat(2900));
    }
    for (const one of sealed) await crypto.open(k, one, context);
  };
  const alone = async () => {
    const sealed = await Promise.all(KEYS.map(async (key) => {
      const one = await crypto.seal(k, crypto.randomBytes(12), plain, context);
      await keyValueStore.set(key, 'y'.repeat(2900));
      return one;
    }));
    await Promise.all(sealed.map((one) => crypto.open(k, one, context)));
  };
console.log(await ratioOfMedians(()=>time(throughTheStore),()=>time(alone), 25), await ratioOfMedians(()=>time(seq),()=>time(aloneS), 25));
await time(throughTheStore);
console.log(phone.calls('secureStore.get').length, await time(alone), await time(aloneS), await time(throughTheStore), await time(seq));
