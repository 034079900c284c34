import { phone } from 'tests/phone';
import { crypto } from '../../src/phone/crypto';
import { database } from '../../src/phone/database';
import { files } from '../../src/phone/files';
import { keyValueStore } from '../../src/phone/keyValueStore';

test('smoke', async () => {
  await keyValueStore.set('a', '');
  expect(phone.keyValues.get('a')).toBe('');
  await files.makeFolder(`${phone.documents}a/b`);
  await files.write(`${phone.documents}a/b/c`, 'hä');
  expect(await files.list(phone.documents)).toEqual(['a']);
  expect(await files.readBytes(`${phone.documents}a/b/c`)).toStrictEqual(new TextEncoder().encode('hä'));
  const key = crypto.randomBytes(32);
  const sealed = await crypto.seal(key, crypto.randomBytes(12), new Uint8Array([1, 2]), new Uint8Array());
  expect(await crypto.open(key, sealed, new Uint8Array())).toEqual(new Uint8Array([1, 2]));
  const db = await database.open('x.db');
  await db?.exec('PRAGMA journal_mode = WAL; CREATE TABLE t (a TEXT, b BLOB)');
  await db?.transaction(async (tx) => {
    await tx.run('INSERT INTO t VALUES (?, ?)', 'a', new Uint8Array([1]));
    expect(await db.first('SELECT * FROM t')).toBeNull();
    await expect(db.run('DELETE FROM t')).rejects.toThrow('locked');
  });
  expect(await db?.all('SELECT * FROM t')).toStrictEqual([{ a: 'a', b: new Uint8Array([1]) }]);
});
