import type { SaidText } from "@/otherassets/send/confirm/paymentEnd";
import type { DepositEnd } from "../payment/depositEnd";

type DepositView = {
  toast?: {
    type: "success" | "warning" | "error";
    title: SaidText;
    text?: SaidText;
    /** In ms. */
    visibilityTime?: number;
  };
  /** "Retry" is offered, beside this reason. */
  retry?: { reason: SaidText };
  /** The order's status takes the screen's place. */
  status?: { txHash: string | undefined };
};

const SUBMITTED_SHOWN_MS = 5000;

/** What the user sees of a deposit's end. */
export function viewOf(outcome: DepositEnd): DepositView {
  switch (outcome.kind) {
    case "sent":
      return {
        toast: {
          type: "success",
          title: { key: "otherAssets:swap.autoSend.submitted" },
          visibilityTime: SUBMITTED_SHOWN_MS,
        },
        status: { txHash: outcome.txHash },
      };
    case "handedOver":
      return { status: { txHash: outcome.txHash } };
    case "changed":
      return {
        toast: { type: "warning", title: { key: "otherAssets:swap.nvtGas.errors.changed" } },
      };
    case "failed": {
      const { title, text, mayRetry } = outcome;
      return {
        toast: { type: "error", title, text },
        retry: mayRetry ? { reason: text ?? title } : undefined,
      };
    }
    // The screen offers what can be done for it.
    case "open":
    case "untold":
      return {};
  }
}
