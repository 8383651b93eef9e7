// A transfer on another chain, from the user's last word to its end, by whichever method. Whoever has a say in it, and
// the code that it needs, are there before anything is signed, an approval too. Once it has an id it is in the history,
// before anything else that tells of it is removed, and nothing that fails later calls it unpaid.
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { GaslessSubmission } from "../../relays/saved/savedRequest";
import type { TransferFee } from "../../transfers/plannedTransfer";
import { approvalDue, shortfallOf, type SummaryPayment } from "../summaryRules";
import { approveRelay } from "./approveRelay";
import { orderHandlerOf } from "./orderOwner";
import { FAILED, type PaymentEnd, type ShowStage } from "./paymentEnd";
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
export type TransferEnd = Exclude<PaymentEnd, { kind: "notBegun" }>;

type PaymentWatch = {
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
  approve: approveRelay,
  record: recordSent,
};

async function payByRelay(
  relays: Awaited<ReturnType<typeof TRANSFER_STEPS.fetchRelays>>,
  payment: RelayPayment,
  { name, method, native, records, tronContracts }: SummaryTransfer,
  onSubmitted: PaymentWatch["onSubmitted"],
): Promise<PaymentEnd> {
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
  return relays.sendThroughFirst({ ...payment, relayContractAddress, supportsPermit });
}

async function pay(
  payment: ConfirmedPayment,
  watch: PaymentWatch,
  steps: typeof TRANSFER_STEPS,
): Promise<PaymentEnd> {
  const { params, summary, shown, confirmed } = payment;
  const { name, transfer, privateKey = "", nativeBalance, method } = summary;
  const { onStage, onApproval, onFee, onSubmitted } = watch;
  const due = approvalDue(payment);
  const isTronApproval = method === "tronRelay" && shown?.tronAllowance === "0";
  const isSubsidised = params.transferGaslessPath === "first";
  const approving = !!due || isTronApproval || isSubsidised;
  onStage({ step: 0, approving, preparingGasSubsidy: isSubsidised });

  const [order, relays] = await Promise.all([
    orderHandlerOf(params, transfer),
    method === "direct" ? undefined : steps.fetchRelays(),
    fetchDependency("transferRepository"),
  ]);
  if (due) {
    const tries = { knownTxHash: payment.approvalHash, onBroadcast: onApproval };
    if (!(await steps.approve(due, tries))) return { kind: "notApproved" };
    onStage({ step: 0 });
  }

  const record = async (end: PaymentEnd) => {
    if (end.kind !== "sent") return;
    order?.onPaid(end.txHash);
    try {
      await steps.record(name!, params, transfer, resultOf(params, summary, end));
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
  watch: PaymentWatch,
  steps = TRANSFER_STEPS,
): Promise<TransferEnd> {
  const end = await pay(payment, watch, steps).catch((error: unknown): PaymentEnd => {
    console.error("A transfer has failed without a word:", error);
    return { kind: isCodeMissing(error) ? "notBegun" : "open" };
  });
  if (end.kind !== "notBegun") return end;
  // What an earlier try has signed may still be paid.
  return { kind: payment.isRepeated ? "open" : "failed", text: UNSTABLE };
}
