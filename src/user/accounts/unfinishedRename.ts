// A renaming changes several stores, and each is written by itself. Until all of them are on the device a note lies
// beside them: an app that ends in between finds its account and all that belongs to it under one name again.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { storage } from "@/base/storage/storage";

const KEY = "account-rename";

type AccountRename = { name: string; newName: string; networkMode: string };

let latest: AccountRename | undefined;

/** To be called before any store changes: the device writes in the order of the calls. */
export function beginRename(rename: AccountRename): void {
  latest = rename;
  storage.setItem(KEY, JSON.stringify(rename)).catch(() => undefined);
}

/** `written` ends when all stores are on the device; when one of them fails, the note stays. */
export async function endRename(rename: AccountRename, written: Promise<unknown>): Promise<void> {
  try {
    await written;
    if (latest === rename) await storage.removeItem(KEY);
  } catch (error) {
    console.warn("A renaming is not whole on the device yet:", String(error));
  }
}

export async function readRename(): Promise<AccountRename | undefined> {
  const { name, newName, networkMode } = fieldsOf(
    JSON.parse((await storage.getItem(KEY)) ?? "null"),
  );
  const isComplete = [name, newName, networkMode].every((text) => typeof text === "string");
  latest = isComplete ? ({ name, newName, networkMode } as AccountRename) : undefined;
  return latest;
}
