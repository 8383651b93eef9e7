// The key by which the node knows this installation. There is one, whatever the network or the account.
import { LOCAL_STORAGE_KEY } from "@/base/config/constants";
import { secureStore } from "@/platform/secureStore";

const NAME = LOCAL_STORAGE_KEY.API_KEY;

export const deviceKey = {
  read: (): Promise<string | null> => secureStore.getItem(NAME),
  save: (key: string): Promise<void> => secureStore.setItem(NAME, key),
  forget: (): Promise<void> => secureStore.removeItem(NAME),
};
