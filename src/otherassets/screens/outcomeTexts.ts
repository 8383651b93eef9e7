// The texts for the outcome of a sent transfer.
import type { TextKey } from "@/i18n/keys";
import type { LineIconName } from "@/ui/icons/LineIcon";
import type { OtherAssetsTxOutcome } from "../chains/records";

type OutcomeTexts = {
  titleKey: TextKey;
  descriptionKey?: TextKey;
  icon: LineIconName;
  tone: "good" | "bad" | "doubt" | "waiting";
};

const TEXTS: Record<OtherAssetsTxOutcome["status"], OutcomeTexts> = {
  confirmed: {
    titleKey: "otherAssets:transactionResult.success",
    descriptionKey: "otherAssets:transactionResult.checkLater",
    icon: "checkCircle",
    tone: "good",
  },
  // No description here, since the screen shows the reason that Tron reports, and the other chains don't report any.
  reverted: {
    titleKey: "otherAssets:transactionResult.failed",
    icon: "closeCircle",
    tone: "bad",
  },
  expired: {
    titleKey: "wallet:sendProgress.receiptExpiredTitle",
    descriptionKey: "wallet:sendProgress.receiptExpiredDescription",
    icon: "clock",
    tone: "bad",
  },
  unknown: {
    titleKey: "wallet:sendProgress.receiptUnknownTitle",
    descriptionKey: "wallet:sendProgress.receiptUnknownDescription",
    icon: "help",
    tone: "doubt",
  },
  pending: {
    titleKey: "wallet:sendProgress.confirmingTitle",
    descriptionKey: "wallet:sendProgress.receiptWaitingDescription",
    icon: "clock",
    tone: "waiting",
  },
};

/** Chains with slow blocks have their own text. */
const PENDING: Partial<Record<string, TextKey>> = {
  bitcoin: "otherAssets:transactionResult.bitcoinPending",
  zcash: "otherAssets:transactionResult.zcashPending",
};

export function outcomeTexts(
  status: OtherAssetsTxOutcome["status"],
  network: string,
  isUnreachable: boolean,
): OutcomeTexts {
  const texts = TEXTS[status];
  if (status === "unknown" && isUnreachable) {
    return { ...texts, descriptionKey: "wallet:sendProgress.receiptRpcErrorDescription" };
  }
  const slow = status === "pending" ? PENDING[network] : undefined;
  return slow ? { ...texts, descriptionKey: slow } : texts;
}
