/*
 * Leads the user through deleting an account in a fixed order: the row opens a dialog, confirming
 * it requests verification, and the verification hook holds `deleteNow` as its callback.
 * `deleteNow` shows the loading overlay, waits, deletes the account from the device and then
 * reports success. Closing the overlay leads to the wallet's home.
 */
import { useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useTranslation } from "@/i18n/useTranslation";
import { useTransactionVerification } from "@/security/verify/useTransactionVerification";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { useGoHome } from "@/ui/navigation/useGoHome";
import type { UserAccount } from "@/user/accounts/account";
import { deleteFromDevice } from "../deleteAccount";
import { DeleteAccountModal } from "./DeleteAccountModal";
import { SettingsDangerRow } from "./SettingsDangerRow";

/** Lets the overlay appear before the screen below it changes. */
const DELETE_DELAY_MS = 1000;

/** Deletes the current account. */
export function SettingsDangerZone({ account }: { account: UserAccount }) {
  const { t } = useTranslation();
  const goHome = useGoHome();
  const [isAsked, dialog] = useModalToggle();
  // Each state but IDLE shows the overlay. Nothing here sets IDLE again, so the way out is the
  // overlay's `onClose`.
  const [state, setState] = useState<TaskExecutionState>(TaskExecutionState.IDLE);
  const deletion = useDelayedCall();

  const deleteNow = () => {
    const run = async () => {
      await deleteFromDevice(account.name);
      setState(TaskExecutionState.SUCCESS);
    };
    // This must come before the timer starts, so that the overlay is already up during the delay.
    setState(TaskExecutionState.PENDING);
    deletion.start(() => void run(), DELETE_DELAY_MS);
  };
  const { requestVerification, verificationModal } = useTransactionVerification(deleteNow, {
    alwaysRequire: true,
  });

  return (
    <>
      <SettingsDangerRow
        icon="trash"
        label={t("wallet:accountOverview.deleteAccount")}
        note={t("settings:deleteAccountNote")}
        onPress={dialog.on}
      />
      <DeleteAccountModal
        visible={isAsked}
        accountName={account.name}
        onClose={dialog.off}
        onDeleteAccountConfirm={() => {
          // The dialog is closed before verification is requested, so the two don't cover each
          // other.
          dialog.off();
          requestVerification();
        }}
      />
      {verificationModal}
      <LoadingModal
        isOpen={state !== TaskExecutionState.IDLE}
        statusAPI={state}
        loadingText={t("common:processing")}
        doneText={t("common:accountDeletedSucessfully")}
        onClose={() => goHome("wallet")}
      />
    </>
  );
}
