// Runs a transfer through the transfer relay, and keeps the job by which it is followed when no screen does. An account
// has one job a network: another transfer's is never touched.
import { fromBaseUnits } from "../../assets/units";
import type { ShowStage } from "../../send/confirm/sendResult";
import { isVerifyingOnChain, transferGaslessPendingStep } from "../../send/progress/pendingStep";
import { mapTransferGaslessError } from "../transfer/errors";
import {
  executeTransferGasless,
  type TransferGaslessInput,
} from "../transfer/executeTransferGasless";
import { refreshTransferEligibility } from "../transfer/refreshTransferEligibility";
import { isJobFor } from "./isJobFor";
import {
  selectActiveTransferGaslessJob,
  type TransferGaslessJob,
  useTransferGaslessFlowStore,
} from "./useTransferGaslessFlowStore";

type Run = {
  transfer: Omit<TransferGaslessInput, "onPhase" | "onStatus" | "onSubmitted" | "onPrepared">;
  /** As the user reads them. */
  assetSymbol: string;
  amount: string;
  onStage: ShowStage;
  /** Comes before each post. When it fails, nothing is posted. */
  check: NonNullable<TransferGaslessInput["onPrepared"]>;
  /** The relay has the transfer. */
  onSubmitted: (transferId: string) => void;
  /** Whether all is done that has to follow the payment; else the job stays, and the watch goes on with it. */
  onPaid?: (txHash: string, deadline: number) => Promise<boolean>;
};

export function createTransferRun(account: string) {
  const reached = { isPrepared: false, hasGone: false, isAdmitted: false };
  const jobs = useTransferGaslessFlowStore.getState;
  /** As its job names it. Missing until its request may go out: a job that stands there before is not this run's. */
  let own: Omit<TransferGaslessJob, "createdAt" | "transferId"> | undefined;

  const forgetJob = () => {
    const job = own && selectActiveTransferGaslessJob(jobs(), account, own.network);
    if (own && job && job.swapId === own.swapId && isJobFor(job, own)) {
      jobs().clearActive(account, own.network);
    }
  };

  return {
    /** How far it has come. */
    reached,
    /** After a failure that leaves nothing to follow. */
    forgetJob,
    async pay({ transfer, assetSymbol, amount, onStage, check, onSubmitted, onPaid }: Run) {
      const { networkMode, network, asset, buyOrderId, swapId, resumeParams } = transfer;
      const payment = {
        networkMode,
        network,
        assetSymbol,
        amount,
        fromAddress: transfer.fromAddress,
        toAddress: transfer.recipient,
        estimatedFee: `${fromBaseUnits(transfer.feeAmount, asset.decimals)} ${assetSymbol}`,
        buyOrderId,
        swapId,
      };
      const writeJob = (transferId: string, more: Partial<TransferGaslessJob>) =>
        jobs().setActive(account, { ...payment, createdAt: Date.now(), transferId, ...more });
      const preparingGasSubsidy = transfer.includeSponsoredApprove;

      const { txHash, status, deadline } = await executeTransferGasless({
        ...transfer,
        async onPrepared(request, isRepeated) {
          reached.isPrepared = true;
          await check(request, isRepeated);
          own = payment;
          if (!selectActiveTransferGaslessJob(jobs(), account, network)) {
            writeJob("", { resumeParams });
          }
        },
        onSubmitted(transferId) {
          reached.isAdmitted = true;
          onSubmitted(transferId);
          writeJob(transferId, { resumeParams });
        },
        onPhase(phase) {
          reached.hasGone ||= phase === "submitting" || phase === "polling";
          const approving = phase === "approving";
          const step = approving ? 0 : phase === "polling" ? 2 : 1;
          onStage({ step, approving, preparingGasSubsidy });
        },
        onStatus: (news) =>
          onStage({
            ...transferGaslessPendingStep(news.status),
            preparingGasSubsidy,
            verifyingOnChain: isVerifyingOnChain(news.status),
          }),
      }).catch((error: unknown) => {
        const { action } = mapTransferGaslessError(error, { transferAdmitted: reached.isAdmitted });
        // Another device has made the first payment, and the next one may need no approval at all.
        if (action === "needs_onchain_approve") void refreshTransferEligibility();
        throw error;
      });
      void refreshTransferEligibility();
      const isDone = (await onPaid?.(txHash, deadline)) ?? true;
      if (status.status === "CONFIRMED" && isDone) forgetJob();
      else writeJob(status.transfer_id, { relayTxHash: txHash });
      return { txHash, deadline };
    },
  };
}
