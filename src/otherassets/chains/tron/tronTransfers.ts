// Builds, signs, and sends transactions on Tron. The node builds token transfers, and the client library rejects any
// that differ from the request. Nothing is signed or sent until the node has shown that it serves the configured chain.
import { TronWeb, type Types } from "tronweb";
import type { NetworkMode } from "@/base/config/networkModes";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import { readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import { createBoundedCache } from "../boundedCache";
import { normalizePrivateKey } from "../privateKey";
import { getTronAccountResource, type TronAccountResource } from "./tronReads";

const TRANSFER = "transfer(address,uint256)";

type UnsignedTronTransaction = Types.Transaction;
type SignedTronTransaction = Types.SignedTransaction;

/** `message` is the node's message, usually in hex. */
type TronBroadcastReply = {
  result?: boolean;
  code?: string;
  message?: string;
  txid?: string;
};

type Transfer = { from: string; to: string; value: bigint };
type TokenTransfer = Transfer & { contractAddress: string };

function logTrc20Error(call: string, error: unknown) {
  const response = error instanceof HttpError ? error.response : undefined;
  const cause = error instanceof Error ? error.cause : undefined;
  console.warn(`[trc20:${call}] error`, messageOf(error), response?.status, response?.data, cause);
}

const hexOf = (text: string) =>
  Array.from(new TextEncoder().encode(text), (byte) => byte.toString(16).padStart(2, "0")).join("");

/** `value` is in sun. The memo is written into the transaction as UTF-8. */
export async function createTrxTransaction(
  networkMode: NetworkMode,
  { from, to, value, memo }: Transfer & { memo?: string },
): Promise<UnsignedTronTransaction> {
  try {
    // The library uses JavaScript numbers. Above this, they aren't exact, and it would send a different amount.
    if (value > BigInt(Number.MAX_SAFE_INTEGER)) throw new Error("Amount is too large");
    const { transactionBuilder } = createTronPublicClient(networkMode);
    const transfer = await transactionBuilder.sendTrx(to, Number(value), from);
    if (!memo) return transfer;
    // In hex, since the library would mistake a memo that starts with "0x" for hex.
    return await transactionBuilder.addUpdateData(transfer, hexOf(memo), "hex", { txLocal: true });
  } catch (error) {
    throw new Error(`Failed to create TRX Transaction${messageOf(error)}`, { cause: error });
  }
}

const parametersOf = ({ to, value }: Transfer) => [
  { type: "address", value: to },
  { type: "uint256", value: value.toString() },
];

/** `feeLimit` is in sun. 0 uses the library's default. */
export async function createTrc20Transaction(
  networkMode: NetworkMode,
  transfer: TokenTransfer & { feeLimit?: number },
): Promise<UnsignedTronTransaction> {
  const { from, contractAddress, feeLimit } = transfer;
  try {
    const { transaction } = await createTronPublicClient(
      networkMode,
    ).transactionBuilder.triggerSmartContract(
      contractAddress,
      TRANSFER,
      feeLimit ? { feeLimit } : {},
      parametersOf(transfer),
      from,
    );
    return transaction;
  } catch (error) {
    logTrc20Error("triggerSmartContract", error);
    throw new Error(`Failed to create TRC-20 Transaction:${messageOf(error)}`, { cause: error });
  }
}

export async function signTronTransaction(
  networkMode: NetworkMode,
  transaction: UnsignedTronTransaction,
  privateKey: string,
): Promise<SignedTronTransaction> {
  const key = normalizePrivateKey(privateKey).slice(2);
  const client = createTronPublicClient(networkMode);
  await readTronChainId(networkMode, client);
  return client.trx.sign(transaction, key);
}

/** A rejection by the node is returned, not thrown. Its code shows whether the transfer may have arrived earlier. */
export async function broadcastTronTransaction(
  networkMode: NetworkMode,
  transaction: SignedTronTransaction,
): Promise<TronBroadcastReply> {
  const client = createTronPublicClient(networkMode);
  await readTronChainId(networkMode, client);
  const reply: TronBroadcastReply = await client.trx.sendRawTransaction(transaction);
  // If this counted as a rejection, the caller would sign again and might pay twice.
  if (reply.result === undefined && reply.code === undefined) {
    throw new Error("The Tron node didn't say whether it accepted the transfer");
  }
  return reply;
}

/** Doesn't save the transfer, so retrying after a lost response may pay twice. Use `runTransfer` for payments. */
export const postTronTransaction = async (
  networkMode: NetworkMode,
  transaction: UnsignedTronTransaction,
  privateKey: string,
): Promise<TronBroadcastReply> =>
  broadcastTronTransaction(
    networkMode,
    await signTronTransaction(networkMode, transaction, privateKey),
  );

/** Aliases of `postTronTransaction`, with the same risk. */
export const postTrxTransaction = postTronTransaction;
export const postTrc20Transaction = postTronTransaction;

type ContractTerms = {
  origin_address?: string;
  /** The caller's share of the energy, in percent. */
  consume_user_resource_percent?: number;
  /** The most energy that the owner pays for one call. */
  origin_energy_limit?: number;
};

const contracts = createBoundedCache<ContractTerms>({ lifetime: 3_600_000 });
const ownerResources = createBoundedCache<TronAccountResource>({ lifetime: 60_000 });

/** The energy that the sender of a token transfer pays for. The contract's owner may pay for a share. */
export async function getTrc20EstimateEnergy(
  networkMode: NetworkMode,
  transfer: TokenTransfer,
): Promise<number> {
  const { from, contractAddress } = transfer;
  const client = createTronPublicClient(networkMode);
  let energy: number;
  try {
    const run = await client.transactionBuilder.triggerConstantContract(
      contractAddress,
      TRANSFER,
      {},
      parametersOf(transfer),
      from,
    );
    // Every token transfer uses energy. With an estimate of 0, the user would see no fee, and the library's default fee
    // limit would apply.
    if (!run.energy_used)
      throw new Error("The Tron network didn't provide a fee estimate. Please try again later.");
    energy = run.energy_used;
  } catch (error) {
    logTrc20Error("triggerConstantContract", error);
    throw error;
  }
  const terms = await contracts.load(
    `${networkMode}:${contractAddress}`,
    () => client.trx.getContract(contractAddress) as Promise<ContractTerms>,
  );
  if (!terms.origin_address) return energy;
  const owner = TronWeb.address.fromHex(terms.origin_address);
  const { EnergyLimit = 0, EnergyUsed = 0 } = await ownerResources.load(
    `${networkMode}:${owner}`,
    () => getTronAccountResource(networkMode, owner),
  );
  const ownerShare = energy * (1 - (terms.consume_user_resource_percent ?? 0) / 100);
  const ownerHas = Math.max(0, EnergyLimit - EnergyUsed);
  return energy - Math.min(ownerShare, terms.origin_energy_limit ?? 0, ownerHas);
}
