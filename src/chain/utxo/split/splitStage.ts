// The transactions that split one balance into more outputs. In each one, the account pays itself, and the node splits
// the change into outputs that are each worth at least the chosen value.
import { accountNetworkMode, type DAZAccount } from "@/user/accounts/account";
import { accountParams, getDAZUserStatus } from "../../node/dazAccount";
import { MakeDAZTransaction } from "../../node/dazTransaction";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";
import type { PaymentRecorder } from "../../payment/recorder";
import { paymentSteps } from "../../payment/kelvPayment";
import { sendToSelf } from "../../payment/outputs/sendToSelf";
import type { UtxoSplitJob } from "../../payment/outputs/useUtxoSplitJobStore";
import { getNVTView } from "../../tokens/tokenClient";
import { makeNVTTransfer } from "../../tokens/tokenTransactions";
import { buildUtxoSplitPolicy, planUtxoSplitStage } from "./splitPlan";

type SplitJob = Pick<
  UtxoSplitJob,
  "asset" | "identifier" | "targetCount" | "minChangeValueSubUnit" | "feeSubUnit" | "piecesPerRound"
>;

export type UtxoSplitStageResult = {
  /** Sent by this stage, in order. */
  txids: string[];
  /** How many outputs there were before the stage. Missing if the node didn't report it. */
  startCount?: number;
  /** How many outputs the node last reported. */
  count?: number;
} & (
  | { end: "stopped" | "exhausted" | "planned"; error?: undefined }
  | { end?: undefined; error: unknown }
);

/** After the first transaction, these errors only mean that there's nothing left to split for now. */
const SPLIT_STAGE_EXHAUSTED_CODES: readonly unknown[] = [
  NODE_ERROR.NO_KELV_FOR_FEE,
  NODE_ERROR.TOKEN_BALANCE_TOO_LOW,
  NODE_ERROR.FUNDS_LOCKED,
];

export const snpErrorCode = (error: unknown): number | undefined =>
  error instanceof JsonRpcFailure ? error.code : undefined;

const INCOMPLETE = "split make returned an incomplete transaction";

/** Sends one transaction, after which the account should have `targetCount` outputs. Returns the txid. */
function splitRound(
  account: DAZAccount,
  job: SplitJob,
  targetCount: number,
  recorder: PaymentRecorder,
): Promise<string> {
  const { asset, identifier, minChangeValueSubUnit: amount, feeSubUnit: fee } = job;
  const { shortAddress = "" } = account;
  const params = {
    ...accountParams(account),
    changeAddress: shortAddress,
    fee,
    recipients: [{ amount, recipient: shortAddress }],
    utxoPolicy: buildUtxoSplitPolicy(targetCount, amount),
  };
  return sendToSelf(
    { owner: shortAddress },
    paymentSteps(account, (networkMode) =>
      asset === "kelv"
        ? MakeDAZTransaction({ ...params, makeUnsigned: true }, networkMode, `KELV ${INCOMPLETE}`)
        : makeNVTTransfer({ ...params, identifier }, networkMode, `UTXO ${INCOMPLETE}`),
    ),
    { callbacks: { recorder } },
  );
}

async function fetchUtxoCount(
  account: DAZAccount,
  { asset, identifier }: SplitJob,
): Promise<number | undefined> {
  const networkMode = accountNetworkMode(account);
  const answer =
    asset === "kelv"
      ? await getDAZUserStatus(accountParams(account), networkMode)
      : await getNVTView({ ...accountParams(account), identifier }, networkMode);
  return answer?.totalNumOfUTXO;
}

const log = (text: string, details?: object) => console.log(`[UTXO split] ${text}`, details ?? "");

type StageCallbacks = {
  /** Called before each round. A round that has started is always finished. */
  shouldStop: () => boolean;
  recorder: PaymentRecorder;
};

/**
 * Sends the rounds that are possible before the new outputs must be confirmed. Never rejects: errors are in the result.
 */
export async function splitUtxoStage(
  account: DAZAccount,
  job: SplitJob,
  { shouldStop, recorder }: StageCallbacks,
): Promise<UtxoSplitStageResult> {
  const txids: string[] = [];
  let startCount: number | undefined;
  try {
    startCount = await fetchUtxoCount(account, job);
    if (startCount === undefined) throw new Error("UTXO count unavailable");
  } catch (error) {
    return { txids, error };
  }
  const { identifier, targetCount, piecesPerRound } = job;
  const { roundPieces, utxosAfter } = planUtxoSplitStage(startCount, targetCount, piecesPerRound);
  log("stage start", { identifier, totalNumOfUTXO: startCount, roundPieces, utxosAfter });

  let count = startCount;
  for (const [index, pieces] of roundPieces.entries()) {
    if (shouldStop()) {
      log("stage stopped", { rounds: txids.length });
      return { txids, startCount, count, end: "stopped" };
    }
    log(`round ${index + 1}/${roundPieces.length}`, { pieces, targetCount: count + pieces });
    try {
      const txid = await splitRound(account, job, count + pieces, recorder);
      txids.push(txid);
      log("sent", { txid });
    } catch (error) {
      const code = snpErrorCode(error);
      console.warn("[UTXO split] round failed", { rounds: txids.length, code });
      const isExhausted = txids.length > 0 && SPLIT_STAGE_EXHAUSTED_CODES.includes(code);
      const soFar = { txids, startCount, count };
      return isExhausted ? { ...soFar, end: "exhausted" } : { ...soFar, error };
    }
    try {
      count = (await fetchUtxoCount(account, job)) ?? count;
    } catch {
      log("stage ended: count re-check failed", { rounds: txids.length });
      return { txids, startCount, count, end: "exhausted" };
    }
  }
  log("stage done", { rounds: txids.length });
  return { txids, startCount, count, end: "planned" };
}
