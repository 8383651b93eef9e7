import type { KeyedText, Translate } from "@/i18n/keys";
import type { KeptTransfer } from "../../kept/keptTransfer";

/** In a catalogue, or as a node has said it. */
export type MessageText = KeyedText | string;

export const resolveText = (t: Translate, text: MessageText): string =>
  typeof text === "string" ? text : t(text.key, text.values);

/** How one try of a payment ends, whichever method it took. */
export type SendResult =
  | {
      kind: "sent";
      txHash: string;
      /** In base units of what it is paid in. */
      fee: bigint;
      isFeeInToken: boolean;
      tronExpiration?: number;
      solanaLastValidBlockHeight?: number;
      outpoints?: KeptTransfer["outpoints"];
      /** All other ids under which it may go through. */
      earlier?: KeptTransfer["earlier"];
    }
  /** An earlier try has paid; nothing was signed. */
  | { kind: "paidBefore" }
  /** It may still be paid. */
  | { kind: "open"; text?: MessageText }
  | {
      kind: "failed";
      text: MessageText;
      /** The toast says the text alone, in place of "failed" and the text. */
      isToastWhole?: boolean;
      isSticky?: boolean;
      /** The device's connection is to blame. */
      isUnstable?: boolean;
      /** Nothing more is sent from this screen. */
      isFinal?: boolean;
      /** What the relay takes for the next try, in the token's base units. */
      fee?: bigint;
    }
  /** The relay of the first generation may not move the token: nothing was paid. */
  | { kind: "notApproved" }
  /** A part of the app could not be fetched: nothing was done. */
  | { kind: "notBegun" }
  /** Not begun, since the same payment may still come through by another method. */
  | { kind: "refused"; text: KeyedText }
  /** The user reads the new fee and confirms again. */
  | { kind: "feeRisen" }
  /** The same for a relay's fee, in the token's base units. */
  | { kind: "changed"; fee: bigint }
  /** Nobody can say at this moment; the job at the relay goes on. */
  | { kind: "unclear"; text: KeyedText };

/** Which stage the progress page shows. */
export type ShowStage = (stage: {
  step: number;
  approving?: boolean;
  preparingGasSubsidy?: boolean;
  verifyingOnChain?: boolean;
}) => void;

export const PENDING_HINT = { key: "otherAssets:send.previousTransferPendingHint" } as const;
export const FAILED = { key: "otherAssets:send.transactionFailed" } as const;
