import type { Translate } from "@/i18n/keys";
import { STICKY } from "../showToast";
import { FAILED, PENDING_HINT } from "./sendResult";
import { type SendView, viewOf } from "./sendView";

const t = ((key: string) => key.split(/[:.]/).at(-1)) as Translate;
const balance = { key: "common:amountPlusGasExceedsBalance" } as const;

test.each<[string, Parameters<typeof viewOf>[1], SendView]>([
  [
    "what may still be paid is not called failed, and can be gone on with",
    { kind: "open" },
    { failure: { title: "transactionStillUnderProcessing", text: "networkTimeout" } },
  ],
  [
    "what was paid before is not paid again from here",
    { kind: "paidBefore" },
    {
      isOver: true,
      message: { text: "gaslessAlreadyExecuted", tone: "warning" },
      toast: ["warning", "gaslessAlreadyExecuted"],
    },
  ],
  [
    "a relay's new fee is shown, to be confirmed",
    { kind: "changed", fee: 7n },
    { relayFee: 7n, message: { text: "changed", tone: "warning", about: "terms" } },
  ],
  [
    "when nobody can tell, the relay is asked at once",
    { kind: "unclear", text: { key: "otherAssets:send.transferGaslessStatusUnknown" } },
    { rechecks: true, message: { text: "transferGaslessStatusUnknown", tone: "error" } },
  ],
  ["an approval can be tried again", { kind: "notApproved" }, { isUnapproved: true }],
  [
    "a failure gives its reason once",
    { kind: "failed", text: FAILED },
    {
      toast: ["error", "transactionFailed", {}],
      message: { text: "transactionFailed", tone: "error" },
      failure: { title: "transactionFailed", text: "transactionFailed" },
    },
  ],
  [
    "a failure that the user has to act on stays in view",
    { kind: "failed", text: balance, isSticky: true, fee: 7n, isFinal: true },
    {
      relayFee: 7n,
      isOver: true,
      toast: ["error", "transactionFailed", { text2: t(balance.key), ...STICKY }],
      message: { text: t(balance.key), tone: "error" },
      failure: { title: "transactionFailed", text: t(balance.key) },
    },
  ],
  [
    "a bad connection is named",
    { kind: "failed", text: balance, isToastWhole: true, isUnstable: true },
    {
      toast: ["error", t(balance.key), {}],
      message: { text: t(balance.key), tone: "error" },
      failure: { title: "transactionFailed", text: "networkTimeout" },
    },
  ],
  [
    "another transfer in the way can be resumed",
    { kind: "refused", text: PENDING_HINT },
    {
      message: { text: "previousTransferPendingHint", tone: "warning", about: "otherTransfer" },
    },
  ],
])("%s", (_, end, view) => {
  expect(viewOf(t, end)).toEqual(view);
});
