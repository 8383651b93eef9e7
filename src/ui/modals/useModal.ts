import { useMemo } from "react";
import type { ModalName } from "./modalNames";
import { useModalStore } from "./useModalStore";

/** Whether the sheet with this name is open, and functions to open and close it from anywhere. */
export function useModal(name: ModalName) {
  const isOpen = useModalStore(({ openModals }) => openModals[name] ?? false);
  const actions = useMemo(() => {
    const { open, close } = useModalStore.getState();
    return { open: () => open(name), close: () => close(name) };
  }, [name]);
  return { isOpen, ...actions };
}
