// What a DApp sends goes out as a kept transfer under the request's own name: it is paid at most once, whatever answer
// is lost, and the DApp gets the hash of what was paid. The record stays for its 30 days; no request lives so long.
import { keccak256, type PublicClient, type TransactionSerializable } from "viem";
import { runTransfer, type TransferOutcome } from "@/otherassets/kept/runTransfer";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import type { ResolvedChain } from "../chains";
import type { SessionRequest } from "../kit/events";
import { clientOf, broadcasterOf } from "./chainAccess";
import { keyOfRequest } from "./keptRequest";
import { maxFeeOf, type TransactionTerms } from "./transaction";

type Fees =
  | { type: "legacy"; gasPrice: bigint }
  | { type: "eip1559"; maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };

/** Signs what stands in the terms, gas and price too: nothing that makes it dearer is asked of the chain any more. */
export async function signTransaction(
  terms: TransactionTerms,
  resolved: ResolvedChain,
  givenNonce = terms.nonce,
) {
  const fee = maxFeeOf(terms);
  if (fee === undefined) throw new Error("The fee is not known yet");
  const account = evmAccountOf(resolved.privateKey);
  const client = clientOf(resolved);
  const { to, data, value, gas } = terms;
  const [fees, nonce] = await Promise.all([
    feesOf(terms, client),
    givenNonce ?? client.getTransactionCount({ address: account.address, blockTag: "pending" }),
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
  return { serialized, hash: keccak256(serialized), nonce, fee: String(fee) };
}

async function feesOf(terms: TransactionTerms, client: PublicClient): Promise<Fees> {
  const { gasPrice, maxFeePerGas = 0n, maxPriorityFeePerGas: tip } = terms;
  if (gasPrice !== undefined) return { type: "legacy", gasPrice };
  const usual = tip ?? (await client.estimateMaxPriorityFeePerGas());
  // A node refuses a tip that is larger than the whole price; one that the DApp names is its own affair.
  const maxPriorityFeePerGas = tip ?? (usual < maxFeePerGas ? usual : maxFeePerGas);
  return { type: "eip1559", maxFeePerGas, maxPriorityFeePerGas };
}

/**
 * Ends as every kept transfer does, and never rejects. `check` is asked before each broadcast. While the fee is open,
 * nothing gets signed: it only looks after what is kept.
 */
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
    broadcaster: broadcasterOf(resolved),
    isOrder: true,
    sign:
      maxFeeOf(terms) === undefined
        ? undefined
        : async ({ nonce: given }) => {
            const signed = await signTransaction(terms, resolved, given);
            const { serialized, hash, nonce, fee } = signed;
            return { id: hash, bytes: serialized, fee, nonce };
          },
    check,
  });
}
