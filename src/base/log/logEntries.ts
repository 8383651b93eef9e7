// The format of the log's lines, for writing and reading them.
import { ERROR_TITLE_LOG, SPLIT_RAW_LOG_HEADER_REGEX } from "../config/constants";

export type LogLevel = "INFO" | "ERROR";

type Line = { time: string; level: LogLevel; networkMode: string; record: object };

export const logLine = ({ time, level, networkMode, record }: Line): string =>
  `LOG | ${time} | ${level} | ${networkMode}: ${JSON.stringify(record)}\n`;

export type LogEntry = {
  /** Time, level, and network mode. */
  title: string;
  isError: boolean;
  /** The record, or its plain text if a damaged line contains no JSON. */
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
    // Show the text as it is.
  }
  return { title, isError: title.includes(ERROR_TITLE_LOG), body };
}

/** Oldest first, as in the file. */
export const parseLogEntries = (text: string): LogEntry[] =>
  text
    .split(SPLIT_RAW_LOG_HEADER_REGEX)
    .filter((piece) => piece.trim() !== "")
    .map(parseEntry);
