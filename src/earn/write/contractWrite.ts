// Sends the contract calls for trading and earning as transactions. Each is signed only when the user presses a button,
// saved on the device before it's sent, and executed at most once, even if a response is lost. Load this module only
// where it's needed: it imports viem, which is large.
import { type Abi, encodeFunctionData, erc20Abi, type Hex, maxUint256 } from "viem";
import type { TransactionReceipt } from "viem";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { signVexaCall, type VexaCall } from "@/layer2/chain/signing";
import { vexaBroadcaster } from "@/layer2/chain/vexaBroadcaster";
import { bufferEvmGas } from "@/otherassets/chains/evm/evmFees";
import { unsettledSenderKey } from "@/otherassets/kept/keptTransfer";
import { readNextNonce } from "@/otherassets/kept/nextNonce";
import { runTransfer, type SigningTerms } from "@/otherassets/kept/runTransfer";
import { keptTransfers, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { type WriteResult, waitForResult, announceLate } from "./settleWrite";
import {
  PreviousStepPendingError,
  NO_CONTRACT,
  OutcomePendingError,
  WriteError,
  toWriteError,
} from "./writeErrors";
import {
  type EarnAccount,
  type EarnFlow,
  unsettledSteps,
  senderOf,
  type WriteNote,
} from "./writeNote";

type ContractCall = {
  /** Undefined if the configuration has none. */
  address: string | undefined;
  abi: Abi;
  functionName: string;
  args?: readonly unknown[];
  /** In wei. */
  value?: bigint;
};

type WriteStep = ContractCall &
  Pick<WriteNote, "reverted" | "books" | "endsAt"> & {
    /** Identifies the step within its flow. */
    step: string;
    /** False if more steps of the flow follow. True by default. */
    isLast?: boolean;
  };
export type Write = (step: WriteStep) => Promise<TransactionReceipt>;

const MAX_WAIT_MS = 60_000;

async function sign(account: EarnAccount, call: ContractCall, { nonce: given }: SigningTerms) {
  const { networkMode, privateKey } = account;
  const address = account.address as Hex;
  const client = createVexaClient(networkMode);
  const to = call.address as Hex;
  const data = encodeFunctionData(call);
  const sent: VexaCall = { to, value: call.value ?? 0n, data };
  const code = await client.getCode({ address: to });
  if (!code || code === "0x") throw new WriteError(NO_CONTRACT);
  const nonce = given ?? (await readNextNonce(senderOf(account), client));
  const [gas, gasPrice] = await Promise.all([
    client.estimateGas({ account: address, ...sent }),
    client.getGasPrice(),
  ]);
  // Adds a buffer, since the estimate is exact only for the current block, and prices and rewards keep changing.
  const terms = { gas: bufferEvmGas(gas), gasPrice, nonce };
  const { serialized, hash } = await signVexaCall({ privateKey, networkMode, ...terms }, sent);
  return { id: hash, bytes: serialized, fee: String(terms.gas * gasPrice), nonce };
}

/** Flows in progress, including those that are still signing and have no kept transfer yet. */
const busy = new Map<string, number>();

/** Call the returned function when the work ends. */
function markBusy(account: EarnAccount, flow: EarnFlow): () => void {
  const key = flowKey(account, flow.name);
  busy.set(key, (busy.get(key) ?? 0) + 1);
  return () => {
    const left = (busy.get(key) ?? 1) - 1;
    if (left > 0) busy.set(key, left);
    else busy.delete(key);
  };
}
const flowKey = (account: EarnAccount, flow: string) =>
  `${unsettledSenderKey(senderOf(account))}|${flow}`;

/** "pending": a signed step has no outcome yet. "signing": the flow is running, but has no such step. */
export function stateOfFlow(account: EarnAccount, flow: string): "pending" | "signing" | undefined {
  if (unsettledSteps(keptTransfers(), account, flow).length > 0) return "pending";
  return busy.has(flowKey(account, flow)) ? "signing" : undefined;
}

async function writeStep(
  account: EarnAccount,
  flow: EarnFlow,
  { step, isLast = true, reverted, books, endsAt, ...call }: WriteStep,
): Promise<TransactionReceipt> {
  if (!call.address) throw new WriteError(NO_CONTRACT);
  let isWatched = true;
  const run = async (): Promise<WriteResult> => {
    const release = markBusy(account, flow);
    try {
      const outcome = await runTransfer({
        ...senderOf(account),
        key: `${flow.name}|${step}`,
        broadcaster: vexaBroadcaster,
        isOrder: true,
        data: { purpose: "earn", flow, isLast, reverted, books, endsAt } satisfies WriteNote,
        sign: (terms) => sign(account, call, terms),
        // Another transfer or a slow node may have delayed this step past its deadline.
        check: () => {
          if (Date.now() >= (endsAt ?? Infinity)) throw new WriteError();
        },
      });
      if (outcome.kind === "stopped" || outcome.kind === "failed") {
        return { failure: toWriteError(outcome.error, call) };
      }
      return await waitForResult(outcome.transfer, () => isWatched);
    } finally {
      release();
    }
  };
  const running = run();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<"late">((resolve) => {
    timer = setTimeout(() => resolve("late"), MAX_WAIT_MS);
  });
  const firstResult = await Promise.race([running, limit]);
  clearTimeout(timer);
  if (firstResult === "late") {
    isWatched = false;
    const later = running.then((result) => {
      announceLate({ flow, isLast }, result);
      return isLast && "receipt" in result;
    });
    throw new OutcomePendingError(later);
  }
  if ("failure" in firstResult) throw firstResult.failure;
  return firstResult.receipt;
}

/**
 * Runs the steps that one press starts. Signs nothing while an earlier run of the same flow has no outcome. Rejects
 * with a `WriteError`, `PreviousStepPendingError`, or `OutcomePendingError`.
 */
export async function runFlow<T>(
  account: EarnAccount,
  flow: EarnFlow,
  steps: (write: Write) => Promise<T>,
): Promise<T> {
  try {
    await loadKeptTransfers();
  } catch (error) {
    throw toWriteError(error);
  }
  if (stateOfFlow(account, flow.name)) throw new PreviousStepPendingError();
  const release = markBusy(account, flow);
  try {
    return await steps((step) => writeStep(account, flow, step));
  } catch (error) {
    const isKnown =
      error instanceof OutcomePendingError || error instanceof PreviousStepPendingError;
    throw isKnown ? error : toWriteError(error);
  } finally {
    release();
  }
}

type Allowance = {
  token: string | undefined;
  spender: string | undefined;
  amount: bigint;
  /** Approves an unlimited amount, so that no further approval is needed later. */
  isUnlimited?: boolean;
  /** Lets error messages name the token's own errors. */
  abi?: Abi;
};

/** Reads the current allowance, and approves the amount if the allowance is too low. */
export async function ensureAllowance(
  account: EarnAccount,
  write: Write,
  { token, spender, amount, isUnlimited = false, abi = erc20Abi }: Allowance,
): Promise<void> {
  if (!token || !spender) throw new WriteError(NO_CONTRACT);
  const allowed = await createVexaClient(account.networkMode).readContract({
    address: token as Hex,
    abi: erc20Abi,
    functionName: "allowance",
    args: [account.address as Hex, spender as Hex],
  });
  if (allowed >= amount) return;
  await write({
    step: "approve",
    isLast: false,
    address: token,
    abi,
    functionName: "approve",
    args: [spender, isUnlimited ? maxUint256 : amount],
  });
}
