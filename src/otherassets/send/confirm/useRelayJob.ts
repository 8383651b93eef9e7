import type { TextKey } from "@/i18n/keys";
import { isJobFor } from "../../relays/jobs/isJobFor";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
} from "../../relays/jobs/useTransferGaslessFlowStore";
import {
  TRANSFER_GASLESS_RECHECK_INTERVAL_MS,
  useTransferGaslessStatus,
} from "../../relays/transfer/queries";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { SummaryTransfer } from "./useSummaryTransfer";

/**
 * The transfer that the relay is already working on for this account: either this one, or another one that has to end
 * first.
 */
export function useRelayJob(params: OtherAssetsSendSummaryParams, summary: SummaryTransfer) {
  const { name, networkMode, transfer } = summary;
  const found = useTransferGaslessFlowStore((state) =>
    selectActiveTransferGaslessJob(state, name, params.network),
  );
  const job = params.transferGaslessPath ? found : undefined;
  const status = useTransferGaslessStatus(
    networkMode,
    job?.transferId ?? "",
    TRANSFER_GASLESS_RECHECK_INTERVAL_MS,
    { enabled: job?.networkMode === networkMode },
  );
  const needsApproval = status.data?.status === "APPROVAL_SIGNATURE_REQUIRED";
  const payment = {
    ...params,
    networkMode,
    fromAddress: transfer.from,
    toAddress: params.address,
  };
  const isResumable =
    job !== undefined && isJobFor(job, payment) && (!job.transferId || needsApproval);
  const hint: TextKey | undefined = isResumable
    ? job.transferId
      ? "otherAssets:swap.gasless.approvalRecoveryHint"
      : "otherAssets:send.resumeTransferHint"
    : undefined;
  const recheck = () => {
    if (job?.transferId) void status.refetch();
  };
  return { isResumable, isBlocked: job !== undefined && !isResumable, hint, recheck };
}
