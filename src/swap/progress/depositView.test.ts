import type { Translate } from "@/i18n/keys";
import { viewOf } from "./depositView";

const t = ((key: string) => key.split(/[:.]/).at(-1)) as Translate;
const title = { key: "otherAssets:swap.autoSend.submitFailed" } as const;
const text = "the node's own words";

test.each<[string, Parameters<typeof viewOf>[1], ReturnType<typeof viewOf>]>([
  [
    "a deposit that was sent",
    { kind: "sent", txHash: "0x1" },
    {
      toast: ["success", "submitted", { visibilityTime: 5000 }],
      status: { txHash: "0x1" },
    },
  ],
  [
    "a deposit that is handed over to the status screen",
    { kind: "handedOver", txHash: "0x1" },
    { status: { txHash: "0x1" } },
  ],
  ["a deposit that may still go through", { kind: "unknown" }, {}],
  ["changed terms", { kind: "changed" }, { toast: ["warning", "changed"] }],
  [
    "a failure that can be retried",
    { kind: "failed", title, text, mayRetry: true },
    { toast: ["error", "submitFailed", { text2: text }], retry: { reason: text } },
  ],
  [
    "a failure whose title is its reason",
    { kind: "failed", title, mayRetry: true },
    { toast: ["error", "submitFailed", {}], retry: { reason: "submitFailed" } },
  ],
  [
    "a failure that can't be retried",
    { kind: "failed", title, mayRetry: false },
    { toast: ["error", "submitFailed", {}] },
  ],
])("the screen shows the right outcome for %s", (_, end, view) =>
  expect(viewOf(t, end)).toEqual(view),
);
