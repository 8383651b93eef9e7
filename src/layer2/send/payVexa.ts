// Load this module only where something is sent: the chain's library is large.
import { formatEther, type Address } from "viem";
import { messageOf } from "@/base/errors/messageOf";
import {
  runTransfer,
  type SigningTerms,
  type TransferOutcome,
} from "@/otherassets/kept/runTransfer";
import { saveVexaAmounts } from "@/user/layer2/useVexaStore";
import { waitForVexaReceipt } from "../chain/receipt";
import { signVexaCall, tokenTransfer, type VexaCall } from "../chain/signing";
import { createVexaClient } from "../chain/vexaClient";
import { vexaBroadcaster } from "../chain/vexaBroadcaster";
import { transferRefOf, type VexaTransfer } from "./vexaTransfer";

/** What is to be paid, fee included, is more than there is. */
class InsufficientVexaError extends Error {
  override readonly name = "InsufficientVexaError";
  readonly messageKey = "vexa:send.amountExceedsBalance";
}

type VexaPayer = {
  /** Of the main account, whose record learns the new balance. */
  accountName: string;
  privateKey: string;
  /** 1 when it is about to be signed, 2 when it is about to be sent. */
  onStep: (step: 1 | 2) => void;
};

const callOf = ({ to, units, contract }: VexaTransfer): VexaCall =>
  contract
    ? tokenTransfer(contract, to, BigInt(units))
    : { to: to as Address, value: BigInt(units) };

/** Of a transfer that only moves coins. */
const COIN_GAS = 21_000n;

/** In wei, before anything is signed. */
export async function estimateVexaFee(transfer: VexaTransfer): Promise<string> {
  const client = createVexaClient(transfer.networkMode);
  const account = transfer.from as Address;
  const [price, gas] = await Promise.all([
    client.getGasPrice(),
    transfer.contract ? client.estimateGas({ account, ...callOf(transfer) }) : COIN_GAS,
  ]);
  return String(price * gas);
}

/** What the chain asks for the call right now, and what the account has. */
async function prepare({ networkMode, from, contract }: VexaTransfer, call: VexaCall) {
  const client = createVexaClient(networkMode);
  const address = from as Address;
  let failure: unknown;
  const [gasPrice, balance, pendingNonce, gas] = await Promise.all([
    client.getGasPrice(),
    client.getBalance({ address }),
    client.getTransactionCount({ address, blockTag: "pending" }),
    client.estimateGas({ account: address, ...call }).catch((error: unknown) => {
      failure = error;
      return undefined;
    }),
  ]);
  // A node refuses to estimate what can't be paid, in words of its own.
  const isShort = !contract && call.value + gasPrice * (gas ?? 0n) > balance;
  if (isShort) throw new InsufficientVexaError();
  if (gas === undefined) throw failure;
  return { gasPrice, gas, balance, pendingNonce };
}

const RECEIPT_TIMEOUT_MS = 180_000;

/** The balance after a payment is only reckoned until its block has come; it may come when no screen is left. */
async function readBalanceAfter(transfer: VexaTransfer, hash: string, accountName: string) {
  const { networkMode, from } = transfer;
  const controller = new AbortController();
  const timer = setTimeout(
    () => controller.abort(new Error("No receipt in time")),
    RECEIPT_TIMEOUT_MS,
  );
  try {
    // The chain may have lost the payment: then nothing is missing from the balance.
    await waitForVexaReceipt({ hash, networkMode }, controller.signal).catch(() => undefined);
    const balance = await createVexaClient(networkMode).getBalance({ address: from as Address });
    saveVexaAmounts(accountName, from, { balance: formatEther(balance) });
  } catch (error) {
    console.warn("Failed to refresh Vexa balance after send", messageOf(error));
  } finally {
    clearTimeout(timer);
  }
}

/** Ends as every kept transfer does, and never rejects. */
export function payVexa(
  transfer: VexaTransfer,
  { accountName, privateKey, onStep }: VexaPayer,
): Promise<TransferOutcome> {
  const { networkMode, from, units, contract } = transfer;
  /** What is left after this run's own payment; a transfer of an earlier run has been taken off before. */
  let rest: bigint | undefined;

  const sign = async ({ nonce: given }: SigningTerms) => {
    const call = callOf(transfer);
    const { gasPrice, gas, balance, pendingNonce } = await prepare(transfer, call);
    onStep(1);
    const nonce = given ?? pendingNonce;
    const signing = { privateKey, networkMode, nonce, gas, gasPrice };
    const { serialized, hash } = await signVexaCall(signing, call);
    const fee = gas * gasPrice;
    if (!contract) rest = balance - BigInt(units) - fee;
    return { id: hash, bytes: serialized, fee: String(fee), nonce };
  };

  return runTransfer({
    ...transferRefOf(transfer),
    broadcaster: vexaBroadcaster,
    sign,
    check: () => onStep(2),
    onPaid: ({ id }) => {
      if (contract) return;
      if (rest !== undefined) {
        saveVexaAmounts(accountName, from, { balance: formatEther(rest > 0n ? rest : 0n) });
      }
      void readBalanceAfter(transfer, id, accountName);
    },
  });
}
