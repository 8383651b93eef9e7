import { create } from "zustand";
import type { TaskExecutionState } from "@/base/errors/taskExecutionState";
import type { SendStage } from "@/ui/loading/SendStageProgress";
import type { PaymentSentParams, PaymentSentReturnTo } from "./paymentSent";

/** A payment under way, as the screen that runs it lets the progress page show it. */
export type SendProgressSession = {
  /** Names that screen. */
  owner: string;
  stages: readonly SendStage[];
  /** The stage that runs, from 0. */
  currentStep: number;
  /** PENDING from the beginning. */
  status: TaskExecutionState;
  subtitle: string;
  returnTo: PaymentSentReturnTo;
  /** Pays again, without asking the user for his passcode again. */
  onRetry?: () => void;
  /** Gives the payment up and leaves. */
  onLeave?: () => void;
  /** What the result screen will show, once the payment has gone through. */
  receipt: PaymentSentParams | null;
  errorText?: string;
  errorSubText?: string;
  /** Why, where the node has said so. */
  errorReason?: string;
};

type SendProgress = {
  session: SendProgressSession | null;
  open: (session: SendProgressSession) => void;
  /** Does nothing when no payment is under way. */
  patch: (fields: Partial<SendProgressSession>) => void;
  clear: () => void;
};

/** There is one payment at a time. It is gone with the process. */
export const useSendProgressStore = create<SendProgress>()((set) => ({
  session: null,
  open: (session) => set({ session }),
  patch: (fields) => set(({ session }) => ({ session: session && { ...session, ...fields } })),
  clear: () => set({ session: null }),
}));
