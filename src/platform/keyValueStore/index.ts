import AsyncStorage from "@react-native-async-storage/async-storage";
import { splitText } from "../phone/splitText";
import type { KeyValueStore } from "./types";

// Android writes rows of any size but can't read one over 2 MB. So a long text is split across several rows, written in
// one step, and the row under its key says how many there are. A UTF-16 code unit can take three bytes.
const MAX_ROW_LENGTH = 600_000;
const COUNT = /^#parts (\d+)$/;
const PART = /#part\d+$/;

const rowsOf = (key: string, count = 0) =>
  Array.from({ length: count }, (_, index) => `${key}#part${index}`);

/** How many extra rows each text had when it was last read or written. */
const counts = new Map<string, number>();

const countIn = (text: string | null): number => Number(COUNT.exec(text ?? "")?.[1] ?? 0);

export const keyValueStore = {
  getItem: async (key) => {
    const text = await AsyncStorage.getItem(key);
    const count = countIn(text);
    counts.set(key, count);
    if (count === 0) return text;
    const found = new Map(await AsyncStorage.multiGet(rowsOf(key, count)));
    const parts = rowsOf(key, count).map((row) => found.get(row));
    if (parts.some((part) => part == null)) throw new Error("Part of the saved text is missing");
    return parts.join("");
  },
  setItem: async (key, value) => {
    const parts = value.length > MAX_ROW_LENGTH ? splitText(value, MAX_ROW_LENGTH) : [];
    const rows = rowsOf(key, parts.length);
    const former = rowsOf(key, counts.get(key));
    await AsyncStorage.multiSet([
      [key, parts.length > 0 ? `#parts ${parts.length}` : value],
      ...parts.map((part, index): [string, string] => [rows[index]!, part]),
    ]);
    counts.set(key, parts.length);
    if (former.length > rows.length) await AsyncStorage.multiRemove(former.slice(rows.length));
  },
  removeItem: async (key) => {
    // The text may have been written in an earlier run of the app and not read in this one.
    const count = counts.get(key) ?? countIn(await AsyncStorage.getItem(key).catch(() => null));
    await AsyncStorage.multiRemove([key, ...rowsOf(key, count)]);
  },
  keys: async () => (await AsyncStorage.getAllKeys()).filter((key) => !PART.test(key)),
} satisfies KeyValueStore;
