// The diagnostic log: one redacted line per record, a new file every day, and only a few files kept.
import { format } from "date-fns/format";
import { documents } from "@/platform/documents";
import { createSerialQueue } from "../async/serialQueue";
import { PATH_SAVE_LOG_FILE } from "../config/constants";
import { sanitizeLegacyLogsOnce } from "./legacyLogs";
import { logLine, type LogLevel } from "./logEntries";
import { chooseFile, outdatedFiles, sortLogFiles } from "./logFiles";
import { redactSensitive } from "./redactSensitive";

type LogRecord = {
  url?: string;
  payload?: unknown;
  status?: string;
  error?: unknown;
  networkMode?: string;
  method?: string;
  [member: string]: unknown;
};

/** An empty record. Callers copy it and fill in what they know. */
export const initLogValue = {
  url: "",
  payload: "" as unknown,
  status: "",
  error: "" as unknown,
  networkMode: "",
} satisfies LogRecord;

const enqueue = createSerialQueue();

async function fileFor(day: string, length: number): Promise<string> {
  const files = sortLogFiles(await documents.list(PATH_SAVE_LOG_FILE), day);
  const name = files.at(-1);
  const size = name === undefined ? undefined : await documents.size(PATH_SAVE_LOG_FILE + name);
  for (const outdated of outdatedFiles(files)) {
    await documents.delete(PATH_SAVE_LOG_FILE + outdated).catch((error: unknown) => {
      console.error("Error deleting file:", error);
    });
  }
  return chooseFile(
    day,
    length,
    name === undefined || size === undefined ? undefined : { name, size },
  );
}

async function write(level: LogLevel, day: string, record: LogRecord): Promise<void> {
  try {
    // Redact now, since the caller may change its record before it's written.
    const clean = redactSensitive(record) as LogRecord;
    const length = JSON.stringify(clean).length;
    const { networkMode = "", method: _, ...written } = clean;
    const time = format(new Date(), "HH:mm:ss:SSS");
    const line = logLine({ time, level, networkMode, record: written });
    await enqueue(async () => {
      // Files from earlier versions are first redacted and rewritten. A line added to one in the meantime would be
      // lost.
      await sanitizeLegacyLogsOnce();
      await documents.append(PATH_SAVE_LOG_FILE + (await fileFor(day, length)), line);
    });
  } catch {
    // The log must never get in the way of the app.
  }
}

/** `day` is today's local date, "dd-MM-yyyy". These functions never reject, and callers don't have to wait for them. */
export const handleLog = {
  info: (day: string, record: LogRecord): Promise<void> => write("INFO", day, record),
  error: (day: string, record: LogRecord): Promise<void> => write("ERROR", day, record),
};
