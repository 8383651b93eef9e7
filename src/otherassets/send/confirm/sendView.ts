import type { Translate } from "@/i18n/keys";
import { type showToast, STICKY } from "../showToast";
import { FAILED, type PaymentEnd, PENDING_HINT, said } from "./paymentEnd";
import type { TransferEnd } from "./payTransfer";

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

function failureView(t: Translate, end: PaymentEnd & { kind: "failed" }): SendView {
  const text = said(t, end.text);
  const first = end.isToastWhole ? text : said(t, FAILED);
  const text2 = text === first ? undefined : text;
  const isPending = end.text === PENDING_HINT;
  return {
    relayFee: end.fee,
    toast: ["error", first, { text2, ...(end.isSticky && STICKY) }],
    message: isPending
      ? { text, tone: "warning", about: "otherTransfer" }
      : { text, tone: "error" },
    isOver: end.isFinal,
    failure: {
      title: t("wallet:transactionSummary.transactionFailed"),
      text: end.isUnstable ? t("wallet:sendProgress.networkTimeout") : text,
    },
  };
}

export function viewOf(t: Translate, end: Exclude<TransferEnd, { kind: "sent" }>): SendView {
  switch (end.kind) {
    case "notApproved":
      return { isUnapproved: true };
    case "changed": {
      const text = t("otherAssets:swap.nvtGas.errors.changed");
      return { relayFee: end.fee, message: { text, tone: "warning", about: "terms" } };
    }
    case "feeRisen":
      return { toast: ["warning", t("otherAssets:send.bitcoinFeeRisen")] };
    case "paidBefore": {
      const text = t("wallet:sendProgress.gaslessAlreadyExecuted");
      return { isOver: true, message: { text, tone: "warning" }, toast: ["warning", text] };
    }
    case "refused":
      return { message: { text: said(t, end.text), tone: "warning", about: "otherTransfer" } };
    case "unclear":
      return { rechecks: true, message: { text: said(t, end.text), tone: "error" } };
    case "open": {
      const title = t("wallet:send.transactionStillUnderProcessing");
      const text = said(t, end.text ?? { key: "wallet:sendProgress.networkTimeout" });
      return { failure: { title, text } };
    }
    case "failed":
      return failureView(t, end);
  }
}
