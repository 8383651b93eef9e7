import {
  DATE_LOG_REGEX,
  INDEX_FILE_LOG_REGEX,
  MAX_FILE_LOG,
  MAX_SIZE_LOG,
} from "../config/constants";

/** The day in the file's name, and the file's number on that day, starting at 0. */
export function extractDateAndIndex(fileName: string): { date: string; index: number } {
  return {
    date: DATE_LOG_REGEX.exec(fileName)?.[1] ?? "",
    index: Number(INDEX_FILE_LOG_REGEX.exec(fileName)?.[1] ?? 0),
  };
}

function dayNumber(date: string): number {
  const [day = 0, month = 0, year = 0] = date.split("-").map(Number);
  return (year * 100 + month) * 100 + day;
}

/** Oldest first. */
export function compareFiles(a: string, b: string): number {
  const [first, second] = [extractDateAndIndex(a), extractDateAndIndex(b)];
  return dayNumber(first.date) - dayNumber(second.date) || first.index - second.index;
}

export const isLogFile = (name: string): boolean => name.endsWith(".log");

/**
 * The log files in a folder, oldest first. Files dated in the future are from when the device's clock was wrong. They
 * count as the oldest. Otherwise, they would count as the newest until their day comes.
 */
export function sortLogFiles(names: readonly string[], today: string): string[] {
  const isInFuture = (name: string) =>
    Number(dayNumber(extractDateAndIndex(name).date) > dayNumber(today));
  return names
    .filter(isLogFile)
    .sort((a, b) => isInFuture(b) - isInFuture(a) || compareFiles(a, b));
}

const fileName = (day: string, index: number) => `log-${day}${index > 0 ? `(${index})` : ""}.log`;

/** The file for a record of `length` characters. `newest` is the newest file. */
export function chooseFile(
  day: string,
  length: number,
  newest: { name: string; size: number } | undefined,
): string {
  if (!newest) return fileName(day, 0);
  const { date, index } = extractDateAndIndex(newest.name);
  if (date !== day) return fileName(day, 0);
  return fileName(day, newest.size + length > MAX_SIZE_LOG ? index + 1 : index);
}

/** The files to delete before the next record is written. `files` are sorted, oldest first. */
export function outdatedFiles(files: string[]): string[] {
  return files.length >= MAX_FILE_LOG ? files.slice(0, MAX_FILE_LOG - 2) : [];
}
