import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useState } from "react";
import { StyleSheet } from "react-native";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { Button } from "@/ui/buttons/Button";
import { HeaderBackButton } from "@/ui/header/HeaderBackButton";
import { TaskResult } from "@/ui/loading/TaskResult";
import type { DAZAccount } from "@/user/accounts/account";
import { useRegisterAddress } from "../nameQueries";
import { newAccountHandover } from "../setup/handover";
import { finalizeAccount } from "../setup/newAccount";
import { board, openDerivedWallets, saveSecrets, store } from "../setup/activationSteps";
import { useAccountTask } from "../useAccountTask";
import { PhraseQuestions } from "./PhraseQuestions";
import { useOpenWallet } from "./useOpenWallet";

/** Makes sure that the user has written down the phrase, then activates the new account. */
export function MnemonicVerify() {
  const navigation = useNavigation();
  const [account] = useState(newAccountHandover.get);
  useEffect(() => {
    if (!account) navigation.reset({ routes: [{ name: "home" }, { name: "createAccount" }] });
  }, [account, navigation]);
  return account ? <Verification account={account} /> : null;
}

function Verification({ account }: { account: DAZAccount }) {
  const registration = useRegisterAddress(account.kelvAddress, account.shortAddress);
  const task = useAccountTask(() =>
    finalizeAccount(account, {
      board: board({ isBrandNewAccount: true }),
      // Not awaited, since the account works without it. The address is registered again whenever `ReceiveScreen`
      // opens.
      register: () => void registration.refetch(),
      saveSecrets,
      store,
      openDerivedWallets,
    }),
  );
  const isBusy = task.apiState === TaskExecutionState.PENDING;
  const isFinished = task.apiState === TaskExecutionState.SUCCESS;
  const [isLeaving, setIsLeaving] = useState(false);
  usePreventLeave(isBusy, isFinished && !isLeaving);

  const openWallet = useOpenWallet();
  useEffect(() => {
    if (isLeaving) openWallet();
  }, [isLeaving, openWallet]);

  if (isFinished) return <Created isLeaving={isLeaving} onDone={() => setIsLeaving(true)} />;
  return (
    <ScreenGuard style={styles.fill}>
      <PhraseQuestions
        words={account.mnemonic ?? []}
        isBusy={isBusy}
        failure={task.error}
        onCorrect={() => task.start(undefined)}
        onEdit={task.reset}
      />
    </ScreenGuard>
  );
}

/** Keeps the user on the screen while the account is being activated. Once it's active, "Done" is the only way out. */
function usePreventLeave(isBusy: boolean, isFinished: boolean): void {
  const navigation = useNavigation();
  const isBlocked = isBusy || isFinished;
  usePreventRemove(isBlocked, () => undefined);
  useLayoutEffect(() => {
    navigation.setOptions({
      headerShown: !isFinished,
      gestureEnabled: !isBlocked,
      headerLeft: ({ tintColor = "" }: { tintColor?: string }) =>
        isBlocked ? null : <HeaderBackButton tintColor={tintColor} />,
    });
  }, [navigation, isBlocked, isFinished]);
}

function Created({ isLeaving, onDone }: { isLeaving: boolean; onDone: () => void }) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  return (
    <TaskResult
      isSuccess
      text={t("wallet:createAccount.createAccountSuccess")}
      color={colorScheme.lightestGray}
    >
      <Button loading={isLeaving} onPress={onDone}>
        {t("common:done")}
      </Button>
    </TaskResult>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
