/*
 * Runs the app's SQL on files in a temporary folder, which is made at the first `open` and deleted
 * at a reset. Statements outside a transaction share one connection per file, while each
 * transaction gets its own. Both are wrapped by `face`, so their statements are operations of the
 * same names.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import type { Database, Databases } from '~/phone/contracts';
import { lasting, onClose, onReset, operation } from './controls';

// Real SQLite on a real file, so that two connections lock each other out as they do on the phone.
const disk = lasting('database', () => ({ folder: null as string | null, open: new Map<string, DatabaseSync>() }));

export const database: Databases = {
  open: (name) =>
    operation('database.open', [name], () => {
      disk.folder ??= mkdtempSync(join(tmpdir(), 'koralune-'));
      const path = join(disk.folder, name);
      // Opening a name twice gives the same connection, also after the modules are loaded anew,
      // since `disk` outlasts them.
      const connection = disk.open.get(path) ?? connect(path);
      disk.open.set(path, connection);
      return face(connection, path);
    }),
};

function connect(path: string) {
  const connection = new DatabaseSync(path);
  // The app's own SQLite is built with this.
  connection.exec('PRAGMA secure_delete = ON; PRAGMA synchronous = OFF');
  return connection;
}

function face(connection: DatabaseSync, path: string): Database {
  return {
    exec: (sql) => operation('database.exec', [sql], () => connection.exec(sql)),
    run: (sql, ...values) =>
      operation('database.run', [sql, ...values], () => {
        connection.prepare(sql).run(...values);
      }),
    first: <Row>(sql: string, ...values: Parameters<Database['first']>[1][]) =>
      operation('database.first', [sql, ...values], () => {
        const row = connection.prepare(sql).get(...values);
        // Rows are copied into plain objects, since those of node:sqlite have no prototype and
        // would fail a strict comparison. A missing row becomes null.
        return row ? ({ ...row } as Row) : null;
      }),
    all: <Row>(sql: string, ...values: Parameters<Database['all']>[1][]) =>
      operation('database.all', [sql, ...values], () =>
        connection
          .prepare(sql)
          .all(...values)
          .map((row) => ({ ...row }) as Row),
      ),
    transaction: (work) =>
      operation('database.transaction', [work], async () => {
        const own = connect(path);
        // Once the app is closed, operations that `work` awaits never settle and `finally` may not
        // be reached. This closes the connection then, which ends the transaction and its lock.
        const forget = onClose(() => own.close());
        try {
          // A plain BEGIN takes no write lock; the first write inside `work` does.
          own.exec('BEGIN');
          await work(face(own, path));
          own.exec('COMMIT');
        } finally {
          // Closing an open transaction rolls it back.
          own.close();
          forget();
        }
      }),
  };
}

onReset(() => {
  // Connections are closed before their files are deleted, and forgotten so that the next `open`
  // makes new ones.
  for (const connection of disk.open.values()) connection.close();
  disk.open.clear();
  if (disk.folder) rmSync(disk.folder, { recursive: true, force: true });
  disk.folder = null;
});
