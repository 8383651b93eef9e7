import { useEffect, useRef, useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";
import type { TextKey } from "@/i18n/keys";
import { useShakeAnimation } from "@/ui/motion/useShakeAnimation";

const CLEAR_DELAY_MS = 1000;

type Options = {
  size: number;
  /** Asked once for each complete entry. Gives nothing when it is right, else what the user is told. */
  check: (code: string) => TextKey | undefined | Promise<TextKey | undefined>;
  /** In place of what the user is told when the check itself fails. */
  whenCheckFails?: TextKey;
  onCorrect?: (code: string) => void;
  /** A wrong entry has been cleared. */
  onCleared?: () => void;
  /** What the user changes after a wrong entry stays, where it would be cleared otherwise. */
  keepsEdits?: boolean;
  /** The message outlives the wrong entry, until the next answer: for words that take time to read. */
  keepsProblem?: boolean;
};

export type CodeEntryState = ReturnType<typeof useCodeEntry>;

/**
 * Digits that are checked as soon as they are complete. An answer for an entry that has changed meanwhile is
 * dropped; a wrong entry shakes and is cleared a second later.
 */
export function useCodeEntry(options: Options) {
  const [code, setCode] = useState("");
  const [problem, setProblem] = useState<TextKey>();
  const [isCorrect, setIsCorrect] = useState(false);
  const { shake, shakeAnimation } = useShakeAnimation();
  const turns = useLatestOnly();
  const clearing = useDelayedCall();
  const latest = useRef(options);
  useEffect(() => {
    latest.current = options;
  });

  const empty = () => {
    turns.begin();
    clearing.cancel();
    setCode("");
    setIsCorrect(false);
  };

  const reject = (reason: TextKey) => {
    setIsCorrect(false);
    setProblem(reason);
    shake();
    clearing.start(() => {
      empty();
      if (!latest.current.keepsProblem) setProblem(undefined);
      latest.current.onCleared?.();
    }, CLEAR_DELAY_MS);
  };

  const checkComplete = async (entered: string, isLatest: () => boolean) => {
    const { check, whenCheckFails = "common:internalError" } = latest.current;
    let found: TextKey | undefined;
    try {
      found = await check(entered);
    } catch {
      found = whenCheckFails;
    }
    if (!isLatest()) return;
    if (found) return reject(found);
    setProblem(undefined);
    setIsCorrect(true);
    latest.current.onCorrect?.(entered);
  };

  const change = (next: string) => {
    if (next === code) return;
    const isLatest = turns.begin();
    if (options.keepsEdits) clearing.cancel();
    if (!options.keepsProblem) setProblem(undefined);
    setIsCorrect(false);
    setCode(next);
    if (next.length === options.size) void checkComplete(next, isLatest);
  };

  /** Back to an empty entry without any message. */
  const reset = () => {
    empty();
    setProblem(undefined);
  };

  return { code, size: options.size, problem, isCorrect, change, reject, reset, shakeAnimation };
}
