import { browserTable } from "./table";

/** The data of this installation: the saved stores, and the device ID that the saved passcode depends on. */
export const storageTable = browserTable("norvane-storage");
