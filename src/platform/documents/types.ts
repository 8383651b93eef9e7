/**
 * The app's own folder of text files. A path is a folder name and a file name, "LOG/today.log" say; folders
 * come into being with their first file.
 */
export type Documents = {
  /** The names of the files in a folder; none when there is no such folder. */
  list(folder: string): Promise<string[]>;
  /** In bytes; undefined when there is no such file. */
  size(path: string): Promise<number | undefined>;
  /** Rejects when there is no such file. */
  read(path: string): Promise<string>;
  append(path: string, text: string): Promise<void>;
  write(path: string, text: string): Promise<void>;
  delete(path: string): Promise<void>;
};
