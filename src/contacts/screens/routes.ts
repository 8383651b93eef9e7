/*
 * Declares the contact screens: the parameters each one takes, and the table that links a route
 * name to its component and title. Each component's module is imported inside a function given to
 * `lazyScreen`.
 */
import type { NetworkMode } from "@/base/config/networkModes";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { AddressBookChainType } from "../chains";

/**
 * The id alone isn't enough for a lookup, since contacts are kept separately for each chain and
 * network.
 */
export type ContactRef = {
  contactId: string;
  chainType: AddressBookChainType;
  networkMode: NetworkMode;
};

export type ContactRoutes = {
  addressBookManager: undefined;
  contactDetail: ContactRef;
  /**
   * Checking `mode` narrows the type: the contact's reference exists only for "edit".
   */
  editAddressBook: { mode: "add" } | ({ mode: "edit" } & ContactRef);
};

export const contactRoutes = {
  addressBookManager: {
    component: lazyScreen(async () => (await import("./AddressBookManager")).AddressBookManager),
    title: "navigation:screenTitle.addressBookManager",
    path: [],
  },
  contactDetail: {
    component: lazyScreen(async () => (await import("./ContactDetail")).ContactDetail),
    title: "navigation:screenTitle.contactDetail",
    path: ["contactId", "chainType", "networkMode"],
  },
  editAddressBook: {
    component: lazyScreen(async () => (await import("./NewEditAddressBook")).NewEditAddressBook),
    title: "navigation:screenTitle.editAddress",
  },
} satisfies RoutesOf<ContactRoutes>;
