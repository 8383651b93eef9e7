// What the services save. Each value is a file that's written in full and then swapped in, so a crash at any moment
// leaves either the old text or the new one. `set` returns after the write, so a response never reports something that
// a restart would forget.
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

/** Receives a journal's entries. */
type JournalReader<T> = {
  /** Forgets everything. */
  empty(): void;
  take(entry: T): void;
};

export type State = {
  keep<T>(name: string, initial: () => T): Saved<T>;
  /**
   * For state that's too big to be written in full at each change: only its entries are saved, one per line. The reader
   * gets the saved ones immediately, and each new one through the returned function.
   */
  journal<T>(name: string, reader: JournalReader<T>): (entry: T) => void;
  /** From now on, trying to save anything throws an error. */
  end(): void;
  /** Deletes the files, so that the next network starts from scratch. */
  remove(): void;
};

/** Without a folder, everything is lost when the process ends. */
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
    if (isOver) throw new Error("The local network was stopped or reset.");
  };

  /** Undefined if the file doesn't exist or `parse` fails. */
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
        `${file} can't be read. A copy was saved next to it, and the service starts over.`,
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
              // Anything after the last line break was still being written when the process stopped.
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
        // The reader comes first: if it can't handle an entry, that entry must not be saved, or the next start couldn't
        // read the rest.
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
