import type { ReactNode } from "react";
import { ConfirmContext } from "./confirmContext";
import { useLocalConfirm } from "./useLocalConfirm";

/** Lets all components inside it use `useConfirm`. */
export function ConfirmModalProvider({ children }: { children: ReactNode }) {
  const { confirm, confirmModal } = useLocalConfirm();
  return (
    <ConfirmContext value={confirm}>
      {children}
      {confirmModal}
    </ConfirmContext>
  );
}
