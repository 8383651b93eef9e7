import type { NetworkMode } from "@/base/config/networkModes";
import {
  type ChainFamily,
  chainFamilyOf,
  type OtherAssetsNetwork,
} from "@/base/config/otherAssets";
import { chainModuleOf } from "../chainModules";
import type { OtherAssetsBalanceRead } from "./records";

type Wallet = { address: string; network: OtherAssetsNetwork };

const TOKEN_STANDARDS: Partial<Record<ChainFamily, readonly string[]>> = {
  evm: ["erc20", "bep20"],
  tron: ["trc20"],
};

export async function getNativeBalance(
  networkMode: NetworkMode,
  { address, network }: Wallet,
): Promise<OtherAssetsBalanceRead> {
  if (!chainFamilyOf(network)) throw new Error("getNativeBalance, Unsupported network");
  const { readCoin } = await chainModuleOf(network).balance();
  return readCoin(networkMode, address);
}

export async function getTokenBalance(
  networkMode: NetworkMode,
  { address, network }: Wallet,
  { standard }: { standard: string },
  contractAddress: string,
): Promise<OtherAssetsBalanceRead> {
  const family = chainFamilyOf(network);
  const { readToken } = family ? await chainModuleOf(network).balance() : {};
  if (!family || !readToken) throw new Error("getTokenBalance, Unsupported network");
  if (!TOKEN_STANDARDS[family]?.includes(standard)) {
    throw new Error(`Unsupported asset standard in ${family.toUpperCase()}`);
  }
  return readToken(networkMode, address, contractAddress);
}

type Holding = {
  network: Wallet;
  asset: { standard: string };
  /** Only for tokens. */
  contractAddress?: string;
};

/** The balance of a native coin or a token. */
export async function getBalance(
  networkMode: NetworkMode,
  { network, asset, contractAddress }: Partial<Holding>,
): Promise<OtherAssetsBalanceRead> {
  if (!network || !asset) throw new Error("Network and Asset are required");
  if (asset.standard === "") return getNativeBalance(networkMode, network);
  if (!["erc20", "trc20", "bep20"].includes(asset.standard)) {
    throw new Error("Unsupported asset standard");
  }
  if (!contractAddress) throw new Error("contractAddress is required for non-native assets");
  return getTokenBalance(networkMode, network, asset, contractAddress);
}
