// A renaming changes several stores, and each is written by itself. Until all of them are on the device a note lies
// beside them: an app that ends in between finds its account and all that belongs to it under one name again.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { storage } from "@/base/storage/storage";

const KEY = "account-rename";

type Renamed = { name: string; newName: string; networkMode: string };

let latest: Renamed | undefined;

/** To be called before any store changes: the device writes in the order of the calls. */
export function noteRename(renamed: Renamed): void {
  latest = renamed;
  storage.setItem(KEY, JSON.stringify(renamed)).catch(() => undefined);
}

/** `written` ends when all stores are on the device; when one of them fails, the note stays. */
export async function endRename(renamed: Renamed, written: Promise<unknown>): Promise<void> {
  try {
    await written;
    if (latest === renamed) await storage.removeItem(KEY);
  } catch (error) {
    console.warn("A renaming is not whole on the device yet:", String(error));
  }
}

export async function readRename(): Promise<Renamed | undefined> {
  const { name, newName, networkMode } = fieldsOf(
    JSON.parse((await storage.getItem(KEY)) ?? "null"),
  );
  const isWhole = [name, newName, networkMode].every((text) => typeof text === "string");
  latest = isWhole ? ({ name, newName, networkMode } as Renamed) : undefined;
  return latest;
}
