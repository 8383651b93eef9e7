import { useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { clipboardCopy } from "@/base/clipboard/clipboard";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";

const SHOWN_MS = 2000;

/** Copies the text. If that fails, tells the user and returns false. */
export async function copyOrNotify(
  text: string,
  isSensitive = false,
  write: typeof clipboardCopy = clipboardCopy,
): Promise<boolean> {
  try {
    await write(text, isSensitive);
    return true;
  } catch {
    // Users who think that the copy worked would paste, and pay, the address they copied before.
    toast.show({ type: "error", text1: i18n.t("own:notCopied") });
    return false;
  }
}

type Options = {
  /** Copies the text. Defaults to `clipboardCopy`. */
  write?: typeof clipboardCopy;
  shownMs?: number;
};

/** Copies `value`. `isCopied` is then true for `shownMs`. */
export function useCopied(
  value: string,
  isSecret?: boolean,
  { write, shownMs = SHOWN_MS }: Options = {},
) {
  const [isCopied, setIsCopied] = useState(false);
  const turns = useLatestOnly();
  const ending = useDelayedCall();
  const copy = async () => {
    const isLatest = turns.begin();
    if (!value || !(await copyOrNotify(value, isSecret, write)) || !isLatest()) return;
    setIsCopied(true);
    ending.start(() => setIsCopied(false), shownMs);
  };
  return { isCopied, copy };
}
