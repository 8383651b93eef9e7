import { convertDecimalStringToKelv } from "@/base/amounts/kelv";
import { base64ToString } from "@/base/memo/memo";

type MemoEntry = { key: string; text: string };

const isNamed = (key: string, name: string) => key.toLowerCase() === name;

function textOf(key: string, value: unknown): string {
  if (typeof value !== "string") return JSON.stringify(value) ?? String(value);
  if (!isNamed(key, "value") || !/^\d+(\.\d+)?$/.test(value)) return value;
  const { baseUnits, kelv } = convertDecimalStringToKelv(value);
  return `${baseUnits} (${kelv} KELV)`;
}

/** The fields of a memo that contains JSON. Empty for any other memo. */
export function memoEntries(txMemo: string): MemoEntry[] {
  let record: unknown;
  try {
    record = JSON.parse(base64ToString(txMemo));
  } catch {
    return [];
  }
  if (typeof record !== "object" || record === null) return [];
  return Object.entries(record).map(([key, value]) => ({ key, text: textOf(key, value) }));
}

/** The memo's action and value, or whichever of them it has. If it has neither, its first field. */
export function memoSummary(entries: readonly MemoEntry[]): string {
  const known = ["action", "value"].flatMap((name) => {
    const entry = entries.find(({ key }) => isNamed(key, name));
    return entry ? [entry] : [];
  });
  const shown = known.length > 0 ? known : entries.slice(0, 1);
  return shown.map(({ key, text }) => `${key}: ${text}`).join(" • ");
}
