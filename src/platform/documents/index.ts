/*
 * Keeps text files below the app's document folder. Appending and overwriting share one helper and
 * differ only in a flag.
 */
import { Directory, File, Paths } from "expo-file-system";
import type { Documents } from "./types";

const file = (path: string) => new File(Paths.document, path);

/**
 * Nothing is awaited in here, so appends started together finish one by one, in the order of the
 * calls.
 */
function put(path: string, text: string, append: boolean) {
  const target = file(path);
  // `idempotent` accepts a folder that already exists, as it does from the second write on.
  target.parentDirectory.create({ intermediates: true, idempotent: true });
  target.write(text, { append });
}

export const documents = {
  list: async (folder) => {
    const directory = new Directory(Paths.document, folder);
    if (!directory.exists) return [];
    return directory.list().flatMap((entry) => (entry instanceof File ? [entry.name] : []));
  },
  size: async (path) => {
    const { exists, size } = file(path).info();
    return exists ? size : undefined;
  },
  read: (path) => file(path).text(),
  append: async (path, text) => put(path, text, true),
  write: async (path, text) => put(path, text, false),
  delete: async (path) => {
    const target = file(path);
    // Deleting a missing file would throw, so that case counts as done.
    if (target.exists) target.delete();
  },
} satisfies Documents;
