// The key that identifies this installation to nodes. All networks and accounts share it.
import { LOCAL_STORAGE_KEY } from "@/base/config/constants";
import { secureStore } from "@/platform/secureStore";

const NAME = LOCAL_STORAGE_KEY.API_KEY;

export const deviceKey = {
  read: (): Promise<string | null> => secureStore.getItem(NAME),
  save: (key: string): Promise<void> => secureStore.setItem(NAME, key),
  forget: (): Promise<void> => secureStore.removeItem(NAME),
};
