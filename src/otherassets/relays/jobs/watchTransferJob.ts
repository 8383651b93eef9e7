// Follows a transfer that the relay carries out while no screen does.
import { QueryObserver } from "@tanstack/react-query";
import { wait } from "@/base/async/wait";
import { queryClient } from "@/base/query/queryClient";
import { readSoundTransfer, transferSubmissionKey } from "../saved/transferKey";
import {
  endOfTransfer,
  lookUpTransfer,
  removeMatchingTransferSubmission,
  type TransferEnd,
} from "../transfer/savedTransfer";
import {
  TRANSFER_GASLESS_RECHECK_INTERVAL_MS,
  transferGaslessStatusQuery,
} from "../transfer/queries";
import { showOpenResult } from "../../send/confirm/showOpenResult";
import {
  isTransferGaslessTerminalStatus,
  pickTransferRelayTxHash,
  type TransferGaslessStatusRecord,
} from "../transfer/transferRecords";
import { endTransferJob, notifySwapDepositForJob, tellOfApproval } from "./endTransferJob";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
  type TransferGaslessJob,
} from "./useTransferGaslessFlowStore";

/** A job whose signed request is gone, and of which the relay tells no end, is given up after this. */
const FORGOTTEN_AFTER_MS = 1_800_000;

/** What is told once, however often the relay is asked. */
export type AlreadyTold = { deposit?: string; approval?: string };

type Watch = {
  account: string;
  job: TransferGaslessJob;
  /** A screen follows a transfer on this network: the watch rests. */
  isSendOpen: boolean;
  told: AlreadyTold;
  signal: AbortSignal;
};

/**
 * Removes the signed request, then clears the job and reports. Rejects, with the job still there, when the request
 * can't be removed now.
 */
async function settleTransferJob(
  account: string,
  job: TransferGaslessJob,
  end: TransferEnd,
  isCurrent: () => boolean,
  showResult?: Parameters<typeof endTransferJob>[3],
): Promise<void> {
  if (!isCurrent()) return;
  await removeMatchingTransferSubmission(job, end, isCurrent);
  if (isCurrent()) await endTransferJob(account, job, end, showResult);
}

/** Ends with the signal, or with the job. */
export function watchTransferJob({ account, job, isSendOpen, told, signal }: Watch): void {
  const { networkMode, network, fromAddress, transferId } = job;
  const jobs = () => useTransferGaslessFlowStore.getState();
  const isCurrent = () =>
    !signal.aborted &&
    selectActiveTransferGaslessJob(jobs(), account, network)?.transferId === transferId;
  let isEnding = false;

  const settle = async (end: TransferEnd) => {
    if (isEnding) return;
    isEnding = true;
    while (isCurrent()) {
      try {
        return await settleTransferJob(account, job, end, isCurrent, showOpenResult);
      } catch {
        // Somebody works on the request, or the secure store fails.
        await wait(TRANSFER_GASLESS_RECHECK_INTERVAL_MS, signal);
      }
    }
  };

  const tellDeposit = (status: TransferGaslessStatusRecord | undefined) => {
    const txHash = (status && pickTransferRelayTxHash(status)) ?? job.relayTxHash;
    if (!job.swapId || !transferId || !txHash) return;
    const deposit = [job.swapId, transferId, txHash].join(":");
    if (told.deposit === deposit) return;
    told.deposit = deposit;
    notifySwapDepositForJob(account, job, txHash).catch(() => {
      told.deposit = undefined;
    });
  };

  const take = (status: TransferGaslessStatusRecord | undefined) => {
    tellDeposit(status);
    if (!status || isSendOpen) return;
    if (status.status === "APPROVAL_SIGNATURE_REQUIRED") {
      const approval = [account, networkMode, transferId].join(":");
      if (told.approval !== approval) tellOfApproval();
      told.approval = approval;
    } else if (isTransferGaslessTerminalStatus(status.status)) {
      settle(endOfTransfer(status)).catch(() => undefined);
    }
  };

  const lookAtRequest = async () => {
    const key = transferSubmissionKey(networkMode, network, fromAddress);
    const saved = await readSoundTransfer(key);
    if (!saved || (saved.transferId ?? "") !== transferId) {
      const isForgotten = Date.now() - job.createdAt >= FORGOTTEN_AFTER_MS;
      if (isForgotten && isCurrent()) jobs().clearActive(account, network);
      return;
    }
    const end = await lookUpTransfer(saved);
    if (end.state !== "open") await settle(end);
  };

  /** For a transfer of which the relay tells no end: one that it never got, say. */
  const lookAgainAndAgain = async () => {
    for (;;) {
      await wait(TRANSFER_GASLESS_RECHECK_INTERVAL_MS, signal);
      if (!isEnding) await lookAtRequest().catch(() => undefined);
    }
  };

  const observer = new QueryObserver(
    queryClient,
    transferGaslessStatusQuery(
      networkMode,
      transferId,
      TRANSFER_GASLESS_RECHECK_INTERVAL_MS,
      !isSendOpen,
    ),
  );
  if (signal.aborted) return;
  signal.addEventListener(
    "abort",
    observer.subscribe(({ data }) => take(data)),
  );
  take(observer.getCurrentResult().data);
  if (!isSendOpen) lookAgainAndAgain().catch(() => undefined);
}
