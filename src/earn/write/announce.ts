// Toasts that report a flow's result, whether it's known right away or only later.
import { queryClient } from "@/base/query/queryClient";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";
import type { KeyedText } from "@/i18n/keys";
import type { EarnFlow } from "./writeNote";

const show = (type: "success" | "error" | "info", text1: string, { bottomOffset }: EarnFlow) =>
  toast.show({ type, text1, position: "bottom", bottomOffset });

export const announceSuccess = (
  flow: EarnFlow,
  success: KeyedText | undefined = flow.success,
): void => {
  if (success) show("success", i18n.t(success.key, success.values), flow);
};

export function announceFailure(flow: EarnFlow, message: string): void {
  const { key, tellsReason = key === undefined } = flow.failure ?? {};
  const text = (tellsReason && message) || (key && i18n.t(key));
  if (text && !message.includes("rejected")) show("error", text, flow);
}

/** For a flow that hasn't failed: it continues by itself, wasn't started, or needs another press. */
export const announcePending = (flow: EarnFlow, text: string): void => show("info", text, flow);

/**
 * Refetches the trading and earning data and the layer-2 wallet's balances, since a transaction may have changed them.
 */
export function invalidateAfterWrite(): void {
  for (const name of [
    QUERY_KEYS.VEXA_EARN,
    QUERY_KEYS.VEXA_ACCOUNT,
    QUERY_KEYS.VEXA_TOKEN_BALANCES,
  ]) {
    void queryClient.invalidateQueries({ queryKey: [name] });
  }
}
