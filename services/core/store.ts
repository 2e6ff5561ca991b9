import { mkdirSync, rmSync } from "node:fs";
import { dirname } from "node:path";
import sqlite from "node-sqlite3-wasm";

export interface Collection<T extends { id: string }> {
  get(id: string): T | undefined;
  /** In the order in which the records were first stored. */
  all(): T[];
  put(record: T): T;
  /** Stores the changed fields of an existing record; nothing when it is gone. */
  patch(id: string, changes: Partial<T>): T | undefined;
  remove(id: string): void;
  /** What `compute` makes of every record, made anew only for those that have changed. Readers share the results. */
  derive<R>(compute: (record: T) => R): () => R[];
}

export interface StoredValue<T> {
  get(): T;
  set(value: T): T;
}

export interface Store {
  collection<T extends { id: string }>(name: string): Collection<T>;
  /** One record that always exists. */
  value<T>(name: string, initial: T): StoredValue<T>;
  /** All writes of the action reach the disk together or not at all. */
  transaction<T>(action: () => T): T;
  close(): void;
}

/** Documents in one SQLite table. Readers get copies, so a change counts only once it is put. */
export function openStore(databasePath: string): Store {
  mkdirSync(dirname(databasePath), { recursive: true });
  // The library locks through a folder beside the file, which a killed process leaves behind.
  // Only one Core can run (it holds the port), so a lock found here is stale.
  rmSync(`${databasePath}.lock`, { recursive: true, force: true });
  const database = new sqlite.Database(databasePath);
  // Taken once and kept: for every statement anew, the lock costs more than the statement.
  database.exec("PRAGMA locking_mode = EXCLUSIVE");
  database.exec(`CREATE TABLE IF NOT EXISTS documents (
    collection TEXT NOT NULL, id TEXT NOT NULL, body TEXT NOT NULL, PRIMARY KEY (collection, id))`);
  // Not prepared once: after a failure, on a full disk, the library's kept statements fail once more for nothing.
  const insert = "INSERT INTO documents VALUES (?, ?, ?) ON CONFLICT (collection, id) DO UPDATE SET body = excluded.body";
  const erase = "DELETE FROM documents WHERE collection = ? AND id = ?";

  const cache = new Map<string, Map<string, string>>();
  let inTransaction = false;

  /** Read when first asked for, so that the Core answers before it knows everything. */
  function documentsOf(name: string): Map<string, string> {
    const known = cache.get(name);
    if (known) return known;
    const rows = database.all("SELECT id, body FROM documents WHERE collection = ? ORDER BY rowid", [name]);
    const documents = new Map(rows.map((row) => [String(row.id), String(row.body)]));
    cache.set(name, documents);
    return documents;
  }

  function collection<T extends { id: string }>(name: string): Collection<T> {
    const read = (body: string): T => JSON.parse(body) as T;
    const operations: Collection<T> = {
      get(id) {
        const body = documentsOf(name).get(id);
        return body === undefined ? undefined : read(body);
      },
      all: () => Array.from(documentsOf(name).values(), read),
      put(record) {
        const body = JSON.stringify(record);
        if (documentsOf(name).get(record.id) !== body) {
          database.run(insert, [name, record.id, body]);
          documentsOf(name).set(record.id, body);
        }
        return record;
      },
      patch(id, changes) {
        const record = operations.get(id);
        return record && operations.put({ ...record, ...changes });
      },
      remove(id) {
        if (!documentsOf(name).has(id)) return;
        database.run(erase, [name, id]);
        documentsOf(name).delete(id);
      },
      derive<R>(compute: (record: T) => R) {
        let known = new Map<string, { body: string; result: R }>();
        return () => {
          const current: typeof known = new Map();
          for (const [id, body] of documentsOf(name)) {
            const earlier = known.get(id);
            current.set(id, earlier?.body === body ? earlier : { body, result: compute(read(body)) });
          }
          known = current;
          return Array.from(current.values(), ({ result }) => result);
        };
      },
    };
    return operations;
  }

  return {
    collection,
    value<T>(name: string, initial: T): StoredValue<T> {
      const values = collection<{ id: string; value: T }>("values");
      return {
        get: () => values.get(name)?.value ?? initial,
        set: (value) => values.put({ id: name, value }).value,
      };
    },
    transaction(action) {
      if (inTransaction) return action();
      inTransaction = true;
      try {
        database.exec("BEGIN");
        const result = action();
        database.exec("COMMIT");
        return result;
      } catch (error) {
        cache.clear();
        // The database ends it by itself when its disk is full.
        if (database.inTransaction) database.exec("ROLLBACK");
        throw error;
      } finally {
        inTransaction = false;
      }
    },
    close() {
      database.close();
    },
  };
}
