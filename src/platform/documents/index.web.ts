// A file is stored in pieces, one per append, so that adding a line never copies the earlier ones.
import { browserRecords, toPromise } from "../browser/table";
import type { Documents } from "./types";

type Piece = { text: string; end: number };
type Key = [folder: string, name: string, piece: number];

const { read, write } = browserRecords("norvane-documents");

const trimmed = (folder: string) => folder.replace(/\/+$/, "");

function parts(path: string): [folder: string, name: string] {
  const slash = path.lastIndexOf("/");
  return [trimmed(path.slice(0, slash + 1)), path.slice(slash + 1)];
}

// IndexedDB sorts arrays after all strings and numbers, so [...start, []] comes after every key that begins with
// `start`.
const beginningWith = (...start: string[]) => IDBKeyRange.bound(start, [...start, []]);

const bytes = (text: string) => new TextEncoder().encode(text).length;

async function lastPiece(records: IDBObjectStore, path: string) {
  const cursor = await toPromise(records.openCursor(beginningWith(...parts(path)), "prev"));
  if (!cursor) return undefined;
  const { end } = cursor.value as Piece;
  return { end, piece: (cursor.key as Key)[2] };
}

export const documents = {
  list: (folder) =>
    read(async (records) => {
      const names: string[] = [];
      const request = records.openKeyCursor(beginningWith(trimmed(folder)));
      for (let cursor = await toPromise(request); cursor; cursor = await toPromise(request)) {
        const [, name] = cursor.key as Key;
        names.push(name);
        cursor.continue([trimmed(folder), name, []]);
      }
      return names;
    }),
  size: (path) => read(async (records) => (await lastPiece(records, path))?.end),
  read: async (path) => {
    const pieces = (await read((records) =>
      toPromise(records.getAll(beginningWith(...parts(path)))),
    )) as Piece[];
    if (pieces.length === 0) throw new Error(`There is no file "${path}"`);
    return pieces.map(({ text }) => text).join("");
  },
  // These are only log lines, so appending doesn't wait for the disk.
  append: (path, text) =>
    write(async (records) => {
      const { end, piece } = (await lastPiece(records, path)) ?? { end: 0, piece: -1 };
      await toPromise(records.put({ text, end: end + bytes(text) }, [...parts(path), piece + 1]));
    }, "relaxed"),
  write: (path, text) =>
    write(async (records) => {
      await toPromise(records.delete(beginningWith(...parts(path))));
      await toPromise(records.put({ text, end: bytes(text) }, [...parts(path), 0]));
    }),
  delete: (path) => write((records) => toPromise(records.delete(beginningWith(...parts(path))))),
} satisfies Documents;
