// Passes data from one screen of a flow to the next. It's kept in memory and cleared when the flow ends. Route
// parameters wouldn't be safe, since browsers show them in the address bar and keep them in their history.
import type { NetworkMode } from "@/base/config/networkModes";
import type { DAZAccount } from "@/user/accounts/account";
import type { FoundAccount } from "./importLegacyAccounts";

type Handover<T> = {
  set: (content: T) => void;
  /** Undefined if the app was reloaded in the middle of the flow. */
  get: () => T | undefined;
  clear: () => void;
};

function createHandover<T>(): Handover<T> {
  let held: T | undefined;
  return {
    set: (content) => {
      held = content;
    },
    get: () => held,
    clear: () => {
      held = undefined;
    },
  };
}

/** The account that's being created, with its recovery phrase. It isn't saved yet. */
export const newAccountHandover = createHandover<DAZAccount>();

/** The accounts that the node found for a legacy recovery phrase. */
export const foundAccountsHandover = createHandover<{
  accounts: FoundAccount[];
  networkMode: NetworkMode;
}>();
