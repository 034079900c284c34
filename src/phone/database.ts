/*
 * Opens SQLite databases by name and wraps each connection in a few calls that take their values
 * as separate arguments.
 */
import { openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite';
import type { Database, Databases } from './contracts';

export const database: Databases = {
  open: async (name) => over(await openDatabaseAsync(name)),
};

function over(connection: SQLiteDatabase): Database {
  return {
    exec: (sql) => connection.execAsync(sql),
    run: async (sql, ...values) => {
      await connection.runAsync(sql, values);
    },
    first: (sql, ...values) => connection.getFirstAsync(sql, values),
    all: (sql, ...values) => connection.getAllAsync(sql, values),
    // The work must use the wrapper it is given: calls on the outer one run on another connection,
    // outside the transaction.
    transaction: (work) => connection.withExclusiveTransactionAsync((transaction) => work(over(transaction))),
  };
}
