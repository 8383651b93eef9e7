// Load this module on first use, since the library behind it is large.
import { formatEther, type Address } from "viem";
import { messageOf } from "@/base/errors/messageOf";
import {
  runTransfer,
  type SigningTerms,
  type TransferOutcome,
} from "@/otherassets/kept/runTransfer";
import { readNextNonce } from "@/otherassets/kept/nextNonce";
import { FeeIncreasedError } from "@/otherassets/transfers/plannedTransfer";
import { saveVexaAmounts } from "@/user/layer2/useVexaStore";
import { waitForVexaReceipt } from "../chain/receipt";
import { signVexaCall, tokenTransfer, type VexaCall } from "../chain/signing";
import { createVexaClient } from "../chain/vexaClient";
import { vexaBroadcaster } from "../chain/vexaBroadcaster";
import { transferRefOf, type VexaTransfer } from "./vexaTransfer";

/** The payment and its fee add up to more than the balance. */
class InsufficientVexaError extends Error {
  override readonly name = "InsufficientVexaError";
  readonly messageKey = "vexa:send.amountExceedsBalance";
}

type VexaPayer = {
  /** The main account's name. The balance stored under it is updated after the payment. */
  accountName: string;
  privateKey: string;
  /** The fee that the user confirmed, in wei. If it wasn't known yet, nothing is signed. */
  shownFee: string | undefined;
  /** 1 when the payment is about to be signed, 2 when it's about to be sent. */
  onStep: (step: 1 | 2) => void;
  /** Called with the current fee, in wei, if the user has to confirm it first. */
  onNewFee: (fee: string) => void;
};

/** Gas prices always vary, so a payment only stops if the fee is more than this many times the confirmed one. */
const MAX_FEE_INCREASE = 10n;

const callOf = ({ to, units, contract }: VexaTransfer): VexaCall =>
  contract
    ? tokenTransfer(contract, to, BigInt(units))
    : { to: to as Address, value: BigInt(units) };

/** The gas used by a plain transfer of coins. */
const COIN_GAS = 21_000n;

/** In wei. */
export async function estimateVexaFee(transfer: VexaTransfer): Promise<string> {
  const client = createVexaClient(transfer.networkMode);
  const account = transfer.from as Address;
  const [price, gas] = await Promise.all([
    client.getGasPrice(),
    transfer.contract ? client.estimateGas({ account, ...callOf(transfer) }) : COIN_GAS,
  ]);
  return String(price * gas);
}

/**
 * The current gas price, the gas that the call needs, and the sender's balance. `checkFee` is called before the balance
 * is checked, since an increased fee can also be the reason why the balance is too low.
 */
async function readChainState(
  { networkMode, from, contract }: VexaTransfer,
  call: VexaCall,
  checkFee: (fee: bigint) => void,
) {
  const client = createVexaClient(networkMode);
  const address = from as Address;
  let failure: unknown;
  const [gasPrice, balance, gas] = await Promise.all([
    client.getGasPrice(),
    client.getBalance({ address }),
    client.estimateGas({ account: address, ...call }).catch((error: unknown) => {
      failure = error;
      return undefined;
    }),
  ]);
  if (gas !== undefined || !contract) checkFee(gasPrice * (gas ?? COIN_GAS));
  // Check this before reporting the estimate's error: if the balance is too low, the node refuses to estimate, with its
  // own message.
  const isShort = !contract && call.value + gasPrice * (gas ?? 0n) > balance;
  if (isShort) throw new InsufficientVexaError();
  if (gas === undefined) throw failure;
  return { gasPrice, gas, balance };
}

const RECEIPT_TIMEOUT_MS = 180_000;

/**
 * Until a payment is mined, the balance after it is only an estimate. This reads the real one, even if the payment's
 * screens have been closed by then.
 */
async function readBalanceAfter(transfer: VexaTransfer, hash: string, accountName: string) {
  const { networkMode, from } = transfer;
  const controller = new AbortController();
  const timer = setTimeout(
    () => controller.abort(new Error("The receipt didn't arrive in time")),
    RECEIPT_TIMEOUT_MS,
  );
  try {
    // Even without a receipt, read the balance, since the estimate is too low if the chain has lost the payment.
    await waitForVexaReceipt({ hash, networkMode }, controller.signal).catch(() => undefined);
    const balance = await createVexaClient(networkMode).getBalance({ address: from as Address });
    saveVexaAmounts(accountName, from, { balance: formatEther(balance) });
  } catch (error) {
    console.warn("Failed to refresh Vexa balance after send", messageOf(error));
  } finally {
    clearTimeout(timer);
  }
}

/** Never rejects. `runTransfer` explains the outcomes. */
export function payVexa(
  transfer: VexaTransfer,
  { accountName, privateKey, shownFee, onStep, onNewFee }: VexaPayer,
): Promise<TransferOutcome> {
  const { networkMode, from, units, contract } = transfer;
  /**
   * The balance after the payment, if this run has signed it. Otherwise, only `readBalanceAfter` updates the balance.
   */
  let rest: bigint | undefined;

  const checkFee = (fee: bigint) => {
    if (shownFee !== undefined && fee <= BigInt(shownFee) * MAX_FEE_INCREASE) return;
    onNewFee(String(fee));
    throw new FeeIncreasedError();
  };

  const sign = async ({ nonce: given }: SigningTerms) => {
    const call = callOf(transfer);
    const nonce =
      given ?? (await readNextNonce(transferRefOf(transfer), createVexaClient(networkMode)));
    const { gasPrice, gas, balance } = await readChainState(transfer, call, checkFee);
    onStep(1);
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
