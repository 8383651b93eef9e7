// Checks a recipient's address on the main chain.
import type { TextKey } from "@/i18n/keys";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "../config/networkModes";
import {
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
  isLegacyAddress,
} from "./addresses";

export const ADDRESS_REGEX_MAIN_NET = /^(0x)?(kel1[0-9a-f]{128}|kel010[0-9a-f]{130})$/i;
export const ADDRESS_REGEX_TEST_NET = /^(0x)?(kel3[0-9a-f]{128}|kel012[0-9a-f]{130})$/i;

/** User-added networks have the mainnet's address format, unless their name contains "TEST_NET_2". */
export const addressRegexOf = (networkMode: NetworkMode): RegExp =>
  networkMode.includes(DEFAULT_NETWORK_MODE.TEST_NET_2)
    ? ADDRESS_REGEX_TEST_NET
    : ADDRESS_REGEX_MAIN_NET;

/** Whether the address belongs to another network. Anything sent to it on this one would be lost. */
export const isAddressOfOtherNetwork = (address: string, networkMode: NetworkMode): boolean =>
  !addressRegexOf(networkMode).test(address) &&
  (ADDRESS_REGEX_MAIN_NET.test(address) || ADDRESS_REGEX_TEST_NET.test(address));

const isPseudonym = (address: string) =>
  isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address);

export function getNorvaneRecipientAddressTypeKey(address: string): TextKey | undefined {
  if (isLegacyAddress(address)) return "wallet:send.legacyAddress";
  if (isDAZFullPrivacyAddress(address)) return "wallet:send.fullPrivacyAddress";
  return isPseudonym(address) ? "wallet:send.pseudonymAddress" : undefined;
}

/** Why the address can't receive user tokens. Undefined if it can, or if it's still empty. */
export function getNvtRecipientErrorKey(address: string): TextKey | undefined {
  if (address === "" || isPseudonym(address)) return undefined;
  if (isDAZFullPrivacyAddress(address)) return "wallet:send.nvtUnsupportedShieldedAddress";
  if (isLegacyAddress(address)) return "wallet:send.nvtUnsupportedLegacyAddress";
  return "wallet:send.invalidAddress";
}
