import type { TextKey } from "@/i18n/keys";
import { BroadcastError } from "../../chains/keptBroadcast";
import type { KeptTransfer } from "../../kept/keptTransfer";
import { unknownOutcomeText } from "./broadcastErrorText";

const on = (network: string) => ({ sender: { network } }) as KeptTransfer;
const UNSTABLE = "wallet:sendProgress.networkTimeout";

test.each<[string, string, TextKey, string | undefined]>([
  ["ethereum", "rejected", "common:evmErrors.insufficientFunds", "insufficient funds for transfer"],
  ["ethereum", "rejected", UNSTABLE, "internal error"],
  ["bnb-smart-chain", "nonceConflict", UNSTABLE, "replacement transaction underpriced"],
  ["tron", "expired", UNSTABLE, undefined],
  ["zcash", "inputsSpent", UNSTABLE, "Missing inputs"],
  ["bitcoin", "feeTooLow", "otherAssets:send.bitcoinFeeTooLow", undefined],
  ["bitcoin", "rejected", UNSTABLE, undefined],
])(
  "a transfer on %s that may still go through isn't reported as failed: %s, shown as %s",
  (network, reason, key, detail) => {
    const error = new BroadcastError(network, reason, false, detail);
    expect(unknownOutcomeText(error, on(network))).toMatchObject({ key });
  },
);
