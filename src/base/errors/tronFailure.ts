import type { TextKey } from "@/i18n/keys";

/** By the chain's result code, in capitals and without separators. BANDWITH is the chain's own spelling. */
const KEYS: Partial<Record<string, TextKey>> = {
  OUTOFENERGY: "otherAssets:transactionResult.tronFailure.outOfEnergy",
  OUTOFENERGYERROR: "otherAssets:transactionResult.tronFailure.outOfEnergy",
  OUTOFTIME: "otherAssets:transactionResult.tronFailure.outOfTime",
  OUTOFTIMEERROR: "otherAssets:transactionResult.tronFailure.outOfTime",
  REVERT: "otherAssets:transactionResult.tronFailure.revert",
  REVERTED: "otherAssets:transactionResult.tronFailure.revert",
  BANDWITHERROR: "otherAssets:transactionResult.tronFailure.bandwidthError",
  BANDWIDTHERROR: "otherAssets:transactionResult.tronFailure.bandwidthError",
  SIGERROR: "otherAssets:transactionResult.tronFailure.signatureError",
  SIGNERROR: "otherAssets:transactionResult.tronFailure.signatureError",
  SIGNATUREERROR: "otherAssets:transactionResult.tronFailure.signatureError",
  TRANSFERFAILED: "otherAssets:transactionResult.tronFailure.transferFailed",
  TRANSFERFAIL: "otherAssets:transactionResult.tronFailure.transferFailed",
};

/** Why a Tron contract call failed, in the user's language. */
export function getTronFailureMessage(
  result: string | undefined,
  translate: (key: TextKey) => string,
): string {
  const code = (result ?? "").toUpperCase().replace(/[^A-Z0-9]/g, "");
  const key = KEYS[code];
  if (!key) console.warn("Unknown TRON contract result:", result);
  return translate(key ?? "otherAssets:transactionResult.failed");
}
