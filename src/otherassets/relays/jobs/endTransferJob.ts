// Clears the jobs of relay transfers that have ended, and tells the user the result, whichever screen is open. The
// transaction of a swap's deposit is reported to the swap relay instead.
import { entryOf } from "@/base/collections/entriesByName";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { fetchDependency } from "@/base/dependencies/dependencies";
import { toast, type ToastRequest } from "@/base/toast/toast";
import { messageOf } from "@/base/errors/messageOf";
import { i18n } from "@/i18n/i18n";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { getNativeOtherAssetId } from "../../assets/assetsOfNetwork";
import { orderHandlersOf } from "../orderHandlers";
import type { GaslessSubmission } from "../saved/savedRequest";
import {
  mapTransferGaslessError,
  TransferGaslessExecutionError,
  transferGaslessErrorTranslationKey,
} from "../transfer/errors";
import type { FinalTransferOutcome } from "../transfer/savedTransfer";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
  type TransferGaslessJob,
} from "./useTransferGaslessFlowStore";

const showToast = (type: ToastRequest["type"], text1: string, text2?: string) =>
  toast.show({
    type,
    text1,
    text2,
    position: "bottom",
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });

export const showApprovalToast = () =>
  showToast("info", i18n.t("otherAssets:swap.gasless.approvalRecoveryHint"));

/**
 * Tells the swap relay which transaction is the deposit, so that the relay finds it sooner. Rejects if the swap code
 * can't be loaded.
 */
export async function notifySwapDepositForJob(
  account: string,
  { networkMode, network, swapId }: TransferGaslessJob,
  txHash: string | undefined,
): Promise<void> {
  if (!swapId || !txHash) return;
  const wallets = otherAssetsAccountOf(account);
  const privateKey = entryOf(wallets?.networks ?? {}, network)?.privateKey;
  const { notify } = await fetchDependency("swapDeposits");
  await notify({ networkMode, swapId, txHash, privateKey });
}

function showFailureToast(
  { assetSymbol: token, network }: TransferGaslessJob,
  { status }: FinalTransferOutcome,
): void {
  const code = status?.status === "FAILED" ? "FAILED" : "EXPIRED";
  const failure = new TransferGaslessExecutionError(status?.error_code || code, code);
  const { messageKey } = mapTransferGaslessError(failure);
  const native = getNativeOtherAssetId(network)?.toUpperCase();
  const text = i18n.t(transferGaslessErrorTranslationKey(messageKey), { token, native });
  showToast("error", i18n.t("otherAssets:send.transactionFailed"), text);
}

/** Shows the result of a confirmed transfer instead of a toast. Returns false if it didn't. */
type ShowResult = (account: string, job: TransferGaslessJob, txHash: string) => boolean;

async function report(
  account: string,
  job: TransferGaslessJob,
  outcome: FinalTransferOutcome,
  showResult?: ShowResult,
): Promise<void> {
  if (outcome.state === "unpaid") return showFailureToast(job, outcome);
  const txHash = outcome.txHash ?? job.relayTxHash;
  if (!txHash && !outcome.status) {
    return showToast("info", i18n.t("wallet:sendProgress.gaslessAlreadyExecuted"));
  }
  if (txHash && job.buyOrderId) {
    const { markPaid } = await fetchDependency("buyOrders");
    markPaid(job.buyOrderId, txHash, job.network);
  }
  if (job.swapId) return notifySwapDepositForJob(account, job, txHash);
  if (txHash && showResult?.(account, job, txHash)) return;
  const hint = txHash && `${txHash.slice(0, 10)}…`;
  showToast("success", i18n.t("otherAssets:transactionResult.success"), hint);
}

/** If several callers end the same job, only the first one reports the result. */
async function clearAndReport(
  account: string,
  job: TransferGaslessJob,
  outcome: FinalTransferOutcome,
  showResult?: ShowResult,
): Promise<void> {
  const jobs = useTransferGaslessFlowStore.getState();
  const current = selectActiveTransferGaslessJob(jobs, account, job.network);
  if (current?.transferId !== job.transferId) return;
  jobs.clearActive(account, job.network);
  try {
    await report(account, current, outcome, showResult);
  } catch (error) {
    console.warn("[transfer-gasless] Failed to report how a transfer ended:", messageOf(error));
  }
}

/**
 * Clears a job and reports the result. If the job pays an order whose handler can't be loaded, rejects and keeps the
 * job, since the handler must be notified.
 */
export async function endTransferJob(
  account: string,
  job: TransferGaslessJob,
  outcome: FinalTransferOutcome,
  showResult?: ShowResult,
): Promise<void> {
  await orderHandlersOf(job);
  await clearAndReport(account, job, outcome, showResult);
}

/**
 * For callers that find out that a transfer has ended: clears its job and reports the result. Resolves as soon as the
 * job is out of the next transfer's way. Never rejects.
 */
export async function endJobOf(
  transfer: GaslessSubmission,
  outcome: FinalTransferOutcome,
): Promise<void> {
  const { networkMode, network, transferId = "", body } = transfer;
  const sender = body.forward_request.from.toLowerCase();
  const { activeByAccount } = useTransferGaslessFlowStore.getState();
  for (const [account, jobs] of Object.entries(activeByAccount)) {
    const job = entryOf(jobs, network);
    const isMatch =
      job?.networkMode === networkMode &&
      job.fromAddress.toLowerCase() === sender &&
      (!job.transferId || !transferId || job.transferId === transferId);
    if (!isMatch) continue;
    // If a handler can't be loaded, the job stays, and `watchTransferJob` ends it later.
    const hasHandlers = await orderHandlersOf(job).then(
      () => true,
      () => false,
    );
    if (hasHandlers) void clearAndReport(account, job, outcome);
  }
}
