import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import { announceFailure, announceSuccess, announcePending } from "./announce";
import type { EarnFlow } from "./writeNote";

/** Why a flow has not ended well. "open": it may succeed yet (`later` tells), or an earlier one holds it up. */
export type FlowResult<T> =
  | { kind: "done"; value: T }
  | { kind: "failed"; text: string }
  | { kind: "open"; text: string; later?: Promise<boolean> };

/** However late that comes out: by then the screen may have gone on to something else. */
export const hasSucceeded = async (result: FlowResult<unknown>): Promise<boolean> =>
  result.kind === "done" || (result.kind === "open" && (await result.later) === true);

/** Waits for the end of a flow, and tells it in a toast. `showFailure` takes the place of that for a failure. */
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
    return { kind: "open", text, later };
  }
}
