import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { useModalToggle } from "@/ui/confirm/useModalToggle";

/**
 * From the summary of a payment to the payment: the sheet that asks for the last word, then `onBeforeConfirm`, then the
 * passcode or whatever else the user has set before payments, then `pay`. The screen draws `verificationModal`, and
 * gives `drawer` to its `ConfirmTransactionDrawer`.
 */
export function usePaymentConfirmation(pay: () => void, onBeforeConfirm?: () => Promise<boolean>) {
  const [visible, { on, off }] = useModalToggle();
  const { requestVerification, verificationModal, isVerifying } = useTransactionVerification(() => {
    // Whoever pressed "Continue" once more in the meantime has given his word already.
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
