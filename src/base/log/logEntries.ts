// The layout of the log's lines, for those who write and those who read them.
import { ERROR_TITLE_LOG, SPLIT_RAW_LOG_HEADER_REGEX } from "../config/constants";

export type LogLevel = "INFO" | "ERROR";

type Line = { time: string; level: LogLevel; networkMode: string; record: object };

export const logLine = ({ time, level, networkMode, record }: Line): string =>
  `LOG | ${time} | ${level} | ${networkMode}: ${JSON.stringify(record)}\n`;

export type LogEntry = {
  /** Time, level and network mode. */
  title: string;
  isError: boolean;
  /** The record; its plain text when a damaged line holds no JSON. */
  body: unknown;
};

function parseEntry(piece: string): LogEntry {
  const text = piece.trimEnd();
  const bodyIndex = text.indexOf(": {");
  const title = bodyIndex < 0 ? text : text.slice(0, bodyIndex);
  const [, rest = ""] = /: ([^]*)/.exec(text) ?? [];
  let body: unknown = rest;
  try {
    body = JSON.parse(rest);
  } catch {
    // Shown as it stands.
  }
  return { title, isError: title.includes(ERROR_TITLE_LOG), body };
}

/** Oldest first, as they stand in the file. */
export const parseLogEntries = (text: string): LogEntry[] =>
  text
    .split(SPLIT_RAW_LOG_HEADER_REGEX)
    .filter((piece) => piece.trim() !== "")
    .map(parseEntry);
