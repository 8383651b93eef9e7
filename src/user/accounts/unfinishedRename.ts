// Renaming an account changes several stores, which are saved separately. Until all of them are saved, a record of the
// rename is kept. If the app closes in between, the next startup uses it to bring the account and everything that
// belongs to it back under one name.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { storage } from "@/base/storage/storage";

const KEY = "account-rename";

type AccountRename = { name: string; newName: string; networkMode: string };

let latest: AccountRename | undefined;

/** Must be called before any store changes, since the device writes in the order of the calls. */
export function beginRename(rename: AccountRename): void {
  latest = rename;
  storage.setItem(KEY, JSON.stringify(rename)).catch(() => undefined);
}

/** `written` must resolve once all stores have been saved. If it rejects, the record of the rename stays. */
export async function endRename(rename: AccountRename, written: Promise<unknown>): Promise<void> {
  try {
    await written;
    if (latest === rename) await storage.removeItem(KEY);
  } catch (error) {
    console.warn("A rename has not been fully saved yet:", String(error));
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
