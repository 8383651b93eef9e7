import type { Translate } from "@/i18n/keys";
import { said } from "@/otherassets/send/confirm/paymentEnd";
import type { showToast } from "@/otherassets/send/showToast";
import type { DepositEnd } from "../payment/depositEnd";

type DepositView = {
  toast?: Parameters<typeof showToast>;
  /** "Retry" is offered, beside this reason. */
  retry?: { reason: string };
  /** The order's status takes the screen's place. */
  status?: { txHash: string | undefined };
};

const SUBMITTED_SHOWN_MS = 5000;

/** What the user sees of a deposit's end. */
export function viewOf(t: Translate, end: DepositEnd): DepositView {
  switch (end.kind) {
    case "sent": {
      const submitted = t("otherAssets:swap.autoSend.submitted");
      return {
        toast: ["success", submitted, { visibilityTime: SUBMITTED_SHOWN_MS }],
        status: { txHash: end.txHash },
      };
    }
    case "handedOver":
      return { status: { txHash: end.txHash } };
    case "changed":
      return { toast: ["warning", t("otherAssets:swap.nvtGas.errors.changed")] };
    case "failed": {
      const title = said(t, end.title);
      const text2 = end.text && said(t, end.text);
      return {
        toast: ["error", title, { text2 }],
        retry: end.mayRetry ? { reason: text2 ?? title } : undefined,
      };
    }
    // The screen offers what can be done for it.
    case "open":
    case "untold":
      return {};
  }
}
