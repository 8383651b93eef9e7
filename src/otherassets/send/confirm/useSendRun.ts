import { useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { fetchJoin } from "@/base/joins/joins";
import type { Translate } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import type { GaslessSubmission } from "../../relays/saved/savedRequest";
import { useOtherAssetsSendFlowStore } from "../../store/useOtherAssetsSendFlowStore";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import { showToast, STICKY } from "../showToast";
import { approvalDue, refusalOf, shortfallOf, type SummaryPayment } from "../summaryRules";
import { type OrderOwner, orderOwnerOf } from "./orderJoins";
import { FAILED, type PaymentEnd, PENDING_HINT, type SaidText } from "./paymentEnd";
import { sendDirectly } from "./sendDirectly";
import { showResult } from "./showResult";
import { recordSent, resultOf } from "./transferResult";
import type { useEarlierTry } from "./useEarlierTry";
import { useProgressOverlay } from "./useProgressOverlay";
import { useRelayApproval } from "./useRelayApproval";
import type { useSummaryFee } from "./useSummaryFee";
import type { SummaryTransfer } from "./useSummaryTransfer";

type Props = {
  params: OtherAssetsSendSummaryParams;
  summary: SummaryTransfer;
  fee: ReturnType<typeof useSummaryFee>;
  earlier: ReturnType<typeof useEarlierTry>;
  /** Another transfer at the relay has to end first. */
  isBlocked: boolean;
  /** Asks the relay how its transfer stands, before the next regular look. */
  recheck: () => void;
};

export const said = (t: Translate, text: SaidText): string =>
  typeof text === "string" ? text : t(text.key, text.values);

const ALREADY = "wallet:sendProgress.gaslessAlreadyExecuted";
const UNSTABLE = { key: "common:networkUnstable" } as const;

type Failure = { title: string; text: string };

/** From the user's last word to the end of the payment, whichever method it takes. */
export function useSendRun({ params, summary, fee, earlier, isBlocked, recheck }: Props) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const overlay = useProgressOverlay(params);
  const approval = useRelayApproval();
  const isRunning = useRef(false);
  const [isSending, setIsSending] = useState(false);
  const [failure, setFailure] = useState<Failure>();
  /** Under the cards, also when the dialog has gone; what the user has to see before he goes on, above the buttons. */
  const [message, setMessage] = useState<{
    text: string;
    tone: "error" | "warning";
    about?: "terms" | "otherTransfer";
  }>();
  /** Whoever wants to pay again opens the screen anew. */
  const [isOver, setIsOver] = useState(false);

  const { name, native, transfer, privateKey, method, records } = summary;
  const shown = fee.fee;
  /** For a relay, at the user's last word: while he types his passcode the summary may read something else. */
  const confirmed = useRef<{ fee: bigint; resumes?: GaslessSubmission }>({ fee: 0n });
  const keepTerms = async () => {
    // What was signed before pays the fee that it was signed with.
    confirmed.current = { fee: earlier.fee ?? shown?.fee ?? 0n, resumes: earlier.submission };
    return true;
  };

  const payment: SummaryPayment = {
    params,
    summary,
    shown,
    isRepeated: earlier.isOpen,
    isBlocked,
  };

  const record = (end: PaymentEnd & { kind: "sent" }, order: OrderOwner | undefined) => {
    recordSent(name!, params, transfer, resultOf(params, summary, end));
    order?.onPaid(end.txHash);
  };

  const pay = async (order: OrderOwner | undefined): Promise<PaymentEnd> => {
    const onStage = overlay.show;
    if (method === "direct") {
      return sendDirectly({
        params,
        transfer,
        privateKey,
        shown,
        problem: () => shortfallOf(payment),
        coinBalance: summary.nativeBalance,
        onStage,
        onFee: (paid) => fee.replace({ ...paid, isInToken: false }),
        order,
        record: (end) => record(end, order),
      });
    }
    const relays = await import("./sendThroughRelay");
    const relayed = {
      params,
      transfer,
      privateKey: privateKey ?? "",
      ...confirmed.current,
      onStage,
      order,
    };
    if (method === "transferRelay") {
      return relays.sendThroughTransferRelay({
        ...relayed,
        account: name!,
        asset: records.relayAsset!,
        nativeSymbol: native.symbol,
        onSubmitted: (resumeTransferId) => navigation.setParams({ resumeTransferId } as never),
      });
    }
    if (method === "tronRelay") {
      return relays.sendThroughTronRelay({ ...relayed, contracts: summary.tronContracts! });
    }
    const { relayContractAddress, supportsPermit = false, supported } = records.support ?? {};
    if (!supported || !relayContractAddress) return { kind: "failed", text: FAILED };
    return relays.sendThroughFirst({ ...relayed, relayContractAddress, supportsPermit });
  };

  const showRelayFee = (present: bigint) => {
    if (method === "transferRelay") {
      navigation.setParams({ transferGaslessFee: String(present) } as never);
    } else fee.replace({ ...shown, fee: present, reservedFee: 0n, isInToken: true });
  };

  const finish = (end: PaymentEnd): void => {
    if (end.kind === "sent") {
      const result = resultOf(params, summary, end);
      const isShownBefore = end.isFeeInToken && method === "tronRelay";
      if (isShownBefore) fee.replace({ fee: end.fee, reservedFee: 0n, isInToken: true });
      const { markPendingCompleted } = useOtherAssetsSendFlowStore.getState();
      markPendingCompleted(() => showResult(navigation as never, result));
      return;
    }
    overlay.hide();
    setIsSending(false);
    earlier.refresh();
    switch (end.kind) {
      case "notBegun":
        finish({ kind: earlier.isOpen ? "open" : "failed", text: UNSTABLE });
        return;
      case "changed": {
        showRelayFee(end.fee);
        const text = t("otherAssets:swap.nvtGas.errors.changed");
        setMessage({ text, tone: "warning", about: "terms" });
        return;
      }
      case "paidBefore":
        setIsOver(true);
        setMessage({ text: t(ALREADY), tone: "warning" });
        showToast("warning", t(ALREADY));
        return;
      case "feeRisen":
        showToast("warning", t("otherAssets:send.bitcoinFeeRisen"));
        return;
      case "refused":
        setMessage({ text: said(t, end.text), tone: "warning", about: "otherTransfer" });
        return;
      case "unclear":
        recheck();
        setMessage({ text: said(t, end.text), tone: "error" });
        return;
      case "open": {
        const text = said(t, end.text ?? { key: "wallet:sendProgress.networkTimeout" });
        setFailure({ title: t("wallet:send.transactionStillUnderProcessing"), text });
        return;
      }
      case "failed": {
        if (end.fee !== undefined) showRelayFee(end.fee);
        const text = said(t, end.text);
        const first = end.isToastWhole ? text : said(t, FAILED);
        const second = end.isToastWhole || text === first ? undefined : text;
        showToast("error", first, { text2: second, ...(end.isSticky && STICKY) });
        setMessage(
          end.text === PENDING_HINT
            ? { text, tone: "warning", about: "otherTransfer" }
            : { text, tone: "error" },
        );
        setIsOver(!!end.isFinal);
        const title = t("wallet:transactionSummary.transactionFailed");
        const reason = end.isUnstable ? t("wallet:sendProgress.networkTimeout") : text;
        setFailure({ title, text: reason });
      }
    }
  };

  const send = async () => {
    if (isRunning.current || isOver) return;
    const refusal = refusalOf(payment);
    if (refusal) {
      showToast("error", said(t, refusal), refusal.isSticky && STICKY);
      return;
    }
    isRunning.current = true;
    setIsSending(true);
    setFailure(undefined);
    setMessage(undefined);
    approval.reset();
    try {
      const due = approvalDue(payment);
      const isTronApproval = method === "tronRelay" && shown?.tronAllowance === "0";
      const isSubsidised = params.transferGaslessPath === "first";
      overlay.show({
        step: 0,
        approving: !!due || isTronApproval || isSubsidised,
        preparingGasSubsidy: isSubsidised,
      });
      // Whoever has a say in it is there before anything is signed, an approval too.
      const [order] = await Promise.all([
        orderOwnerOf(params, transfer),
        fetchJoin("transferShelf"),
      ]);
      if (due) {
        if (!(await approval.approve(due))) {
          overlay.hide();
          setIsSending(false);
          return;
        }
        overlay.show({ step: 0 });
      }
      const end = await pay(order);
      if (end.kind === "sent" && method !== "direct") {
        try {
          record(end, order);
        } catch (error) {
          // It is paid all the same: whoever reads anything else might pay again.
          console.error("Post-broadcast bookkeeping failed:", error);
        }
      }
      finish(end);
    } catch (error) {
      console.error("A transfer has failed without a word:", error);
      finish({ kind: isCodeMissing(error) ? "notBegun" : "open" });
    } finally {
      isRunning.current = false;
    }
  };

  return {
    send: () => void send(),
    keepTerms,
    isSending,
    isOver,
    message,
    failure,
    closeFailure: () => setFailure(undefined),
    approval,
  };
}
