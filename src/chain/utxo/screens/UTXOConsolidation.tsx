import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { useEffect, useRef, useState } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useStore } from "zustand";
import { hasFailed } from "@/base/query/useApiState";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { PAGE_COLUMN, SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { BalanceNotice } from "@/ui/notices/BalanceNotice";
import { useLeaveWhen } from "@/ui/navigation/useLeaveWhen";
import { Text } from "@/ui/text/Text";
import { isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { useDAZUserStatus } from "../../accounts/accountQueries";
import { accountParams } from "../../node/dazAccount";
import { consolidationOf } from "../manual/consolidation";
import { ConsolidationCard, type ConsolidationView } from "./ConsolidationCard";
import { ToviAutoConsolidationSetting } from "./ToviAutoConsolidationSetting";
import { UTXOConsolidationConfirmModal } from "./UTXOConsolidationConfirmModal";

/** Lets the user merge the account's KELV outputs. */
export function UTXOConsolidation() {
  const account = useCurrentAccount();
  const isLegacy = account !== undefined && !isDAZAccount(account);
  useLeaveWhen(isLegacy);
  return account && !isLegacy ? (
    <Consolidation key={account.detectorRootKey} account={account} />
  ) : null;
}

function Consolidation({ account }: { account: DAZAccount }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const bottomPadding = useBottomCtaPadding();
  const { goBack } = useNavigation();
  const { view, check, start, pause, resume } = consolidationOf(account);
  const { state, rounds } = useStore(view);
  const transactions = useTransactionCount(account);
  const isRestored = useRestoreRun(account, transactions.count);
  const [isInfoShown, info] = useModalToggle();
  const [isAsking, question] = useModalToggle();
  useLeaveGuard(state === "consolidating", pause);

  const viewOf = (): ConsolidationView => {
    if (state === "planning") return "checking";
    if (state === "consolidating") return state;
    // Until `useRestoreRun` is done, `state` may be left over from an earlier visit.
    if (!isRestored) return transactions.hasFailed ? "error" : "checking";
    return state === "idle" ? "ready" : state;
  };
  const shown = viewOf();
  const count = transactions.count ?? 0;
  const startCheck = async () => {
    // Refetch the number of transactions. With an outdated one, a run that has just failed would look as if the account
    // had been used elsewhere.
    const latestCount = transactions
      .askAgain()
      .then(({ data }) => data?.totalTransactions ?? count);
    if (transactions.hasFailed) await latestCount;
    else if (await check(account, latestCount)) question.on();
  };
  const continueRun = () => {
    question.off();
    void (state === "paused" ? resume(account) : start(account, count));
  };

  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <ConsolidationCard view={shown} rounds={rounds} />
        <BalanceNotice tone="warning" message={t("utxoConsolidation.lockingNotice")} />
        <Pressable role="button" onPress={info.on} style={styles.about}>
          <Text variant="body" style={[styles.link, { color: colorScheme.lightBlue }]}>
            {t("utxoConsolidation.aboutConsolidation")}
          </Text>
        </Pressable>
        <ToviAutoConsolidationSetting />
      </ScrollView>
      <View
        style={[
          styles.footer,
          { paddingBottom: bottomPadding, borderTopColor: colorScheme.modalDivider },
        ]}
      >
        {shown === "checking" && <LoadingIndicator size="large" />}
        {shown === "ready" && (
          <Button onPress={startCheck}>{t("utxoConsolidation.startCheck")}</Button>
        )}
        {shown === "consolidating" && (
          <Button color="danger" onPress={pause}>
            {t("utxoConsolidation.pause")}
          </Button>
        )}
        {shown === "paused" && (
          <Button onPress={question.on}>{t("utxoConsolidation.continueConsolidation")}</Button>
        )}
        {shown === "completed" && <Button onPress={goBack}>{t("utxoConsolidation.done")}</Button>}
        {shown === "error" && <Button onPress={startCheck}>{t("common:retry")}</Button>}
      </View>
      <UTXOConsolidationConfirmModal
        visible={isAsking}
        onCancel={question.off}
        onConfirm={continueRun}
      />
      <UTXOConsolidationConfirmModal visible={isInfoShown} onCancel={info.off} />
    </View>
  );
}

/**
 * How many transactions the account has, as reported since the screen was opened. With an older count, a paused run
 * would look outdated.
 */
function useTransactionCount(account: DAZAccount) {
  const [openedAt] = useState(Date.now);
  const status = useDAZUserStatus(accountParams(account));
  const { data, dataUpdatedAt, refetch } = status;
  const count = data && dataUpdatedAt >= openedAt ? (data.totalTransactions ?? 0) : undefined;
  return { count, hasFailed: count === undefined && hasFailed(status), askAgain: refetch };
}

/** Shows an earlier run if it was paused. Returns true once that has been checked. */
function useRestoreRun(account: DAZAccount, transactions: number | undefined): boolean {
  const hasBegun = useRef(false);
  const [isDone, setIsDone] = useState(false);
  useEffect(() => {
    if (transactions === undefined || hasBegun.current) return;
    hasBegun.current = true;
    const { restoreRun } = consolidationOf(account);
    void restoreRun(transactions).then(() => setIsDone(true));
  }, [account, transactions]);
  return isDone;
}

/** Asks before the user leaves a run in progress. Otherwise, it could keep outputs locked without anyone noticing. */
function useLeaveGuard(isRunning: boolean, pause: () => Promise<void>) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const confirm = useConfirm();
  usePreventRemove(isRunning, ({ data }) => {
    const ask = async () => {
      const isSure = await confirm({
        title: t("utxoConsolidation.confirmExit"),
        message: t("utxoConsolidation.confirmExitDescription"),
        cancelText: t("common:cancel"),
        confirmText: t("utxoConsolidation.pauseAndExit"),
        destructive: true,
      });
      if (!isSure) return;
      void pause();
      // The guard is only removed once the screen has rendered the pause.
      setTimeout(() => navigation.dispatch(data.action), 100);
    };
    void ask();
  });
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 16 },
  about: { alignSelf: "center", minHeight: TOUCH_SIZE, justifyContent: "center" },
  link: { textDecorationLine: "underline" },
  footer: {
    paddingHorizontal: SCREEN_PADDING,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
});
