// Balances, resources, and receipts on Tron, and what the chain charges.
import { TronWeb } from "tronweb";
import type { NetworkMode } from "@/base/config/networkModes";
import { knownTokenDecimals } from "../../assets/tokenContracts";
import { createTronGridPublicClient, createTronPublicClient } from "../../endpoints/tronClients";
import { createBoundedCache } from "../boundedCache";
import { readReceiptWithFallback } from "../receipts";
import type { OtherAssetsBalanceRead, TronTxReceipt } from "../records";
import { withRpcTimeout } from "../request";

export const TRC20_BALANCE_ABI = [
  {
    type: "function",
    name: "balanceOf",
    stateMutability: "view",
    constant: true,
    inputs: [{ name: "account", type: "address" }],
    outputs: [{ name: "", type: "uint256" }],
  },
  {
    type: "function",
    name: "decimals",
    stateMutability: "view",
    constant: true,
    inputs: [],
    outputs: [{ name: "", type: "uint8" }],
  },
] as const;

export async function getTrxBalance(
  networkMode: NetworkMode,
  address: string,
): Promise<OtherAssetsBalanceRead> {
  const { trx } = createTronPublicClient(networkMode);
  const balance = await withRpcTimeout(trx.getUnconfirmedBalance(address));
  return { address, balance: BigInt(balance) };
}

export async function getTRC20TokenBalance(
  networkMode: NetworkMode,
  holder: string,
  contractAddress: string,
): Promise<OtherAssetsBalanceRead> {
  const token = createTronPublicClient(networkMode).contract(TRC20_BALANCE_ABI, contractAddress);
  const base58 = TronWeb.address.fromHex(TronWeb.address.toHex(contractAddress));
  const caller = { from: holder };
  const [balance, decimals] = await withRpcTimeout(
    Promise.all([
      token.read.balanceOf([holder], caller),
      knownTokenDecimals(networkMode, "tron", base58) ?? token.read.decimals(caller),
    ]),
  );
  return { address: holder, balance: BigInt(balance), decimals: Number(decimals) };
}

type TronChainParameter = { key: string; value?: number };

const chainParameters = createBoundedCache<TronChainParameter[]>({ lifetime: 60_000 });

/** `key` is "getEnergyFee", "getTransactionFee", or "getMemoFee", for example. The values are in sun. */
export async function getTronChainParameter(
  networkMode: NetworkMode,
  key: string,
  client?: TronWeb,
): Promise<TronChainParameter | undefined> {
  const list = await chainParameters.load(networkMode, () =>
    (client ?? createTronPublicClient(networkMode)).trx.getChainParameters(),
  );
  return list.find((parameter) => parameter.key === key);
}

/** An account's limits for bandwidth and energy, and how much of them is used. Fields that are 0 are absent. */
export type TronAccountResource = Partial<
  Record<
    "freeNetLimit" | "freeNetUsed" | "NetLimit" | "NetUsed" | "EnergyLimit" | "EnergyUsed",
    number
  >
>;

export const getTronAccountResource = (
  networkMode: NetworkMode,
  address: string,
): Promise<TronAccountResource> =>
  createTronPublicClient(networkMode).trx.getAccountResources(address);

/**
 * Whether the address has an account. If not, a transfer to it also pays for creating one. False if the node can't be
 * reached.
 */
export const isTronAccountActivated = (
  networkMode: NetworkMode,
  address: string,
): Promise<boolean> =>
  createTronPublicClient(networkMode)
    .trx.getUnconfirmedAccount(address)
    .then(
      ({ create_time }) => !!create_time,
      () => false,
    );

/** Until the transaction is mined, the fee is 0 and the block -1. */
export async function getTrxTransactionReceipt(
  networkMode: NetworkMode,
  { hash }: { hash: string },
  client: TronWeb = createTronPublicClient(networkMode),
): Promise<TronTxReceipt> {
  const { blockNumber, fee } = await client.trx.getUnconfirmedTransactionInfo(hash);
  if (!blockNumber) return { status: "unconfirm", fee: 0, blockNumber: -1 };
  const transaction = await client.trx.getTransaction(hash);
  const [result] = (transaction as { ret?: { contractRet?: string }[] }).ret ?? [];
  if (!result?.contractRet) throw new Error("Mined TRON transaction result is unavailable");
  // Nodes omit the fee if the account's bandwidth covered it.
  return { status: result.contractRet, fee: fee ?? 0, blockNumber };
}

export const getTrxTransactionReceiptWithFallback = (
  networkMode: NetworkMode,
  transaction: { hash: string },
): Promise<TronTxReceipt> =>
  readReceiptWithFallback({
    primary: () => getTrxTransactionReceipt(networkMode, transaction),
    fallback: async () =>
      getTrxTransactionReceipt(networkMode, transaction, createTronGridPublicClient(networkMode)),
    warning: "TRON receipt unavailable on the primary node, falling back to TronGrid:",
  });
