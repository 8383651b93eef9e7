import { create } from "zustand";
import type { TaskExecutionState } from "@/base/errors/taskExecutionState";
import type { SendStage } from "@/ui/loading/SendStageProgress";
import type { PaymentSentParams, PaymentSentReturnTo } from "./paymentSent";

/** What the progress page shows about a payment. The screen that runs the payment keeps it up to date. */
export type SendProgressSession = {
  /** Identifies the screen that runs the payment. */
  owner: string;
  stages: readonly SendStage[];
  /** The index of the current stage. */
  currentStep: number;
  /** Starts as PENDING. */
  status: TaskExecutionState;
  subtitle: string;
  returnTo: PaymentSentReturnTo;
  /** Retries the payment without asking for the passcode again. */
  onRetry?: () => void;
  /** Gives up on the payment and leaves the page. */
  onLeave?: () => void;
  /** What the result page will show. Null until there's a txid or a timestamp. */
  receipt: PaymentSentParams | null;
  errorText?: string;
  errorSubText?: string;
  /** Why the payment failed, if that's known. */
  errorReason?: string;
};

type SendProgress = {
  session: SendProgressSession | null;
  open: (session: SendProgressSession) => void;
  /** Does nothing if there's no session. */
  patch: (fields: Partial<SendProgressSession>) => void;
  clear: () => void;
};

/** Holds one payment at a time. Not saved across restarts. */
export const useSendProgressStore = create<SendProgress>()((set) => ({
  session: null,
  open: (session) => set({ session }),
  patch: (fields) => set(({ session }) => ({ session: session && { ...session, ...fields } })),
  clear: () => set({ session: null }),
}));
