import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { receiveQrValue } from "@/contacts/scanning/evmPaymentUri";

const EVM_CHAINS = { ethereum: "ethereum", "bnb-smart-chain": "bsc" } as const;

/** What a code says that asks for a payment to an address of the account. */
export function paymentCodeOf(
  network: OtherAssetsNetwork,
  address: string,
  networkMode: NetworkMode,
  config: ServerConfig | null | undefined,
): string {
  const chain = network in EVM_CHAINS && EVM_CHAINS[network as keyof typeof EVM_CHAINS];
  return chain ? receiveQrValue(address, chain, networkMode, config) : address;
}
