import type { Translate } from "@/i18n/keys";
import { type showToast, STICKY } from "../showToast";
import { FAILED, type SendResult, PENDING_HINT, resolveText } from "./sendResult";
import type { FinalSendResult } from "./payTransfer";

/** What the summary shows if an attempt doesn't lead to the result screen. */
export type SendView = {
  toast?: Parameters<typeof showToast>;
  /**
   * Shown above the buttons once the dialog is closed. `about` says what the user has to deal with first: new terms, or
   * another transfer.
   */
  message?: { text: string; tone: "error" | "warning"; about?: "terms" | "otherTransfer" };
  /** The error dialog. */
  failure?: { title: string; text: string };
  /** Opens the dialog that offers to retry the approval. */
  isUnapproved?: boolean;
  /** Nothing else can be sent from this screen. The user has to open a new one. */
  isOver?: boolean;
  /** The relay's new fee, in the token's base units. */
  relayFee?: bigint;
  /** Check the transfer's status at the relay now, not just at the next regular poll. */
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
    case "previousPending":
      return {
        message: { text: resolveText(t, result.text), tone: "warning", about: "otherTransfer" },
      };
    case "needsRecheck":
      return { rechecks: true, message: { text: resolveText(t, result.text), tone: "error" } };
    case "unknown": {
      const title = t("wallet:send.transactionStillUnderProcessing");
      const text = resolveText(t, result.text ?? { key: "wallet:sendProgress.networkTimeout" });
      return { failure: { title, text } };
    }
    case "failed":
      return failureView(t, result);
  }
}
