// What the services keep. Each value is one file, written whole and swapped in: a stop at any moment leaves
// the old text or the new one. `set` returns after the write, so an answer never tells of something that a
// restart would forget.
import { copyFileSync, mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import path from "node:path";

export type Kept<T> = { readonly value: T; set(next: T): void };

export type State = {
  keep<T>(name: string, first: () => T): Kept<T>;
  /** Every value as in a new network. */
  reset(): void;
};

/** Without a folder everything ends with the process. */
export function openState(folder: string | undefined): State {
  const resets: (() => void)[] = [];
  if (folder !== undefined) mkdirSync(folder, { recursive: true });

  const read = (file: string): { value: unknown } | undefined => {
    let text: string;
    try {
      text = readFileSync(file, "utf8");
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
      throw error;
    }
    try {
      return { value: JSON.parse(text) };
    } catch {
      copyFileSync(file, `${file}.damaged`);
      console.error(
        `${file} can't be read; a copy is kept beside it, and the service starts anew.`,
      );
      return undefined;
    }
  };

  return {
    keep<T>(name: string, first: () => T): Kept<T> {
      const file = folder === undefined ? undefined : path.join(folder, `${name}.json`);
      const saved = file === undefined ? undefined : read(file);
      let value = saved ? (saved.value as T) : first();
      const set = (next: T) => {
        value = next;
        if (file === undefined) return;
        writeFileSync(`${file}.new`, JSON.stringify(next));
        renameSync(`${file}.new`, file);
      };
      resets.push(() => set(first()));
      return {
        get value() {
          return value;
        },
        set,
      };
    },
    reset: () => resets.forEach((reset) => reset()),
  };
}
