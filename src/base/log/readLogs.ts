import { format } from "date-fns/format";
import { documents } from "@/platform/documents";
import { PATH_SAVE_LOG_FILE } from "../config/constants";
import { parseLogEntries, type LogEntry } from "./logEntries";
import { sortLogFiles } from "./logFiles";

const logFiles = async () =>
  sortLogFiles(await documents.list(PATH_SAVE_LOG_FILE), format(new Date(), "dd-MM-yyyy"));

/** The entries of the current file, newest first. */
export async function readNewestLog(): Promise<LogEntry[]> {
  const newest = (await logFiles()).at(-1);
  if (newest === undefined) return [];
  return parseLogEntries(await documents.read(PATH_SAVE_LOG_FILE + newest)).reverse();
}

/** The content of all log files, as one string. */
export async function readAllLogs(): Promise<string> {
  const texts = [];
  for (const name of await logFiles()) {
    texts.push(await documents.read(PATH_SAVE_LOG_FILE + name), "\n\n");
  }
  return texts.join("");
}
