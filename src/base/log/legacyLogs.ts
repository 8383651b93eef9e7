// Earlier versions didn't redact their records. This redacts their files once.
import { documents } from "@/platform/documents";
import { PATH_SAVE_LOG_FILE } from "../config/constants";
import { isLogFile } from "./logFiles";
import { redactSensitive } from "./redactSensitive";

const DONE_MARKER = `${PATH_SAVE_LOG_FILE}.log-redacted-v1`;
const LINE = /^(LOG \| \d{2}:\d{2}:\d{2}:\d{3} \| (?:INFO|ERROR) \| .*?: )(\{.*)$/;

export function sanitizeLegacyLogLine(line: string): string {
  const [, header, record] = LINE.exec(line) ?? [];
  if (header === undefined || record === undefined) return line;
  try {
    return header + JSON.stringify(redactSensitive(JSON.parse(record)));
  } catch {
    return `${header}[legacy payload removed]`;
  }
}

export function sanitizeLegacyLogContent(text: string): string {
  return text.split("\n").map(sanitizeLegacyLogLine).join("\n");
}

async function sanitizeFile(path: string): Promise<boolean> {
  try {
    const text = await documents.read(path);
    const clean = sanitizeLegacyLogContent(text);
    if (clean !== text) await documents.write(path, clean);
    return true;
  } catch {
    return false;
  }
}

async function sanitizeAll(): Promise<void> {
  try {
    if ((await documents.size(DONE_MARKER)) !== undefined) return;
    let complete = true;
    for (const name of (await documents.list(PATH_SAVE_LOG_FILE)).filter(isLogFile)) {
      complete = (await sanitizeFile(PATH_SAVE_LOG_FILE + name)) && complete;
    }
    // Without the marker, the next start processes all files again.
    if (complete) await documents.write(DONE_MARKER, "1");
  } catch {
    // The log must never get in the way of the app.
  }
}

let pass: Promise<void> | undefined;

/** Runs once per start and never rejects. Further calls wait for the same run. */
export const sanitizeLegacyLogsOnce = (): Promise<void> => (pass ??= sanitizeAll());
