import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { useModalToggle } from "@/ui/confirm/useModalToggle";

/**
 * Takes the user from a payment's summary to the payment: first the confirmation sheet, then `onBeforeConfirm`, then
 * the passcode or second factor if the user's settings require it, and finally `pay`. The screen must render
 * `verificationModal` and pass `drawer` to its `ConfirmTransactionDrawer`.
 */
export function usePaymentConfirmation(pay: () => void, onBeforeConfirm?: () => Promise<boolean>) {
  const [visible, { on, off }] = useModalToggle();
  const { requestVerification, verificationModal, isVerifying } = useTransactionVerification(() => {
    // The sheet may be open again, if the user pressed "Continue" a second time. They've already confirmed, so close
    // it.
    off();
    pay();
  });
  const confirm = () => {
    if (!onBeforeConfirm) requestVerification();
    else void onBeforeConfirm().then((canContinue) => canContinue && requestVerification());
  };
  return {
    openConfirmation: on,
    drawer: { visible, onClose: off, onConfirm: confirm },
    verificationModal,
    isVerifying,
  };
}
