import { useState } from "react";
import type { Confirm, ConfirmOptions } from "./confirmContext";
import { ConfirmModal } from "./ConfirmModal";

/**
 * A confirmation dialog of the caller's own: render `confirmModal` once, and await `confirm(...)`. A question replaced
 * by a newer one counts as declined.
 */
export function useLocalConfirm() {
  const [options, setOptions] = useState<ConfirmOptions>();
  const [{ confirm, onCancel, onConfirm }] = useState(() => {
    let settle: ((yes: boolean) => void) | undefined;
    const answer = (yes: boolean) => {
      settle?.(yes);
      settle = undefined;
      setOptions(undefined);
    };
    const ask: Confirm = (next) =>
      new Promise((resolve) => {
        settle?.(false);
        settle = resolve;
        setOptions(next);
      });
    return { confirm: ask, onCancel: () => answer(false), onConfirm: () => answer(true) };
  });
  const confirmModal = (
    <ConfirmModal
      {...options}
      visible={options !== undefined}
      onCancel={onCancel}
      onConfirm={onConfirm}
    />
  );
  return { confirm, confirmModal };
}
