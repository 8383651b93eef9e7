/*
 * Decides which stage of splitting to show for the current account. The order of the checks
 * matters: account type, then whether the stored job has loaded, then a job in progress, then
 * availability, and last the form. The form and the job view don't call each other; starting a job
 * changes the store, and this component switches to the job view.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { useTranslation } from "@/i18n/useTranslation";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { useLeaveWhen } from "@/ui/navigation/useLeaveWhen";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  isUtxoSplitJobFor,
  useUtxoSplitJobStore,
} from "../../payment/outputs/useUtxoSplitJobStore";
import { useUtxoSplittingAvailable } from "../split/useUtxoSplittingAvailable";
import { SplitForm } from "./SplitForm";
import { SplitJob } from "./SplitJob";

/** Splits one balance into many outputs: first the form, then the progress. */
export function UTXOSplitting() {
  const { t } = useTranslation("wallet");
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const job = useUtxoSplitJobStore((state) => state.job);
  const isJobKnown = useHasLoaded(useUtxoSplitJobStore);
  const isAvailable = useUtxoSplittingAvailable();
  // Kept here rather than in the form, so the choice survives while the job view replaces the
  // form.
  const [selectedId, setSelectedId] = useState<string>();

  // Runs before the early returns because hooks must be called on each render. An undefined
  // account doesn't close the screen.
  useLeaveWhen(account !== undefined && !isDAZAccount(account));

  if (!account || !isDAZAccount(account)) return null;
  // Until the store has loaded, a missing job could mean a job not read yet, and the form would
  // invite a second split.
  if (!isJobKnown) return <LoadingIndicator size="large" style={styles.notice} />;
  // Checked before availability, so a job stays visible if splitting becomes unavailable. A job
  // for another account or network is ignored.
  if (isUtxoSplitJobFor(job, networkMode, account.shortAddress)) return <SplitJob job={job} />;
  if (!isAvailable) {
    return (
      <View style={styles.notice}>
        <BalanceNotice tone="warning" message={t("utxoSplitting.unavailable")} />
      </View>
    );
  }
  return <SplitForm account={account} selectedId={selectedId} onSelect={setSelectedId} />;
}

const styles = StyleSheet.create({ notice: { padding: SCREEN_PADDING } });
