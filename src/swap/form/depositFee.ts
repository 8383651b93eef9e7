// Estimates what a buy order's deposit costs in the chain's native coin. A chain's code is only loaded when its fee is
// needed.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { NetworkMode } from "@/base/config/networkModes";
import { chainModuleOf } from "@/otherassets/chainModules";
import type { TronAccountResource } from "@/otherassets/chains/tron/tronReads";
import {
  findSwapAssetOption,
  swapChainNativeAsset,
  swapChainToNetwork,
  type SwapChain,
} from "../relay/swapChains";

/**
 * An address that no one owns, in the format of Ethereum and similar chains, or in Tron's hexadecimal format. Fees are
 * estimated with it before an order exists, since there's no deposit address yet.
 */
export const dummyAddress = (chain: SwapChain, seed: string): string =>
  (chain === "tron" ? "41" : "0x") + bytesToHex(keccak_256(utf8ToBytes(seed)).slice(-20));

const dummyRecipient = ({ chain, from }: Deposit): string =>
  dummyAddress(chain, `kelv-swap-form-preview-${from.toLowerCase()}`);

export type Deposit = {
  networkMode: NetworkMode;
  chain: SwapChain;
  token: string;
  /** The token's contract address. Undefined if the chain's own coin is deposited. */
  contract?: string;
  from: string;
  /** Undefined before the order exists. The fee is then estimated with a dummy address. */
  to?: string;
  /** In base units. */
  amount: bigint;
};

const DEFAULT_ENERGY_PRICE = 420;
const DEFAULT_TRANSACTION_BYTES = 270;

export type DepositFeeOptions = {
  /** On Tron: the payer's remaining bandwidth and energy. */
  resources?: TronAccountResource;
  /** If the energy can't be estimated, it's assumed to be 0. Without this option, the whole estimate fails. */
  toleratesUnknownEnergy?: boolean;
  /**
   * Set this if a failed estimate means that the fee has to be paid in the token. On Tron, the estimate then doesn't
   * fall back to defaults, and on other chains, it's retried once.
   */
  isDecisive?: boolean;
};

async function tronFee(
  deposit: Deposit,
  { resources, toleratesUnknownEnergy, isDecisive }: DepositFeeOptions,
): Promise<bigint> {
  if (!resources) throw new Error("TRX account resources are unavailable");
  const { networkMode, contract: contractAddress = "", from, amount: value } = deposit;
  const { createTrc20Transaction, getTrc20EstimateEnergy } =
    await import("@/otherassets/chains/tron/tronTransfers");
  const { getTronChainParameter } = await import("@/otherassets/chains/tron/tronReads");
  const { bandwidthFeeSun, energyFeeSun, estimateRequiredBandwidth } =
    await import("@/otherassets/chains/tron/tronFees");
  const transfer = { from, to: deposit.to ?? dummyRecipient(deposit), value, contractAddress };
  const priceOf = async (name: "getEnergyFee" | "getTransactionFee") => {
    const price = (await getTronChainParameter(networkMode, name))?.value;
    if (isDecisive && !price) throw new Error("Missing TRON fee parameters");
    return price;
  };

  const energy = await getTrc20EstimateEnergy(networkMode, transfer).catch((error: unknown) => {
    if (!toleratesUnknownEnergy) throw error;
    console.warn("[swap:tron-fee] energy estimate failed; assuming 0");
    return 0;
  });
  const energyPrice = await priceOf("getEnergyFee");
  const feeLimit = Math.ceil(energy * (energyPrice ?? DEFAULT_ENERGY_PRICE) * 1.2);
  const bytes = await createTrc20Transaction(networkMode, { ...transfer, feeLimit }).then(
    estimateRequiredBandwidth,
    (error: unknown) => {
      if (isDecisive) throw error;
      console.warn("[swap:tron-fee] unsigned-tx build failed; using 270-byte default");
      return DEFAULT_TRANSACTION_BYTES;
    },
  );
  const bytePrice = await priceOf("getTransactionFee");
  return (
    bandwidthFeeSun(bytes, resources, bytePrice ?? 0) +
    energyFeeSun(energy, resources, energyPrice ?? 0)
  );
}

async function evmFee(deposit: Deposit): Promise<bigint> {
  const {
    networkMode,
    chain,
    token,
    contract,
    from,
    to = dummyRecipient(deposit),
    amount,
  } = deposit;
  const asset = contract ? findSwapAssetOption(chain, token) : swapChainNativeAsset(chain);
  if (!asset) throw new Error("UNSUPPORTED_ASSET");
  const { readFee } = await chainModuleOf(swapChainToNetwork(chain)!).transfers();
  return (await readFee({ networkMode, asset, contract, from, to, amount })).reservedFee;
}

/** How much the payer must hold for the fee, in base units of the chain's native coin. */
export const readDepositFee = async (
  deposit: Deposit,
  options: DepositFeeOptions,
): Promise<bigint> => {
  if (deposit.chain === "tron") return tronFee(deposit, options);
  return options.isDecisive ? evmFee(deposit).catch(() => evmFee(deposit)) : evmFee(deposit);
};
