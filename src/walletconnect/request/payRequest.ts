// Sends a DApp's transaction as a kept transfer whose key is the request's. That way it's paid at most once, even if a
// response is lost, and the DApp gets the hash of what was paid. The record is kept for 30 days, which is longer than
// any request lasts.
import { keccak256, type PublicClient, type TransactionSerializable } from "viem";
import { readNextNonce } from "@/otherassets/kept/nextNonce";
import { runTransfer, type TransferOutcome } from "@/otherassets/kept/runTransfer";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import type { ResolvedChain } from "../chains";
import type { SessionRequest } from "../kit/events";
import { clientOf, broadcasterOf } from "./chainAccess";
import { keyOfRequest } from "./keptRequest";
import { maxFeeOf, type TransactionRequest } from "./transaction";

type Fees =
  | { type: "legacy"; gasPrice: bigint }
  | { type: "eip1559"; maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };

/**
 * Signs with exactly the gas and price in `terms`. Nothing that is fetched here can make the transaction more
 * expensive.
 */
export async function signTransaction(
  terms: TransactionRequest,
  resolved: ResolvedChain,
  givenNonce = terms.nonce,
) {
  const fee = maxFeeOf(terms);
  if (fee === undefined) throw new Error("The network fee isn't known yet");
  const account = evmAccountOf(resolved.privateKey);
  const client = clientOf(resolved);
  const { networkMode, network } = resolved;
  const { to, data, value, gas } = terms;
  const [fees, nonce] = await Promise.all([
    feesOf(terms, client),
    givenNonce ?? readNextNonce({ networkMode, network, address: account.address }, client),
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

async function feesOf(terms: TransactionRequest, client: PublicClient): Promise<Fees> {
  const { gasPrice, maxFeePerGas = 0n, maxPriorityFeePerGas: tip } = terms;
  if (gasPrice !== undefined) return { type: "legacy", gasPrice };
  const usual = tip ?? (await client.estimateMaxPriorityFeePerGas());
  // Nodes reject a tip that is higher than the maximum price. A tip that the DApp set is left alone.
  const maxPriorityFeePerGas = tip ?? (usual < maxFeePerGas ? usual : maxFeePerGas);
  return { type: "eip1559", maxFeePerGas, maxPriorityFeePerGas };
}

/**
 * Never rejects. `check` runs before each broadcast. While the fee is unknown, no new transaction is signed, but one
 * that was signed earlier may be sent again.
 */
export function payRequest(
  request: SessionRequest,
  terms: TransactionRequest,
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
