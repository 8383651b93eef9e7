// What one screen of a flow hands to the next. It stays in memory and is gone when the flow ends: a browser shows a
// route's parameters in its address bar and keeps them in its history.
import type { NetworkMode } from "@/base/config/networkModes";
import type { DAZAccount } from "@/user/accounts/account";
import type { FoundAccount } from "./importLegacyAccounts";

type Handover<T> = {
  set: (content: T) => void;
  /** Nothing after a reload in the middle of the flow. */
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

/** The account that is being made, with its recovery phrase. No list holds it yet. */
export const newAccountHandover = createHandover<DAZAccount>();

/** What the node has found for a legacy phrase. */
export const foundAccountsHandover = createHandover<{
  accounts: FoundAccount[];
  networkMode: NetworkMode;
}>();
