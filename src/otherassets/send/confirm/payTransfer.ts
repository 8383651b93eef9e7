// A transfer on another chain, from the user's last word to its end, by whichever method. Whoever has a say in it, and
// the code that it needs, are there before anything is signed, an approval too. Once it has an id it is in the history,
// and nothing that fails later calls it unpaid.
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { fetchJoin } from "@/base/joins/joins";
import type { GaslessSubmission } from "../../relays/saved/savedRequest";
import type { TransferFee } from "../../transfers/plannedTransfer";
import { approvalDue, shortfallOf, type SummaryPayment } from "../summaryRules";
import { approveRelay } from "./approveRelay";
import { type OrderOwner, orderOwnerOf } from "./orderJoins";
import { FAILED, type PaymentEnd, type ShowStage } from "./paymentEnd";
import { sendDirectly } from "./sendDirectly";
import { recordSent, resultOf } from "./transferResult";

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
  { params, summary, confirmed }: ConfirmedPayment,
  { onStage, onSubmitted }: PaymentWatch,
  order: OrderOwner | undefined,
  relays: Awaited<ReturnType<typeof TRANSFER_STEPS.fetchRelays>>,
): Promise<PaymentEnd> {
  const { transfer, privateKey = "", method, records } = summary;
  const payment = { params, transfer, privateKey, ...confirmed, onStage, order };
  if (method === "transferRelay") {
    return relays.sendThroughTransferRelay({
      ...payment,
      account: summary.name!,
      asset: records.relayAsset!,
      nativeSymbol: summary.native.symbol,
      onSubmitted,
    });
  }
  if (method === "tronRelay") {
    return relays.sendThroughTronRelay({ ...payment, contracts: summary.tronContracts! });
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
  const { params, summary, shown } = payment;
  const { name, transfer, privateKey, nativeBalance, method } = summary;
  const { onStage, onApproval, onFee } = watch;
  const due = approvalDue(payment);
  const isTronApproval = method === "tronRelay" && shown?.tronAllowance === "0";
  const isSubsidised = params.transferGaslessPath === "first";
  const approving = !!due || isTronApproval || isSubsidised;
  onStage({ step: 0, approving, preparingGasSubsidy: isSubsidised });

  const [order, relays] = await Promise.all([
    orderOwnerOf(params, transfer),
    method === "direct" ? undefined : steps.fetchRelays(),
    fetchJoin("transferShelf"),
  ]);
  if (due) {
    const tries = { knownTxHash: payment.approvalHash, onBroadcast: onApproval };
    if (!(await steps.approve(due, tries))) return { kind: "notApproved" };
    onStage({ step: 0 });
  }

  const record = (end: PaymentEnd & { kind: "sent" }) => {
    steps.record(name!, params, transfer, resultOf(params, summary, end));
    order?.onPaid(end.txHash);
  };
  if (!relays) {
    const problem = () => shortfallOf(payment);
    const terms = { shown, problem, coinBalance: nativeBalance };
    return sendDirectly({ params, transfer, privateKey, ...terms, onStage, onFee, order, record });
  }
  const end = await payByRelay(payment, watch, order, relays);
  if (end.kind !== "sent") return end;
  try {
    record(end);
  } catch (error) {
    // It is paid all the same: whoever reads anything else might pay again.
    console.error("Post-broadcast bookkeeping failed:", error);
  }
  return end;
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
