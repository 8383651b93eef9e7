import { documents } from "@/platform/documents";
import { PATH_SAVE_LOG_FILE } from "../config/constants";
import { readLogEntries, type LogEntry } from "./logEntries";
import { compareFiles, isLogFile } from "./logFiles";

const logFiles = async () => (await documents.list(PATH_SAVE_LOG_FILE)).filter(isLogFile);

/** The file that is being written to, its newest entry first. */
export async function readNewestLog(): Promise<LogEntry[]> {
  const newest = (await logFiles()).sort(compareFiles).at(-1);
  if (newest === undefined) return [];
  return readLogEntries(await documents.read(PATH_SAVE_LOG_FILE + newest)).reverse();
}

/** All that has been kept, as one text. */
export async function readAllLogs(): Promise<string> {
  const texts = [];
  for (const name of await logFiles()) {
    texts.push(await documents.read(PATH_SAVE_LOG_FILE + name), "\n\n");
  }
  return texts.join("");
}
