/**
 * The app's own text files. A path is a folder name and a file name, such as "LOG/today.log". Folders are created with
 * their first file.
 */
export type Documents = {
  /** The names of the files in a folder; empty if the folder doesn't exist. */
  list(folder: string): Promise<string[]>;
  /** In bytes; undefined if the file doesn't exist. */
  size(path: string): Promise<number | undefined>;
  /** Rejects if the file doesn't exist. */
  read(path: string): Promise<string>;
  append(path: string, text: string): Promise<void>;
  write(path: string, text: string): Promise<void>;
  delete(path: string): Promise<void>;
};
