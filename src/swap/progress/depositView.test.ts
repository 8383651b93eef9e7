import type { Translate } from "@/i18n/keys";
import { viewOf } from "./depositView";

const t = ((key: string) => key.split(/[:.]/).at(-1)) as Translate;
const title = { key: "otherAssets:swap.autoSend.submitFailed" } as const;
const text = "the node's own words";

test.each<[string, Parameters<typeof viewOf>[1], ReturnType<typeof viewOf>]>([
  [
    "one that has gone out",
    { kind: "sent", txHash: "0x1" },
    {
      toast: ["success", "submitted", { visibilityTime: 5000 }],
      status: { txHash: "0x1" },
    },
  ],
  [
    "one of which its order tells the rest",
    { kind: "handedOver", txHash: "0x1" },
    { status: { txHash: "0x1" } },
  ],
  ["one that may still be paid", { kind: "open" }, {}],
  ["terms that have changed", { kind: "changed" }, { toast: ["warning", "changed"] }],
  [
    "a failure that can be tried again",
    { kind: "failed", title, text, mayRetry: true },
    { toast: ["error", "submitFailed", { text2: text }], retry: { reason: text } },
  ],
  [
    "a failure whose title is its reason",
    { kind: "failed", title, mayRetry: true },
    { toast: ["error", "submitFailed", {}], retry: { reason: "submitFailed" } },
  ],
  [
    "a failure that can't be tried again",
    { kind: "failed", title, mayRetry: false },
    { toast: ["error", "submitFailed", {}] },
  ],
])("what is shown of %s", (_, end, view) => expect(viewOf(t, end)).toEqual(view));
