import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import { announceFailure, announceSuccess, announcePending } from "./announce";
import type { EarnFlow } from "./writeNote";

/**
 * "pending": either the flow may still succeed, which `later` reports, or it wasn't started, because an earlier one
 * isn't finished.
 */
export type FlowResult<T> =
  | { kind: "done"; value: T }
  | { kind: "failed"; text: string }
  | { kind: "pending"; text: string; later?: Promise<boolean> };

/** May resolve late, when the screen has already moved on to something else. */
export const hasSucceeded = async (result: FlowResult<unknown>): Promise<boolean> =>
  result.kind === "done" || (result.kind === "pending" && (await result.later) === true);

/** Runs a flow and reports its result in a toast. `showFailure` replaces the toast for failures. */
export async function runWithToast<T>(
  flow: EarnFlow,
  steps: () => Promise<T>,
  showFailure = (text: string) => announceFailure(flow, text),
): Promise<FlowResult<T>> {
  try {
    const value = await steps();
    announceSuccess(flow);
    return { kind: "done", value };
  } catch (error) {
    const { message, messageKey, later } = error as Error & {
      messageKey?: TextKey;
      later?: Promise<boolean>;
    };
    if (!messageKey) {
      showFailure(message);
      return { kind: "failed", text: message };
    }
    const text = i18n.t(messageKey);
    announcePending(flow, text);
    return { kind: "pending", text, later };
  }
}
