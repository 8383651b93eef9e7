import { browserTable } from "./table";

/** What this installation remembers: the saved stores, and the device id that their passcode hangs on. */
export const storageTable = browserTable("norvane-storage");
