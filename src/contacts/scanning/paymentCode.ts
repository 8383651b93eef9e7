import type { NetworkMode } from "@/base/config/networkModes";
import { isEvmNetwork, OTHER_ASSETS_NETWORKS } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { type AddressBookChainType, getAddressBookChain } from "../chains";
import { receiveQrValue } from "./evmPaymentUri";

/** The content of a QR code that requests a payment to this address. */
export function paymentCodeOf(
  chainType: AddressBookChainType,
  address: string,
  networkMode: NetworkMode,
  config: ServerConfig | null | undefined,
): string {
  const { network } = getAddressBookChain(chainType);
  if (isEvmNetwork(network)) {
    return receiveQrValue(address, OTHER_ASSETS_NETWORKS[network].serviceName, networkMode, config);
  }
  return chainType === "VEXA" ? receiveQrValue(address, "vexa", networkMode, config) : address;
}
