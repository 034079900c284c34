// Tests that every implementation of the phone has to pass. Each one runs on a fresh phone and lists the expected
// answers, as plain values that a browser can pass to the test outside.
import type { Crypto, Files, KeyValueStore, SecureStore, Transfers } from '../../src/phone/contracts.ts';

export type Faces = {
  keyValueStore: KeyValueStore;
  secureStore: SecureStore;
  files: Files;
  transfers: Transfers;
  crypto: Crypto;
};

/**
 * `run` gets the faces and the address of the test server. Its result is compared as a whole with
 * `answers`, so the order within a returned list matters too.
 */
type Promised = { run(faces: Faces, server: string): Promise<unknown>; answers: unknown };

/**
 * Turns a rejection into true and a success into false, so that a refusal can stand among the
 * plain answers. The error itself is not compared. A call that throws before it returns a promise
 * is not caught here and fails the test.
 */
const refused = (call: Promise<unknown>) =>
  call.then(
    () => false,
    () => true,
  );
/**
 * Pads each byte to two digits. Otherwise the bytes 1 and 2 would read "12", just like the single
 * byte 18.
 */
const hex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
const bytes = (...values: number[]) => new Uint8Array(values);
const text = (value: string) => new TextEncoder().encode(value);

export const storageContract: Record<string, Promised> = {
  'a plain value is there until it is removed, and empty text is a value': {
    async run({ keyValueStore }) {
      await keyValueStore.set('empty', '');
      // Six characters 1,200,000 times make the 7,200,000 in the answers. Only the length is
      // returned, which keeps the text itself out of the comparison.
      await keyValueStore.set('long', 'draft '.repeat(1_200_000));
      // Removing a key that was never set has to succeed, since a rejection here would end the
      // run.
      await keyValueStore.remove('missing');
      // Read before the removal: a stored empty text has to come back as '' and only a removed one
      // as null.
      const before = [await keyValueStore.get('empty'), (await keyValueStore.get('long'))?.length];
      await keyValueStore.remove('empty');
      return [...before, await keyValueStore.get('empty'), await keyValueStore.keys()];
    },
    answers: ['', 7_200_000, null, ['long']],
  },
  'several plain values change in order': {
    async run({ keyValueStore }) {
      // The key 'a' comes twice, and the later pair has to win, so 'second' is expected.
      await keyValueStore.setMany([
        ['a', 'first'],
        ['a', 'second'],
        ['b', 'kept'],
        ['c', 'gone'],
      ]);
      await keyValueStore.removeMany(['c', 'missing']);
      // Sorted here because the contract promises no order of the keys.
      return [await keyValueStore.get('a'), (await keyValueStore.keys()).sort()];
    },
    answers: ['second', ['a', 'b']],
  },
  'each service of the secure store is a space of its own': {
    async run({ secureStore }) {
      // No service and the service 'default' have to be two spaces: if they were one, 'named'
      // would replace 'phone'.
      await secureStore.set('pin', 'phone');
      await secureStore.set('pin', 'named', 'default');
      await secureStore.set('pin', 'other', 'other');
      await secureStore.remove('pin', 'other');
      await secureStore.remove('missing');
      return [
        await secureStore.get('pin'),
        await secureStore.get('pin', 'default'),
        await secureStore.get('pin', 'other'),
        await refused(secureStore.set('a name', 'value')),
      ];
    },
    answers: ['phone', 'named', null, true],
  },
  'a folder is made with its parents, lists its names and goes as a whole': {
    async run({ files }) {
      const folder = `${files.documents}reports/one`;
      await files.makeFolder(folder);
      // Making a folder that is already there has to succeed, also with a slash at the end.
      await files.makeFolder(`${folder}/`);
      await files.write(`${folder}/note.txt`, 'note');
      // Asked with and without the slash at the end. Both lists hold bare names, not paths.
      const listed = [await files.list(`${files.documents}reports/`), await files.list(folder)];
      const info = await files.info(folder);
      await files.remove(`${files.documents}reports`);
      // Once the parent is removed, `info` and `list` still answer for what was inside: one says
      // that nothing exists, the other gives an empty list.
      return [...listed, info.isDirectory, await files.info(`${folder}/note.txt`), await files.list(folder)];
    },
    answers: [['one'], ['note.txt'], true, { exists: false, isDirectory: false }, []],
  },
  'a file is replaced by write and copy, and grows by append': {
    async run({ files }) {
      const [a, b] = [`${files.documents}a`, `${files.cache}b`];
      await files.write(a, 'a longer text than the next');
      // Shorter than the text before, so leftovers of the first write would show. It has three
      // letters but four bytes in UTF-8, as "ë" takes two, hence the size of 4.
      await files.write(a, 'Zoë');
      // The file does not exist yet, so the first append has to create it.
      await files.append(b, bytes(1));
      await files.append(b, bytes(2, 3));
      const grown = hex(await files.readBytes(b));
      await files.copy(a, b);
      // Picks out three properties, so that anything else an implementation reports does not
      // disturb the comparison.
      const { exists, isDirectory, size } = await files.info(b);
      await files.remove(a);
      // The second removal finds nothing and has to succeed all the same.
      await files.remove(a);
      return [grown, await files.readText(b), { exists, isDirectory, size }, await files.sha256(b)];
    },
    answers: [
      '010203',
      'Zoë',
      { exists: true, isDirectory: false, size: 4 },
      'c6a12698582fc1104ea24107a2d7268145ff06ef859707729d01fd060897f067',
    ],
  },
  'a moved file is in its new place only, also over an older one': {
    async run({ files }) {
      const [a, b] = [`${files.documents}a`, `${files.documents}b`];
      await files.write(a, 'new');
      await files.write(b, 'older');
      await files.move(a, b);
      // By now `a` has been moved away, so the second move has no source and must be refused.
      return [await files.readText(b), (await files.info(a)).exists, await refused(files.move(a, b))];
    },
    answers: ['new', false, true],
  },
  'a file is read piece by piece': {
    async run({ files }) {
      await files.write(`${files.cache}long`, bytes(1, 2, 3, 4, 5));
      const reader = await files.open(`${files.cache}long`);
      // Five bytes read in twos give two, two and one. The fourth read is at the end and gives an
      // empty piece, not an error.
      const pieces = [await reader.read(2), await reader.read(2), await reader.read(2), await reader.read(2)];
      reader.close();
      return pieces.map(hex);
    },
    answers: ['0102', '0304', '05', ''],
  },
  'what is missing cannot be read, and a missing folder takes no file': {
    run: async ({ files }) =>
      Promise.all([
        refused(files.readText(`${files.documents}missing`)),
        refused(files.copy(`${files.documents}missing`, `${files.documents}copy`)),
        refused(files.sha256(`${files.documents}missing`)),
        refused(files.write(`${files.documents}nowhere/note`, 'note')),
      ]),
    answers: [true, true, true, true],
  },
  'what is sealed is nonce, ciphertext and tag of AES-256-GCM in Base64': {
    // Fixed inputs allow a fixed answer: 12 bytes of nonce, 16 of ciphertext and 16 of tag are 44
    // bytes, which make 60 characters of Base64.
    run: ({ crypto }) => crypto.seal(new Uint8Array(32), new Uint8Array(12), new Uint8Array(16), bytes()),
    answers: 'AAAAAAAAAAAAAAAAzqdAPU1ga24HTsXTuvOdGNDRyKeZmWvwJluYtdSKuRk=',
  },
  'sealed bytes open only as they were sealed': {
    async run({ crypto }) {
      const [key, context] = [crypto.randomBytes(32), text('draft 1')];
      const sealed = await crypto.seal(key, crypto.randomBytes(12), text('what happened'), context);
      // Replaces the character at index 20, which lies in byte 15 and so behind the 12 bytes of
      // nonce, in the ciphertext. "A" becomes "B" and anything else becomes "A", so the text
      // really changes and is still Base64.
      const changed = sealed.replace(/^(.{20})./, (_, start) => start + (sealed[20] === 'A' ? 'B' : 'A'));
      // Another context, another key and a changed byte each have to be refused. The last case
      // keeps 20 characters, or 15 bytes, which is too short for a nonce and a tag.
      return [
        new TextDecoder().decode(await crypto.open(key, sealed, context)),
        await refused(crypto.open(key, sealed, text('draft 2'))),
        await refused(crypto.open(crypto.randomBytes(32), sealed, context)),
        await refused(crypto.open(key, changed, context)),
        await refused(crypto.open(key, sealed.slice(0, 20), context)),
      ];
    },
    answers: ['what happened', true, true, true, true],
  },
  'a key that is too short seals nothing, and neither does a nonce of another length': {
    // AES also knows 16-byte keys and GCM also knows other nonce lengths, so a library may accept
    // both of these. The contract wants them refused.
    run: ({ crypto }) =>
      Promise.all([
        refused(crypto.seal(crypto.randomBytes(16), crypto.randomBytes(12), text('a'), text('b'))),
        refused(crypto.seal(crypto.randomBytes(32), crypto.randomBytes(16), text('a'), text('b'))),
      ]),
    answers: [true, true],
  },
  'hashes and derived keys are the standard ones': {
    async run({ crypto }) {
      // Fed in two pieces, the stream has to reach the same hash as "abc" given at once, as text
      // or as bytes.
      const stream = crypto.sha256Stream();
      stream.update(text('a'));
      stream.update(text('bc'));
      const key = await crypto.pbkdf2Sha256(text('password'), text('salt'), 4096, 32);
      return [crypto.sha256('abc'), crypto.sha256(text('abc')), stream.digest(), hex(key)];
    },
    answers: [
      'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
      'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
      'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
      'c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a',
    ],
  },
  'a download writes the file, and nothing when the server refuses': {
    async run({ files, transfers }, server) {
      const to = `${files.documents}letters`;
      await files.write(to, 'before');
      // The refusal comes with a body, "an error page", which must not end up in the file. The
      // file is therefore read before the second download replaces it.
      const refusal = await transfers.download(`${server}/missing`, to);
      const before = await files.readText(to);
      return [refusal, before, await transfers.download(`${server}/letters`, to), (await files.info(to)).size];
    },
    answers: [{ status: 404 }, 'before', { status: 200 }, 200_000],
  },
  'a paused download goes on where it stopped, also from what was stored': {
    async run({ crypto, files, transfers }, server) {
      const to = `${files.documents}letters`;
      // A placeholder until the promise below puts its `resolve` here, which happens at once,
      // before the transfer starts.
      let reached = () => {};
      const halfway = new Promise<void>((resolve) => {
        reached = resolve;
      });
      // Collects each total that is reported. The resumed answer carries only the remaining
      // 100,000 bytes, so a transfer that took its length for the total would add a second number
      // to the set.
      const expected = new Set<number>();
      const first = transfers.resumable(`${server}/letters?halfway`, to, (written, all) => {
        expected.add(all);
        if (written >= 100_000) reached();
      });
      // Not awaited yet: the server falls silent halfway, and this promise is expected to give
      // null once the transfer is paused.
      const started = first.start();
      await halfway;
      // The trip through JSON shows that the saved state can be stored as text and used later.
      const saved = JSON.parse(JSON.stringify(await first.pause()));
      const second = transfers.resumable(`${server}/letters`, to, (_written, all) => expected.add(all), saved);
      const finished = await second.start();
      // Compares the content and not just the size, so a piece that was doubled, lost or misplaced
      // at the seam is noticed.
      const whole = crypto.sha256(letters()) === (await files.sha256(to));
      return [await started, saved.written, finished, whole, [...expected]];
    },
    answers: [null, 100_000, { status: 200 }, true, [200_000]],
  },
  'an upload sends the fields in order and then the file under its name': {
    async run({ files, transfers }, server) {
      await files.write(`${files.cache}on-disk`, 'content');
      // The name differs from the one on disk, so the answer shows which of the two was sent.
      // Likewise, the fields below are not in alphabetical order, so sorting them would show.
      const file = { uri: `${files.cache}on-disk`, name: 'photo.jpg', mimeType: 'image/jpeg' };
      const to = {
        url: `${server}/upload`,
        method: 'PUT' as const,
        fields: { b: '1', a: '2' },
        headers: { 'X-Case': '7' },
      };
      const answer = await transfers.upload(to, file);
      return [answer.status, JSON.parse(answer.body)];
    },
    answers: [
      201,
      {
        method: 'PUT',
        case: '7',
        parts: ['name="b" 1', 'name="a" 2', 'name="file"; filename="photo.jpg" Content-Type: image/jpeg content'],
      },
    ],
  },
};

/** What the test server sends as "/letters". */
export function letters(): Uint8Array {
  // Small letters in steps of seven: a, h, o, v, c and so on, repeating after 26. Position 100,000
  // holds "c", as 100,000 % 26 is 4 and 28 % 26 is 2, so a download that wrongly began again at
  // "a" would not match.
  return Uint8Array.from({ length: 200_000 }, (_, index) => 97 + ((index * 7) % 26));
}
