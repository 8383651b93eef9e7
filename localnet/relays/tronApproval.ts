// The approvals that Tron wallets sign for a relay to broadcast.
import { TronBroadcastError, type TronLedger } from "../tron/ledger";
import { type Address, parseTransaction, signerOf, type Transaction } from "../tron/transaction";
import { approvalData } from "./approval";

export const APPROVAL_FEE_LIMIT = 20_000_000;

export type SignedTransaction = { id: string; raw: string; signature: string };

const stripHexPrefix = (digits: string) => digits.replace(/^0x/i, "");

/** Who signed this approval of the forwarder. Undefined if it isn't a valid one. */
export function tronApprover(
  ledger: TronLedger,
  { id, raw, signature }: SignedTransaction,
  forwarder: Address,
): Address | undefined {
  let found: Transaction;
  try {
    found = parseTransaction(raw);
  } catch {
    return undefined;
  }
  const { txID, contract, feeLimit } = found;
  const isRight =
    txID === id.toLowerCase() &&
    signerOf(txID, stripHexPrefix(signature)) === contract.owner &&
    contract.type === "TriggerSmartContract" &&
    contract.to === ledger.network.token.address &&
    contract.data === approvalData(forwarder) &&
    feeLimit === APPROVAL_FEE_LIMIT;
  return isRight ? contract.owner : undefined;
}

/** Sends the signer the TRX that the transaction burns. */
export async function fundSigner(ledger: TronLedger, { raw }: SignedTransaction): Promise<void> {
  const transaction = parseTransaction(raw);
  const amount = String(await ledger.costOf(transaction));
  await ledger.pay({ to: transaction.contract.owner, amount });
}

/**
 * Broadcasts the transaction. Resolves to the error message if the node rejects it, and to undefined if the node
 * accepts it or already has it.
 */
export async function broadcast(
  ledger: TronLedger,
  { raw, signature }: SignedTransaction,
): Promise<string | undefined> {
  try {
    await ledger.send(raw, stripHexPrefix(signature));
    return undefined;
  } catch (error) {
    if (!(error instanceof TronBroadcastError)) throw error;
    return error.code === "DUP_TRANSACTION_ERROR" ? undefined : error.message;
  }
}
