// The balance of any asset of any address. Each chain's client is loaded when its chain is asked for.
import type { NetworkMode } from "@/base/config/networkModes";
import { isEvmNetwork, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { OtherAssetsBalanceRead } from "./records";

type Wallet = { address: string; network: OtherAssetsNetwork };
type Read = (networkMode: NetworkMode, address: string) => Promise<OtherAssetsBalanceRead>;

const NATIVE_BALANCES: Record<OtherAssetsNetwork, () => Promise<Read>> = {
  ethereum: async () => (await import("./evm/evmReads")).getEthBalance,
  "bnb-smart-chain": async () => (await import("./evm/evmReads")).getBnbBalance,
  tron: async () => (await import("./tron/tronReads")).getTrxBalance,
  solana: async () => (await import("./solana/solanaReads")).getSolanaNativeBalance,
  bitcoin: async () => (await import("./bitcoin/bitcoinApi")).getBitcoinNativeBalance,
  zcash: async () => (await import("./zcash/zcashApi")).getZcashNativeBalance,
};

export async function getNativeBalance(
  networkMode: NetworkMode,
  { address, network }: Wallet,
): Promise<OtherAssetsBalanceRead> {
  if (!Object.hasOwn(NATIVE_BALANCES, network)) {
    throw new Error("getNativeBalance, Unsupported network");
  }
  const read = await NATIVE_BALANCES[network]();
  return read(networkMode, address);
}

export async function getTokenBalance(
  networkMode: NetworkMode,
  { address, network }: Wallet,
  { standard }: { standard: string },
  contractAddress: string,
): Promise<OtherAssetsBalanceRead> {
  if (isEvmNetwork(network)) {
    if (standard !== "erc20" && standard !== "bep20") {
      throw new Error("Unsupported asset standard in EVM");
    }
    const { getERC20TokenBalance } = await import("./evm/evmReads");
    return getERC20TokenBalance(networkMode, network, address, contractAddress);
  }
  if (network !== "tron") throw new Error("getTokenBalance, Unsupported network");
  if (standard !== "trc20") throw new Error("Unsupported asset standard in TRON");
  const { getTRC20TokenBalance } = await import("./tron/tronReads");
  return getTRC20TokenBalance(networkMode, address, contractAddress);
}

type Holding = {
  network: Wallet;
  asset: { standard: string };
  /** Of a token. */
  contractAddress?: string;
};

/** The balance of a coin or token, whatever its standard. */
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
