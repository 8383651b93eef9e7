import type { TextKey } from "@/i18n/keys";
import { BroadcastError } from "../../chains/keptBroadcast";
import type { KeptTransfer } from "../../kept/keptTransfer";
import { unknownOutcomeText } from "./broadcastErrorText";

const on = (network: string) => ({ sender: { network } }) as KeptTransfer;
const UNSTABLE = "wallet:sendProgress.networkTimeout";

test.each<[string, string, string | undefined, TextKey]>([
  ["ethereum", "rejected", "insufficient funds for transfer", "common:evmErrors.insufficientFunds"],
  ["ethereum", "rejected", "internal error", UNSTABLE],
  ["bnb-smart-chain", "nonceConflict", "nonce too low", UNSTABLE],
  ["tron", "expired", undefined, UNSTABLE],
  ["bitcoin", "feeTooLow", undefined, "otherAssets:send.bitcoinFeeTooLow"],
  ["bitcoin", "rejected", undefined, UNSTABLE],
])(
  "a transfer on %s that may still go through isn't called failed: %s (%s)",
  (network, reason, detail, key) => {
    const error = new BroadcastError(network, reason, false, detail);
    expect(unknownOutcomeText(error, on(network))).toMatchObject({ key });
  },
);
