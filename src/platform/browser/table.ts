/** One IndexedDB database with one table: the ground under every browser facility that keeps data. */
export type Table = {
  get(key: string): Promise<unknown>;
  set(key: string, value: unknown): Promise<void>;
  delete(key: string): Promise<void>;
  keys(): Promise<string[]>;
};

const settled = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error("IndexedDB request failed"));
  });

function open(database: string): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(database, 1);
    request.onupgradeneeded = () => request.result.createObjectStore("records");
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error("IndexedDB could not be opened"));
    request.onblocked = () => reject(new Error("IndexedDB is blocked by another page"));
  });
}

export function browserTable(database: string): Table {
  let opened: Promise<IDBDatabase> | undefined;

  // A database that failed to open, or that the browser closed, is opened anew by the next call.
  const connection = (): Promise<IDBDatabase> => {
    opened ??= open(database).then(
      (db) => {
        db.onclose = () => (opened = undefined);
        db.onversionchange = () => {
          db.close();
          opened = undefined;
        };
        return db;
      },
      (error: unknown) => {
        opened = undefined;
        throw error;
      },
    );
    return opened;
  };

  const read = async <T>(run: (records: IDBObjectStore) => IDBRequest<T>): Promise<T> => {
    const db = await connection();
    return settled(run(db.transaction("records").objectStore("records")));
  };

  // A write counts only once its transaction has completed: until then the browser may still drop it.
  const write = async (run: (records: IDBObjectStore) => void): Promise<void> => {
    const db = await connection();
    const transaction = db.transaction("records", "readwrite", { durability: "strict" });
    run(transaction.objectStore("records"));
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error("IndexedDB write aborted"));
      transaction.onerror = () => reject(transaction.error ?? new Error("IndexedDB write failed"));
    });
  };

  return {
    get: (key) => read((records) => records.get(key) as IDBRequest<unknown>),
    keys: async () => (await read((records) => records.getAllKeys())).map(String),
    set: (key, value) => write((records) => void records.put(value, key)),
    delete: (key) => write((records) => void records.delete(key)),
  };
}
