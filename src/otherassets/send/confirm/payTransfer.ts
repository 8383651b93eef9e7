// A transfer on another chain, from the user's last word to its end, by whichever method. Whoever has a say in it, and
// the code that it needs, are there before anything is signed, an approval too. Once it has an id it is in the history,
// before anything else that tells of it is removed, and nothing that fails later calls it unpaid.
import { isChunkLoadError } from "@/base/errors/isChunkLoadError";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { GaslessSubmission } from "../../relays/saved/savedRequest";
import type { TransferFee } from "../../transfers/plannedTransfer";
import { approvalDue, shortfallOf, type SummaryPayment } from "../summaryRules";
import { approveRelayV1 } from "./approveRelayV1";
import { orderHandlerOf } from "./orderHandler";
import { FAILED, type SendResult, type ShowStage } from "./sendResult";
import { sendDirectly } from "./sendDirectly";
import type { RelayPayment } from "./sendThroughRelay";
import { recordSent, resultOf } from "./transferResult";
import type { SummaryTransfer } from "./useSummaryTransfer";

export type ConfirmedPayment = SummaryPayment & {
  /** For a relay, as it was read at the last word: by now the summary may show something else. */
  confirmed: { fee: bigint; resumes?: GaslessSubmission };
  /** Of the approval that an earlier try on this screen has sent. */
  approvalHash?: string;
};

/** What could not begin has failed by then, or stays as open as an earlier try has left it. */
export type FinalSendResult = Exclude<SendResult, { kind: "notBegun" }>;

type PaymentCallbacks = {
  onStage: ShowStage;
  onApproval: (hash: string) => void;
  /** What a direct transfer pays, right before it is signed. */
  onFee: (fee: TransferFee) => void;
  /** The transfer relay has it, under this id. */
  onSubmitted: (transferId: string) => void;
};

/** What a run calls on, in this order. */
export const TRANSFER_STEPS = {
  fetchRelays: () => import("./sendThroughRelay"),
  approve: approveRelayV1,
  record: recordSent,
};

async function payByRelay(
  relays: Awaited<ReturnType<typeof TRANSFER_STEPS.fetchRelays>>,
  payment: RelayPayment,
  { name, method, native, records, tronContracts }: SummaryTransfer,
  onSubmitted: PaymentCallbacks["onSubmitted"],
): Promise<SendResult> {
  if (method === "transferRelay") {
    return relays.sendThroughTransferRelay({
      ...payment,
      account: name!,
      asset: records.relayAsset!,
      nativeSymbol: native.symbol,
      onSubmitted,
    });
  }
  if (method === "tronRelay") {
    return relays.sendThroughTronRelay({ ...payment, contracts: tronContracts! });
  }
  const { relayContractAddress, supportsPermit = false, supported } = records.support ?? {};
  if (!supported || !relayContractAddress) return { kind: "failed", text: FAILED };
  return relays.sendThroughRelayV1({ ...payment, relayContractAddress, supportsPermit });
}

async function pay(
  payment: ConfirmedPayment,
  callbacks: PaymentCallbacks,
  steps: typeof TRANSFER_STEPS,
): Promise<SendResult> {
  const { params, summary, shown, confirmed } = payment;
  const { name, transfer, privateKey = "", nativeBalance, method } = summary;
  const { onStage, onApproval, onFee, onSubmitted } = callbacks;
  const due = approvalDue(payment);
  const isTronApproval = method === "tronRelay" && shown?.tronAllowance === "0";
  const isSubsidized = params.transferGaslessPath === "first";
  const approving = !!due || isTronApproval || isSubsidized;
  onStage({ step: 0, approving, preparingGasSubsidy: isSubsidized });

  const [order, relays] = await Promise.all([
    orderHandlerOf(params, transfer),
    method === "direct" ? undefined : steps.fetchRelays(),
    fetchDependency("transferRepository"),
  ]);
  if (due) {
    const tracking = { knownTxHash: payment.approvalHash, onBroadcast: onApproval };
    if (!(await steps.approve(due, tracking))) return { kind: "notApproved" };
    onStage({ step: 0 });
  }

  const record = async (result: SendResult) => {
    if (result.kind !== "sent") return;
    order?.onPaid(result.txHash);
    try {
      await steps.record(name!, params, transfer, resultOf(params, summary, result));
    } catch (error) {
      // It is paid all the same. The relay's saved request, or its job, stays and tells of it.
      console.error("Post-broadcast bookkeeping failed:", error);
      throw error;
    }
  };
  const common = { params, transfer, privateKey, onStage, order, record };
  if (relays) return payByRelay(relays, { ...common, ...confirmed }, summary, onSubmitted);
  const problem = () => shortfallOf(payment);
  return sendDirectly({ ...common, shown, problem, coinBalance: nativeBalance, onFee });
}

const UNSTABLE = { key: "common:networkUnstable" } as const;

/** Never rejects. */
export async function payTransfer(
  payment: ConfirmedPayment,
  callbacks: PaymentCallbacks,
  steps = TRANSFER_STEPS,
): Promise<FinalSendResult> {
  const result = await pay(payment, callbacks, steps).catch((error: unknown): SendResult => {
    console.error("A transfer has failed without a word:", error);
    return { kind: isChunkLoadError(error) ? "notBegun" : "open" };
  });
  if (result.kind !== "notBegun") return result;
  // What an earlier try has signed may still be paid.
  return { kind: payment.isRepeated ? "open" : "failed", text: UNSTABLE };
}
