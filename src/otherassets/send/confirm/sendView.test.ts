import type { Translate } from "@/i18n/keys";
import { STICKY } from "../showToast";
import { FAILED, PENDING_HINT } from "./sendResult";
import { type SendView, viewOf } from "./sendView";

const t = ((key: string) => key.split(/[:.]/).at(-1)) as Translate;
const balance = { key: "common:amountPlusGasExceedsBalance" } as const;

test.each<[string, Parameters<typeof viewOf>[1], SendView]>([
  [
    "a transfer that may still go through isn't called failed, and can be continued",
    { kind: "unknown" },
    { failure: { title: "transactionStillUnderProcessing", text: "networkTimeout" } },
  ],
  [
    "a payment that was already made can't be repeated from this screen",
    { kind: "paidBefore" },
    {
      isOver: true,
      message: { text: "gaslessAlreadyExecuted", tone: "warning" },
      toast: ["warning", "gaslessAlreadyExecuted"],
    },
  ],
  [
    "a relay's new fee is shown with a warning",
    { kind: "changed", fee: 7n },
    { relayFee: 7n, message: { text: "changed", tone: "warning", about: "terms" } },
  ],
  [
    "if the outcome at the relay is unknown, its status is checked again immediately",
    { kind: "needsRecheck", text: { key: "otherAssets:send.transferGaslessStatusUnknown" } },
    { rechecks: true, message: { text: "transferGaslessStatusUnknown", tone: "error" } },
  ],
  ["a failed approval can be retried", { kind: "notApproved" }, { isUnapproved: true }],
  [
    "a failure without a special reason isn't explained twice in the toast",
    { kind: "failed", text: FAILED },
    {
      toast: ["error", "transactionFailed", {}],
      message: { text: "transactionFailed", tone: "error" },
      failure: { title: "transactionFailed", text: "transactionFailed" },
    },
  ],
  [
    "the toast stays if the user has to do something about a failure",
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
    "a bad connection is given as the reason",
    { kind: "failed", text: balance, isToastWhole: true, isUnstable: true },
    {
      toast: ["error", t(balance.key), {}],
      message: { text: t(balance.key), tone: "error" },
      failure: { title: "transactionFailed", text: "networkTimeout" },
    },
  ],
  [
    "a payment that wasn't started refers the user to the transfer that blocks it",
    { kind: "previousPending", text: PENDING_HINT },
    {
      message: { text: "previousTransferPendingHint", tone: "warning", about: "otherTransfer" },
    },
  ],
])("%s", (_, end, view) => {
  expect(viewOf(t, end)).toEqual(view);
});
