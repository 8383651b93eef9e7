// Balances, fees, and receipts on the EVM chains.
import { type Address, erc20Abi, type Hash, type PublicClient } from "viem";
import { checkedEvmAddress, isEvmAddress } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { isEvmNetwork, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import { knownTokenDecimals } from "../../assets/tokenContracts";
import { createAlchemyPublicClient, createEVMPublicClient } from "../../endpoints/evmClients";
import { readReceiptWithFallback } from "../receipts";
import { readNextNonce } from "../../kept/nextNonce";
import type { EvmTxReceipt, OtherAssetsBalanceRead } from "../records";
import {
  bufferEvmGas,
  type EvmFeeQuote,
  FALLBACK_ERC20_TRANSFER_GAS,
  feeFloorOf,
  quoteEvmFees,
} from "./evmFees";

const FEE_HISTORY_BLOCKS = 20;
const MEDIAN_PERCENTILE = 50;

export async function getEVMCoinBalance(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  address: string,
): Promise<OtherAssetsBalanceRead> {
  const client = createEVMPublicClient(networkMode, network);
  return { address, balance: await client.getBalance({ address: address as Address }) };
}

export const getEthBalance = (networkMode: NetworkMode, address: string) =>
  getEVMCoinBalance(networkMode, "ethereum", address);
export const getBnbBalance = (networkMode: NetworkMode, address: string) =>
  getEVMCoinBalance(networkMode, "bnb-smart-chain", address);

export async function getERC20TokenBalance(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  holder: string,
  contractAddress: string,
): Promise<OtherAssetsBalanceRead> {
  const client = createEVMPublicClient(networkMode, network);
  const address = checkedEvmAddress(holder);
  const token = { address: checkedEvmAddress(contractAddress), abi: erc20Abi };
  const [balance, decimals] = await Promise.all([
    client.readContract({ ...token, functionName: "balanceOf", args: [address] }),
    knownTokenDecimals(networkMode, network, contractAddress.toLowerCase()) ??
      client.readContract({ ...token, functionName: "decimals" }),
  ]);
  return { address, balance, decimals };
}

/** The fees that a transaction signed now should offer. */
export async function getEVMGasPrice(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): Promise<EvmFeeQuote> {
  const flat = (price: bigint): EvmFeeQuote => ({
    maxFeePerGas: price,
    maxPriorityFeePerGas: price,
    expectedFeePerGas: price,
  });
  if (!isEvmNetwork(network)) return flat(0n);
  const client = createEVMPublicClient(networkMode, network);
  if (network === "bnb-smart-chain") return flat(await client.getGasPrice());

  const [block, suggestedPriorityFee, history] = await Promise.all([
    client.getBlock(),
    suggestedTip(client).catch(() => 0n),
    client
      .getFeeHistory({ blockCount: FEE_HISTORY_BLOCKS, rewardPercentiles: [MEDIAN_PERCENTILE] })
      .catch(() => undefined),
  ]);
  if (block.baseFeePerGas === null) return flat(await client.getGasPrice());
  return quoteEvmFees(
    {
      baseFeePerGas: block.baseFeePerGas,
      suggestedPriorityFee,
      recentPriorityFees: history?.reward?.map(([tip = 0n]) => tip) ?? [],
    },
    feeFloorOf(networkMode),
  );
}

/** Requested directly, since the library would compute its own tip if the node has none. */
const suggestedTip = async (client: PublicClient): Promise<bigint> =>
  BigInt(await client.request({ method: "eth_maxPriorityFeePerGas" }));

type Transfer = { network: OtherAssetsNetwork; from: string; to: string; value: bigint };
type TokenTransfer = Transfer & { contractAddress: string };

/**
 * `gasWei` is in gas, despite its name. It's 0 for an incomplete address, so that forms can call this while the user
 * types.
 */
export async function getEVMEstimateGas(
  networkMode: NetworkMode,
  { network, from, to, value }: Transfer,
): Promise<{ gasWei: bigint }> {
  if (!isEvmAddress(to)) return { gasWei: 0n };
  const client = createEVMPublicClient(networkMode, network);
  const payment = { account: from as Address, to: checkedEvmAddress(to), value };
  return { gasWei: await client.estimateGas(payment) };
}

export async function getERC20EstimateGas(
  networkMode: NetworkMode,
  { network, from, to, value, contractAddress }: TokenTransfer,
): Promise<{ gasWei: bigint }> {
  const gasWei = await createEVMPublicClient(networkMode, network).estimateContractGas({
    account: from as Address,
    address: contractAddress as Address,
    abi: erc20Abi,
    functionName: "transfer",
    args: [checkedEvmAddress(to), value],
  });
  return { gasWei };
}

type Erc20TransferFee = {
  gasWei: bigint;
  maxFeePerGas: bigint;
  feeWei: bigint;
  /** The transfer couldn't be estimated, for example because the balance is too low. */
  usedFallback: boolean;
};

export async function getERC20TransferFeeWei(
  networkMode: NetworkMode,
  transfer: TokenTransfer,
): Promise<Erc20TransferFee> {
  const { maxFeePerGas } = await getEVMGasPrice(networkMode, transfer.network);
  const estimate = await getERC20EstimateGas(networkMode, transfer).catch(() => undefined);
  const gasWei = estimate?.gasWei ?? FALLBACK_ERC20_TRANSFER_GAS;
  return {
    gasWei,
    maxFeePerGas,
    feeWei: bufferEvmGas(gasWei) * maxFeePerGas,
    usedFallback: !estimate,
  };
}

/** The nonce for the sender's next transaction. */
export const getEVMPendingNonce = (
  networkMode: NetworkMode,
  { network, address }: { network: OtherAssetsNetwork; address: string },
): Promise<number> =>
  readNextNonce({ networkMode, network, address }, createEVMPublicClient(networkMode, network));

type Known = { network: OtherAssetsNetwork; hash: string };

/** Also false if the node can't be reached. */
export async function isEvmTxKnown(
  networkMode: NetworkMode,
  { network, hash }: Known,
): Promise<boolean> {
  try {
    // Creating the client throws on user-added networks, since they have no EVM chains.
    await createEVMPublicClient(networkMode, network).getTransaction({ hash: hash as Hash });
    return true;
  } catch {
    return false;
  }
}

/** Rejects until the transaction is mined. */
export function getEVMTransactionReceipt(
  networkMode: NetworkMode,
  { network, hash }: Known,
): Promise<EvmTxReceipt> {
  const readFrom = async (create: typeof createEVMPublicClient): Promise<EvmTxReceipt> => {
    const client = create(networkMode, network);
    const receipt = await client.getTransactionReceipt({ hash: hash as Hash });
    const { status, gasUsed, effectiveGasPrice } = receipt;
    return { status, gasUsed, effectiveGasPrice };
  };
  return readReceiptWithFallback({
    primary: () => readFrom(createEVMPublicClient),
    fallback: () => readFrom(createAlchemyPublicClient),
    warning: "EVM receipt unavailable on the primary node, falling back to Alchemy:",
  });
}
