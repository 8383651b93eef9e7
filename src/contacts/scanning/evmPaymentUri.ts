// Payment URIs of EVM chains (EIP-681), and the chains that their chain IDs stand for.
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import { getConfiguredChain, getConfiguredEVMChainId } from "@/base/config/chainIds";
import { isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import {
  type EvmServiceChain,
  isEvmNetwork,
  networkOfService,
  OTHER_ASSETS_NETWORKS,
} from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";

export type QrChain = "vexa" | EvmServiceChain;
type Config = ServerConfig | null | undefined;

const ADDRESS = "0x[0-9a-fA-F]{40}";
const EIP_681 = new RegExp(
  `^ethereum:(?:pay-)?(${ADDRESS})(?:@(\\d+))?(?:/([a-zA-Z0-9]+))?(?:\\?(.*))?$`,
);

/** The first value of a parameter. */
const parameterOf = (query: string, name: string): string | undefined =>
  query
    .split("&")
    .map((part) => part.split("="))
    .find(([key]) => key === name)?.[1];

/**
 * The address to pay. For a token transfer, that's the recipient, not the token. Null for a call that isn't a payment,
 * undefined for any other kind of text. Amounts are ignored, so the user enters them.
 */
export function parseEip681Uri(
  text: string,
): { address: string; chainId?: number } | null | undefined {
  const parts = EIP_681.exec(text);
  if (!parts) return undefined;
  const [, target = "", id, call, query = ""] = parts;
  const chainId = id === undefined ? undefined : Number(id);
  if (call === undefined) return { address: target, chainId };
  const recipient = call === "transfer" ? parameterOf(query, "address") : undefined;
  const isAddress = new RegExp(`^${ADDRESS}$`).test(recipient ?? "");
  return recipient && isAddress ? { address: recipient, chainId } : null;
}

const vexaChainId = (networkMode: NetworkMode, config: Config): number | undefined =>
  isAddedNetwork(networkMode) ? undefined : resolveVexaNetwork(networkMode, config).chainId;

/** Null if the wallet doesn't know the ID, or if two chains claim it. */
export function qrChainForChainId(
  chainId: number | undefined,
  networkMode: NetworkMode,
  config: Config,
): QrChain | null {
  if (!Number.isSafeInteger(chainId) || Number(chainId) <= 0) return null;
  const configured = getConfiguredChain(config, networkMode, chainId);
  if (chainId === vexaChainId(networkMode, config)) return configured ? null : "vexa";
  const isKnown =
    isEvmNetwork(configured) && getConfiguredEVMChainId(config, networkMode, configured);
  return isKnown ? OTHER_ASSETS_NETWORKS[configured].serviceName : null;
}

/** Returns the text unchanged if it isn't an address. */
export function buildEip681Uri(text: string, chainId?: number): string {
  const address = text.trim();
  if (!isEvmAddress(address)) return text;
  return `ethereum:${withEvmChecksum(address)}${chainId === undefined ? "" : `@${chainId}`}`;
}

/** The content of a QR code for receiving. It names the chain only if scanning it would lead back to the same chain. */
export function receiveQrValue(
  address: string,
  chain: QrChain,
  networkMode: NetworkMode,
  config: Config,
): string {
  const chainId =
    chain === "vexa"
      ? vexaChainId(networkMode, config)
      : getConfiguredEVMChainId(config, networkMode, networkOfService(chain));
  const isBound = !!address && qrChainForChainId(chainId, networkMode, config) === chain;
  return isBound ? buildEip681Uri(address, chainId) : address;
}
