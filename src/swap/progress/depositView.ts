import type { Translate } from "@/i18n/keys";
import { resolveText } from "@/otherassets/send/confirm/sendResult";
import type { showToast } from "@/otherassets/send/showToast";
import type { DepositResult } from "../payment/depositResult";

type DepositView = {
  toast?: Parameters<typeof showToast>;
  /** Offers "Retry", and shows this reason above it. */
  retry?: { reason: string };
  /** Replaces the screen with the order's status. */
  status?: { txHash: string | undefined };
};

const SUBMITTED_SHOWN_MS = 5000;

/** What the user sees when an attempt to pay has ended. */
export function viewOf(t: Translate, result: DepositResult): DepositView {
  switch (result.kind) {
    case "sent": {
      const submitted = t("otherAssets:swap.autoSend.submitted");
      return {
        toast: ["success", submitted, { visibilityTime: SUBMITTED_SHOWN_MS }],
        status: { txHash: result.txHash },
      };
    }
    case "handedOver":
      return { status: { txHash: result.txHash } };
    case "changed":
      return { toast: ["warning", t("otherAssets:swap.nvtGas.errors.changed")] };
    case "failed": {
      const title = resolveText(t, result.title);
      const text2 = result.text && resolveText(t, result.text);
      return {
        toast: ["error", title, { text2 }],
        retry: result.mayRetry ? { reason: text2 ?? title } : undefined,
      };
    }
    // The screen itself offers what the user can do next.
    case "unknown":
    case "none":
      return {};
  }
}
