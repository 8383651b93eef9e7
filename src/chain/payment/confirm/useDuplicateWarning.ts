/*
 * Builds a payment plugin that counts identical payments in a row and asks before adding another.
 * Its continue check reads the persisted record store and onPaid writes to that same store, so
 * each finished payment feeds the next count.
 */
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { accountNetworkMode, type UserAccount } from "@/user/accounts/account";
import { SilentError, type PaymentPlugin } from "./plugin";
import { useTransactionRecordStore } from "./useTransactionRecordStore";

/** The warnings start with the third identical payment in a row. */
const REPEATS_BEFORE_WARNING = 2;

/** Warns users who may be repeating a payment in KELV by mistake. */
export function useDuplicateWarning(account: UserAccount): PaymentPlugin {
  const { t } = useTranslation("wallet");
  const confirm = useConfirm();
  const { shortAddress = "" } = account;
  const networkMode = accountNetworkMode(account);
  return {
    checks: {
      continue: async ({ recipient, amount }) => {
        // The count comes from saved records, so it's read only after waiting for them to load.
        // Read earlier, it could miss payments.
        await useTransactionRecordStore.persist.whenLoaded(1000);
        const earlierCount = useTransactionRecordStore
          .getState()
          .getConsecutiveIdenticalCount(shortAddress, networkMode, recipient, amount);
        // With 0 or 1 earlier payments the check passes without a question. With 2, the coming
        // payment is the third, so the message gets a count of 3.
        if (earlierCount < REPEATS_BEFORE_WARNING) return;
        const isConfirmed = await confirm({
          title: t("transactionSummary.duplicateWarningTitle"),
          message: t("transactionSummary.duplicateWarningMessage", { count: earlierCount + 1 }),
          cancelText: t("common:cancel"),
          confirmText: t("common:continue"),
        });
        // A check stops the payment by throwing. By default, this error returns the user to the
        // summary without a message.
        if (!isConfirmed) throw new SilentError();
      },
    },
    onPaid: ({ terms }) => {
      const record = { shortAddress, networkMode, timestamp: Date.now() };
      const { addTransactionRecord, addRecentTransaction } = useTransactionRecordStore.getState();
      addTransactionRecord(record);
      addRecentTransaction({ ...record, recipientAddress: terms.recipient, amount: terms.amount });
    },
  };
}
