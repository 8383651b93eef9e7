// Whether an address is valid on a chain, and whether two addresses are the same. This file loads at startup, so it may
// only import types from `chains.ts`, which pulls in the chains' images.
import { bitcoinNetFor, isBitcoinAddressForNet } from "@/base/addresses/bitcoinAddress";
import { isEvmAddress } from "@/base/addresses/evmAddress";
import { isValidSolanaRecipient } from "@/base/addresses/solanaAddress";
import { isTronAddress } from "@/base/addresses/tronAddress";
import { isValidZcashAddress, isZcashTexAddress, zcashNetFor } from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { AddressBookChainType } from "./chains";

/** The `default` cases handle these, and any unknown chain name. */
type EvmChainType = "VEXA" | "BSC" | "ETH";

/** `kelvAddress` matches the main chain's addresses in this network mode. */
export function isAddressValidForChain(
  chainType: AddressBookChainType,
  typed: string,
  kelvAddress: RegExp,
  networkMode: NetworkMode,
): boolean {
  const address = typed.trim();
  switch (chainType) {
    case "KELV":
      return kelvAddress.test(address);
    case "TRON":
      return isTronAddress(address);
    case "SOL":
      return isValidSolanaRecipient(address);
    case "BTC":
      return isBitcoinAddressForNet(address, bitcoinNetFor(networkMode));
    case "ZEC":
      return isValidZcashAddress(address, zcashNetFor(networkMode));
    default:
      chainType satisfies EvmChainType;
      return isEvmAddress(address);
  }
}

/** Returns the address in the form used for comparisons. Letters keep their case where it matters. */
export function canonicalizeAddress(typed: string, chainType: AddressBookChainType): string {
  const address = typed.trim();
  switch (chainType) {
    case "KELV":
      return address.replace(/^0x/i, "").toLowerCase();
    case "TRON":
    case "SOL":
      return address;
    case "BTC":
      return /^(bc|tb)1/i.test(address) ? address.toLowerCase() : address;
    case "ZEC":
      return isZcashTexAddress(address) ? address.toLowerCase() : address;
    default:
      chainType satisfies EvmChainType;
      return address.toLowerCase();
  }
}

export const areAddressesEqual = (
  first: string,
  second: string,
  chainType: AddressBookChainType,
): boolean => canonicalizeAddress(first, chainType) === canonicalizeAddress(second, chainType);
