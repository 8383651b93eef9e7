import type { Translate } from "@/i18n/keys";
import { type showToast, STICKY } from "../showToast";
import { FAILED, type SendResult, PENDING_HINT, resolveText } from "./sendResult";
import type { FinalSendResult } from "./payTransfer";

/** What the summary shows of a payment that has not led to its result. */
export type SendView = {
  toast?: Parameters<typeof showToast>;
  /** Under the cards, also when the dialog has gone; what the user has to see before he goes on, above the buttons. */
  message?: { text: string; tone: "error" | "warning"; about?: "terms" | "otherTransfer" };
  /** The dialog. */
  failure?: { title: string; text: string };
  /** The dialog that offers to try the approval again. */
  isUnapproved?: boolean;
  /** Whoever wants to pay again opens the screen anew. */
  isOver?: boolean;
  /** What the relay takes from now on, in the token's base units. */
  relayFee?: bigint;
  /** The relay is asked how its transfer stands, before the next regular look. */
  rechecks?: boolean;
};

function failureView(t: Translate, result: SendResult & { kind: "failed" }): SendView {
  const text = resolveText(t, result.text);
  const first = result.isToastWhole ? text : resolveText(t, FAILED);
  const text2 = text === first ? undefined : text;
  const isPending = result.text === PENDING_HINT;
  return {
    relayFee: result.fee,
    toast: ["error", first, { text2, ...(result.isSticky && STICKY) }],
    message: isPending
      ? { text, tone: "warning", about: "otherTransfer" }
      : { text, tone: "error" },
    isOver: result.isFinal,
    failure: {
      title: t("wallet:transactionSummary.transactionFailed"),
      text: result.isUnstable ? t("wallet:sendProgress.networkTimeout") : text,
    },
  };
}

export function viewOf(t: Translate, result: Exclude<FinalSendResult, { kind: "sent" }>): SendView {
  switch (result.kind) {
    case "notApproved":
      return { isUnapproved: true };
    case "changed": {
      const text = t("otherAssets:swap.nvtGas.errors.changed");
      return { relayFee: result.fee, message: { text, tone: "warning", about: "terms" } };
    }
    case "feeRisen":
      return { toast: ["warning", t("otherAssets:send.bitcoinFeeRisen")] };
    case "paidBefore": {
      const text = t("wallet:sendProgress.gaslessAlreadyExecuted");
      return { isOver: true, message: { text, tone: "warning" }, toast: ["warning", text] };
    }
    case "refused":
      return {
        message: { text: resolveText(t, result.text), tone: "warning", about: "otherTransfer" },
      };
    case "unclear":
      return { rechecks: true, message: { text: resolveText(t, result.text), tone: "error" } };
    case "open": {
      const title = t("wallet:send.transactionStillUnderProcessing");
      const text = resolveText(t, result.text ?? { key: "wallet:sendProgress.networkTimeout" });
      return { failure: { title, text } };
    }
    case "failed":
      return failureView(t, result);
  }
}
