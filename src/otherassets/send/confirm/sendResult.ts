import type { KeyedText, Translate } from "@/i18n/keys";
import type { KeptTransfer } from "../../kept/keptTransfer";

/** A translated message, or a node's own. */
export type MessageText = KeyedText | string;

export const resolveText = (t: Translate, text: MessageText): string =>
  typeof text === "string" ? text : t(text.key, text.values);

/** The result of one attempt at a payment, by any method. */
export type SendResult =
  | {
      kind: "sent";
      txHash: string;
      /** In base units of the coin or token that it's paid in. */
      fee: bigint;
      isFeeInToken: boolean;
      tronExpiration?: number;
      solanaLastValidBlockHeight?: number;
      outpoints?: KeptTransfer["outpoints"];
      /** The other attempts at this payment, any of which may go through instead. */
      earlier?: KeptTransfer["earlier"];
    }
  /**
   * An earlier attempt has already gone through, or its saved request is damaged and may have gone through. Nothing new
   * was signed.
   */
  | { kind: "paidBefore" }
  /** It may still go through. */
  | { kind: "unknown"; text?: MessageText }
  | {
      kind: "failed";
      text: MessageText;
      /** The toast shows only `text`, without "failed" above it. */
      isToastWhole?: boolean;
      isSticky?: boolean;
      /** A bad connection was the cause. */
      isUnstable?: boolean;
      /** Nothing else can be sent from this screen. */
      isFinal?: boolean;
      /** The relay's fee for the next attempt, in the token's base units. */
      fee?: bigint;
    }
  /** The v1 relay isn't allowed to move the token, so nothing was paid. */
  | { kind: "notApproved" }
  /** Some of the app's code couldn't be loaded, so nothing was paid. */
  | { kind: "notBegun" }
  /** Not started, because an earlier transfer may still go through. */
  | { kind: "previousPending"; text: KeyedText }
  /** The fee has gone up, so the user has to confirm again. */
  | { kind: "feeRisen" }
  /**
   * The relay's fee has gone up or down, so the user has to confirm again. `fee` is the new one, in the token's base
   * units.
   */
  | { kind: "changed"; fee: bigint }
  /** It may still go through, and the relay may know more, so the summary checks again immediately. */
  | { kind: "needsRecheck"; text: KeyedText };

/** Sets the stage that the progress page shows. */
export type ShowStage = (stage: {
  step: number;
  approving?: boolean;
  preparingGasSubsidy?: boolean;
  verifyingOnChain?: boolean;
}) => void;

export const PENDING_HINT = { key: "otherAssets:send.previousTransferPendingHint" } as const;
export const FAILED = { key: "otherAssets:send.transactionFailed" } as const;
