// What a buy's deposit costs its payer in the chain's coin. The code of a chain comes when somebody asks for its fee.
import { keccak_256 } from "@noble/hashes/sha3.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { NetworkMode } from "@/base/config/networkModes";
import type { TronAccountResource } from "@/otherassets/chains/tron/tronReads";
import { findSwapAssetOption, swapChainToNetwork, type SwapChain } from "../relay/swapChains";

/** Before an order is made it has no deposit address: the estimate takes one that nobody holds. */
const coldAddress = (sender: string): string =>
  bytesToHex(keccak_256(utf8ToBytes(`kelv-swap-form-preview-${sender.toLowerCase()}`)).slice(-20));

export const deriveColdEvmAddress = (sender: string): string => `0x${coldAddress(sender)}`;
/** In Tron's hexadecimal form. */
export const deriveColdTronAddress = (sender: string): string => `41${coldAddress(sender)}`;

export type Deposit = {
  networkMode: NetworkMode;
  chain: SwapChain;
  token: string;
  /** Of the token. */
  contract: string;
  from: string;
  /** Without one it is an estimate for an order to come. */
  to?: string;
  /** In base units. */
  amount: bigint;
};

const USUAL_ENERGY_PRICE = 420;
const USUAL_BYTES = 270;

export type TronDepositOptions = {
  resources: TronAccountResource;
  /** An estimate that fails counts as no energy. Without it the whole fee is unknown then. */
  toleratesUnknownEnergy?: boolean;
};

async function tronFee(
  { networkMode, contract: contractAddress, from, to, amount: value }: Deposit,
  { resources, toleratesUnknownEnergy }: TronDepositOptions,
): Promise<bigint> {
  const { createTrc20Transaction, getTrc20EstimateEnergy } =
    await import("@/otherassets/chains/tron/tronTransfers");
  const { getTronChainParameter } = await import("@/otherassets/chains/tron/tronReads");
  const { bandwidthFeeSun, energyFeeSun, estimateRequiredBandwidth } =
    await import("@/otherassets/chains/tron/tronFees");
  const transfer = { from, to: to ?? deriveColdTronAddress(from), value, contractAddress };

  const energy = await getTrc20EstimateEnergy(networkMode, transfer).catch((error: unknown) => {
    if (!toleratesUnknownEnergy) throw error;
    console.warn("[swap:tron-fee] energy estimate failed; assuming 0");
    return 0;
  });
  const energyPrice = (await getTronChainParameter(networkMode, "getEnergyFee"))?.value;
  const feeLimit = Math.ceil(energy * (energyPrice ?? USUAL_ENERGY_PRICE) * 1.2);
  const bytes = await createTrc20Transaction(networkMode, { ...transfer, feeLimit }).then(
    estimateRequiredBandwidth,
    () => {
      console.warn("[swap:tron-fee] unsigned-tx build failed; using 270-byte default");
      return USUAL_BYTES;
    },
  );
  const bytePrice = (await getTronChainParameter(networkMode, "getTransactionFee"))?.value;
  return (
    bandwidthFeeSun(bytes, resources, bytePrice ?? 0) +
    energyFeeSun(energy, resources, energyPrice ?? 0)
  );
}

async function evmFee({
  networkMode,
  chain,
  token,
  contract,
  from,
  to = deriveColdEvmAddress(from),
  amount,
}: Deposit): Promise<bigint> {
  const { networkTransfersOf } = await import("@/otherassets/transfers/networkTransfers");
  const asset = findSwapAssetOption(chain, token);
  if (!asset) throw new Error("UNSUPPORTED_ASSET");
  const { readFee } = await networkTransfersOf(swapChainToNetwork(chain)!);
  return (await readFee({ networkMode, asset, contract, from, to, amount })).reservedFee;
}

/** In the base units of the chain's coin: what the payer has to hold for it. */
export const readDepositFee = (
  deposit: Deposit,
  tron: TronDepositOptions | undefined,
): Promise<bigint> => {
  if (deposit.chain !== "tron") return evmFee(deposit);
  if (!tron) return Promise.reject(new Error("TRX account resources are unavailable"));
  return tronFee(deposit, tron);
};
