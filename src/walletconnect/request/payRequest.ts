// What a DApp sends goes out as a kept transfer under the request's own name: it is paid at most once, whatever answer
// is lost, and the DApp gets the hash of what was paid. The record stays for its 30 days; no request lives so long.
import {
  Eip1559FeesNotSupportedError,
  keccak256,
  type PublicClient,
  type TransactionSerializable,
} from "viem";
import { runTransfer, type TransferOutcome } from "@/otherassets/kept/runTransfer";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { LAYER_2, type ResolvedChain } from "../chains";
import type { SessionRequest } from "../kit/events";
import { clientOf, sideOf } from "./chainAccess";
import { keyOfRequest } from "./keptRequest";
import type { TransactionTerms } from "./transaction";

type Fees =
  | { type: "legacy"; gasPrice: bigint }
  | { type: "eip1559"; maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };

async function feesOf(
  terms: TransactionTerms,
  client: PublicClient,
  isLayer2: boolean,
): Promise<Fees> {
  const legacy = async (): Promise<Fees> => ({
    type: "legacy",
    gasPrice: terms.gasPrice ?? (await client.getGasPrice()),
  });
  if (isLayer2 || terms.gasPrice) return legacy();
  const { maxFeePerGas, maxPriorityFeePerGas: tip } = terms;
  if (maxFeePerGas) {
    const usual = tip ?? (await client.estimateMaxPriorityFeePerGas());
    // A node refuses a tip that is larger than the whole price; one that the DApp names is its own affair.
    const maxPriorityFeePerGas = tip ?? (usual < maxFeePerGas ? usual : maxFeePerGas);
    return { type: "eip1559", maxFeePerGas, maxPriorityFeePerGas };
  }
  try {
    return { type: "eip1559", ...(await client.estimateFeesPerGas()) };
  } catch (error) {
    if (error instanceof Eip1559FeesNotSupportedError) return legacy();
    throw error;
  }
}

/** Signs what the DApp has named, and asks the chain for the rest. */
export async function signTransaction(
  terms: TransactionTerms,
  resolved: ResolvedChain,
  givenNonce = terms.nonce,
) {
  const account = evmAccountOf(resolved.privateKey);
  const client = clientOf(resolved);
  const { to, data, value } = terms;
  const { address } = account;
  const [fees, gas, nonce] = await Promise.all([
    feesOf(terms, client, resolved.network === LAYER_2),
    terms.gas ?? client.estimateGas({ account: address, to, data, value }),
    givenNonce ?? client.getTransactionCount({ address, blockTag: "pending" }),
  ]);
  const transaction: TransactionSerializable = {
    ...fees,
    to,
    data,
    value,
    gas,
    nonce,
    chainId: resolved.chain.id,
  };
  const serialized = await account.signTransaction(transaction);
  const price = fees.type === "legacy" ? fees.gasPrice : fees.maxFeePerGas;
  return { serialized, hash: keccak256(serialized), nonce, fee: String(gas * price) };
}

/** Ends as every kept transfer does, and never rejects. `check` is asked before each broadcast. */
export function payRequest(
  request: SessionRequest,
  terms: TransactionTerms,
  resolved: ResolvedChain,
  check: () => void,
): Promise<TransferOutcome> {
  const { networkMode, network, privateKey } = resolved;
  return runTransfer({
    networkMode,
    network,
    address: evmAccountOf(privateKey).address,
    key: keyOfRequest(request),
    side: sideOf(resolved),
    isOrder: true,
    sign: async ({ nonce: given }) => {
      const signed = await signTransaction(terms, resolved, given);
      const { serialized, hash, nonce, fee } = signed;
      return { id: hash, bytes: serialized, fee, nonce };
    },
    check,
  });
}
