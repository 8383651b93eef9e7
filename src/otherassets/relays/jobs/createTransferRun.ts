// Makes a transfer through the transfer relay, and records a job so that the transfer is still tracked after the user
// leaves the screen. An account has one job per network. A run replaces another transfer's job only if that transfer
// has ended or the relay hasn't accepted it.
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
  /** Both as shown to the user. */
  assetSymbol: string;
  amount: string;
  onStage: ShowStage;
  /** Called before the request is posted. If it throws, nothing is posted. */
  check: NonNullable<TransferGaslessInput["onPrepared"]>;
  /** Called once the relay has accepted the transfer. */
  onSubmitted: (transferId: string) => void;
  /**
   * Resolves to whether everything that must follow the payment is done. If not, the job stays, and `watchTransferJob`
   * takes over.
   */
  onPaid?: (txHash: string, deadline: number) => Promise<boolean>;
};

export function createTransferRun(account: string) {
  const reached = { isPrepared: false, hasGone: false, isAdmitted: false };
  const jobs = useTransferGaslessFlowStore.getState;
  /**
   * This run's payment, as recorded in its job. Undefined until right before the request is posted, since any job that
   * exists before that belongs to another run.
   */
  let own: Omit<TransferGaslessJob, "createdAt" | "transferId"> | undefined;

  const forgetJob = () => {
    const job = own && selectActiveTransferGaslessJob(jobs(), account, own.network);
    if (own && job && job.swapId === own.swapId && isJobFor(job, own)) {
      jobs().clearActive(account, own.network);
    }
  };

  return {
    /** How far the run has gotten. */
    reached,
    /** Call this after a failure that leaves nothing to track. */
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
        // An approval may already exist, for example from another device. So check again whether the next payment needs
        // one.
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
