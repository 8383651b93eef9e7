import { useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import { clipboardCopy } from "@/base/clipboard/clipboard";
import { toast } from "@/base/toast/toast";
import { i18n } from "@/i18n/i18n";

const SHOWN_MS = 2000;

/** False when the device refused, which the user has then been told. */
export async function copyOrNotify(
  text: string,
  isSensitive = false,
  write: typeof clipboardCopy = clipboardCopy,
): Promise<boolean> {
  try {
    await write(text, isSensitive);
    return true;
  } catch {
    // Somebody who believes it would paste, and pay, the address that he copied before.
    toast.show({ type: "error", text1: i18n.t("own:notCopied") });
    return false;
  }
}

type Options = {
  /** In place of a plain copy. */
  write?: typeof clipboardCopy;
  shownMs?: number;
};

/** Copies `value`, and tells for 2 s that it has. */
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
