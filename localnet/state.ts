// What the services keep. Each value is one file, written whole and swapped in: a stop at any moment leaves
// the old text or the new one. `set` returns after the write, so an answer never tells of something that a
// restart would forget.
import {
  appendFileSync,
  copyFileSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import path from "node:path";

export type Saved<T> = { readonly value: T; set(next: T): void };

/** What a journal is read into. */
type JournalReader<T> = {
  /** Forgets everything. */
  empty(): void;
  take(entry: T): void;
};

export type State = {
  keep<T>(name: string, initial: () => T): Saved<T>;
  /**
   * For a state too large to be written whole at each change: only its entries are kept, one line each. The
   * book takes the kept ones at once and every later one through the returned function.
   */
  journal<T>(name: string, reader: JournalReader<T>): (entry: T) => void;
  /** From now on nothing is written: whoever still tries it gets an error. */
  end(): void;
  /** Leaves nothing to the next network. */
  remove(): void;
};

/** Without a folder everything ends with the process. */
export function createState(folder: string | undefined): State {
  const files: string[] = [];
  let isOver = false;
  if (folder !== undefined) mkdirSync(folder, { recursive: true });

  const fileOf = (name: string): string | undefined => {
    if (folder === undefined) return undefined;
    const file = path.join(folder, name);
    files.push(file);
    return file;
  };
  const assertNotOver = () => {
    if (isOver) throw new Error("The network has ended.");
  };

  /** Undefined when there is no such file, or one that `parse` fails on. */
  const read = <T>(file: string, parse: (text: string) => T): { value: T } | undefined => {
    let text: string;
    try {
      text = readFileSync(file, "utf8");
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
      throw error;
    }
    try {
      return { value: parse(text) };
    } catch {
      copyFileSync(file, `${file}.damaged`);
      console.error(
        `${file} can't be read; a copy is kept beside it, and the service starts anew.`,
      );
      return undefined;
    }
  };

  return {
    keep<T>(name: string, initial: () => T): Saved<T> {
      const file = fileOf(`${name}.json`);
      const saved = file === undefined ? undefined : read(file, JSON.parse);
      let value = saved ? (saved.value as T) : initial();
      const set = (next: T) => {
        assertNotOver();
        value = next;
        if (file === undefined) return;
        writeFileSync(`${file}.new`, JSON.stringify(next));
        renameSync(`${file}.new`, file);
      };
      return {
        get value() {
          return value;
        },
        set,
      };
    },
    journal<T>(name: string, reader: JournalReader<T>) {
      const file = fileOf(`${name}.log`);
      reader.empty();
      const saved =
        file === undefined
          ? undefined
          : read(file, (text) => {
              // What follows the last line break was being written when the process stopped.
              const whole = text.slice(0, text.lastIndexOf("\n") + 1);
              for (const line of whole.split("\n")) if (line) reader.take(JSON.parse(line) as T);
              if (whole !== text) writeFileSync(file, whole);
            });
      if (!saved) {
        reader.empty();
        if (file !== undefined) writeFileSync(file, "");
      }
      return (entry: T) => {
        assertNotOver();
        // The book first: an entry that it can't take would keep the next start from reading the rest.
        reader.take(entry);
        if (file !== undefined) appendFileSync(file, `${JSON.stringify(entry)}\n`);
      };
    },
    end: () => {
      isOver = true;
    },
    remove: () => files.forEach((file) => rmSync(file, { force: true })),
  };
}
