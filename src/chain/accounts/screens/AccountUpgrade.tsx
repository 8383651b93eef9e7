/*
 * Walks the user through upgrading the current account, with one layout for each state of the
 * task: ready, running, done and failed. The outer component lets in only accounts that can be
 * upgraded and goes back otherwise, so the inner one can rely on the account's type. While the
 * upgrade runs, its callbacks feed the progress text and collect the details that are shown if it
 * fails. Leaving is blocked until there's a result, and leaving after a failure also postpones the
 * upgrade.
 */
import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { CheckInCircle } from "@/ui/loading/resultIcons";
import { SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { isDAZAccount, type DAZAccount, type UserAccount } from "@/user/accounts/account";
import { postponeUpgrade } from "@/user/accounts/needsUpgrade";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { GeneratedAccount } from "../../node/dazAccount";
import { JsonRpcFailure } from "../../node/nodeClient";
import { upgradeAccount, UpgradeBlockedError, type UpgradeStatus } from "../setup/upgradeAccount";
import { failureKey, useAccountTask } from "../useAccountTask";
import { UpgradeDetails } from "./UpgradeDetails";

/**
 * Typed as a full record, so adding a status without a text is a compile error.
 */
const STATUS_TEXT: Record<UpgradeStatus, TextKey> = {
  generating: "wallet:accountUpgrade.generatingAccount",
  onboarding: "wallet:accountUpgrade.onboardingAccount",
  registering: "wallet:accountUpgrade.registeringAddress",
};

/** Upgrades the current account to its new address. The user can't leave until the upgrade has succeeded or failed. */
export function AccountUpgrade() {
  const account = useCurrentAccount();
  const navigation = useNavigation();
  const isUpgradable = account !== undefined && isDAZAccount(account);
  // Navigation is a side effect, so it can't happen during rendering. Until it takes place, the
  // component renders nothing.
  useEffect(() => {
    if (!isUpgradable) navigation.goBack();
  }, [isUpgradable, navigation]);
  return isUpgradable ? <Upgrade account={account} /> : null;
}

/**
 * Adds to the task what the screen needs to describe a run: its current step, the account it
 * started from, and the account generated on the way.
 */
function useUpgrade(account: DAZAccount) {
  const [status, setStatus] = useState<UpgradeStatus>("generating");
  // A snapshot from the start of the run. The `account` prop follows the store and may change
  // during the upgrade, so it can't serve as the "before" in the failure details.
  const [before, setBefore] = useState<DAZAccount>();
  // Stays undefined if the run fails before an account is generated, so the details must cope with
  // that.
  const [generated, setGenerated] = useState<GeneratedAccount>();
  const task = useAccountTask(() => {
    // Runs again on a retry, so the snapshot belongs to the latest attempt.
    setBefore(account);
    return upgradeAccount(account, { onStatus: setStatus, onGenerated: setGenerated });
  });
  return { ...task, status, before, generated };
}

function Upgrade({ account }: { account: DAZAccount }) {
  const red = useErrorColor();
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const { apiState, error, start, status, before, generated } = useUpgrade(account);
  const hasFailed = apiState === TaskExecutionState.ERROR;
  const isDone = apiState === TaskExecutionState.SUCCESS;
  // Active both before the start and during the run. The empty callback means that an attempt to
  // leave is ignored without a message. Success or failure lifts the block, which the buttons
  // calling `goBack` in those states rely on.
  usePreventRemove(!isDone && !hasFailed, () => undefined);
  usePutOffOnLeave(account, hasFailed);

  const strong = { color: colorScheme.lightestGray };
  // The middle part is a polite live region, so screen readers announce each new state without
  // interrupting. It's rendered in all states and only its content changes, because a region that
  // appears together with its text may not be announced.
  return (
    <ScrollView
      contentContainerStyle={[styles.page, { paddingBottom: insets.bottom + SCREEN_PADDING }]}
    >
      <Text role="heading" variant="h2" style={[styles.centred, strong]}>
        {t("wallet:accountUpgrade.title")}
      </Text>
      <Text variant="body" style={styles.centred}>
        {t("wallet:accountUpgrade.description")}
      </Text>
      <View accessibilityLiveRegion="polite" style={styles.state}>
        {apiState === TaskExecutionState.IDLE && (
          <Text style={[styles.stateText, strong]}>
            {t("wallet:accountUpgrade.readyToUpgrade")}
          </Text>
        )}
        {apiState === TaskExecutionState.PENDING && (
          <>
            <LoadingIndicator size="large" />
            <Text style={[styles.stateText, strong]}>{t(STATUS_TEXT[status])}</Text>
          </>
        )}
        {isDone && (
          <>
            <CheckInCircle size={64} />
            <Text style={[styles.stateText, strong]}>
              {t("wallet:accountUpgrade.upgradeSuccess")}
            </Text>
          </>
        )}
        {hasFailed && (
          <>
            <Text style={[styles.stateText, strong]}>
              {t("wallet:accountUpgrade.upgradeFailed")}
            </Text>
            <Text variant="body" style={[styles.centred, { color: red }]}>
              {upgradeErrorText(error, t)}
            </Text>
            <UpgradeDetails before={before} generated={generated} />
          </>
        )}
      </View>
      {apiState === TaskExecutionState.IDLE && (
        <Button onPress={() => start(undefined)}>{t("wallet:accountUpgrade.upgradeButton")}</Button>
      )}
      {hasFailed && (
        <>
          <Button onPress={() => start(undefined)}>{t("wallet:accountUpgrade.retryButton")}</Button>
          <OutlinedButton frame="neutral" onPress={() => navigation.goBack()}>
            {t("common:back")}
          </OutlinedButton>
        </>
      )}
      {isDone && (
        <Button onPress={() => navigation.goBack()}>
          {t("wallet:accountUpgrade.closeButton")}
        </Button>
      )}
    </ScrollView>
  );
}

/** Explains the error to the user. Undefined if there's nothing helpful to say. */
function upgradeErrorText(error: unknown, t: (key: TextKey) => string): string | undefined {
  // A blocked upgrade carries a text key as its reason, so it can be translated.
  if (error instanceof UpgradeBlockedError) return t(error.reason);
  // The node's own message is shown as it is, without translation.
  if (error instanceof JsonRpcFailure) return error.message;
  // Other errors go through the mapping shared with the other account screens. If it has no key
  // for the error, the result is undefined and the line below the heading stays empty.
  const key = failureKey(error);
  return key && t(key);
}

/** Postpones a failed upgrade when the user leaves. Otherwise, the wallet would open this screen again right away. */
function usePutOffOnLeave(account: UserAccount, hasFailed: boolean): void {
  const navigation = useNavigation();
  // Listens only while the upgrade counts as failed. When a retry starts, `hasFailed` turns false
  // and the effect's cleanup, the function returned by `addListener`, removes the listener.
  // Leaving after a successful retry therefore doesn't postpone anything.
  useEffect(() => {
    if (!hasFailed) return undefined;
    // `beforeRemove` covers the header, gestures and the device's back button as well as the
    // button on this screen, so none of them needs its own call.
    return navigation.addListener("beforeRemove", () => postponeUpgrade(account));
  }, [navigation, account, hasFailed]);
}

/**
 * `state` takes up the free height, which keeps the buttons at the bottom, and its minimum height
 * leaves room for the status when the content is taller than the screen.
 */
const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    gap: 16,
    ...STEP_COLUMN,
    paddingTop: 32,
    paddingHorizontal: SCREEN_PADDING,
  },
  centred: { textAlign: "center" },
  state: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: 16, minHeight: 160 },
  stateText: {
    fontFamily: "SpaceGrotesk_500",
    fontSize: 16,
    lineHeight: 22,
    textAlign: "center",
  },
});
