import { viewOf } from "./depositView";

const submitted = { key: "otherAssets:swap.autoSend.submitted" };
const changed = { key: "otherAssets:swap.nvtGas.errors.changed" };
const title = { key: "otherAssets:swap.autoSend.submitFailed" } as const;
const text = "the node's own words";

test.each<[string, Parameters<typeof viewOf>[0], object]>([
  [
    "one that has gone out",
    { kind: "sent", txHash: "0x1" },
    {
      toast: { type: "success", title: submitted, visibilityTime: 5000 },
      status: { txHash: "0x1" },
    },
  ],
  [
    "one of which its order tells the rest",
    { kind: "handedOver", txHash: "0x1" },
    { status: { txHash: "0x1" } },
  ],
  ["one that may still be paid", { kind: "open" }, {}],
  ["terms that have changed", { kind: "changed" }, { toast: { type: "warning", title: changed } }],
  [
    "a failure that can be tried again",
    { kind: "failed", title, text, mayRetry: true },
    { toast: { type: "error", title, text }, retry: { reason: text } },
  ],
  [
    "a failure whose title is its reason",
    { kind: "failed", title, mayRetry: true },
    { toast: { type: "error", title }, retry: { reason: title } },
  ],
  [
    "a failure that can't be tried again",
    { kind: "failed", title, mayRetry: false },
    { toast: { type: "error", title } },
  ],
])("what is shown of %s", (_, end, view) => expect(viewOf(end)).toEqual(view));
