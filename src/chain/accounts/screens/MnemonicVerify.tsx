import { useNavigation, usePreventRemove } from "@react-navigation/native";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { ScrollView, StyleSheet, type TextInput, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { TaskExecutionState } from "@/app/base/failures/taskExecutionState";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { Button } from "@/ui/kit/buttons/Button";
import { TextField } from "@/ui/kit/fields/TextField";
import { useKeyboardAwareScroll } from "@/ui/kit/keyboard/useKeyboardAwareScroll";
import { TaskResult } from "@/ui/kit/loading/TaskResult";
import { RADIUS, SCREEN_PADDING } from "@/ui/kit/measures/measures";
import { BalanceNotice } from "@/ui/kit/notices/BalanceNotice";
import { Text } from "@/ui/kit/text/Text";
import { HeaderBackButton } from "@/ui/navigation/header/HeaderBackButton";
import type { DAZAccount } from "../account";
import { useRegisterAddress } from "../nameQueries";
import { newAccountHandover } from "../opening/handover";
import { finalizeAccount, NameTaken } from "../opening/newAccount";
import { board, openDerivedWallets, saveSecrets, store } from "../opening/openingSteps";
import { drawPositions, isWord } from "../opening/phraseCheck";
import { useAccountTask } from "../useAccountTask";
import { FieldNote } from "./FieldNote";
import { secretInput } from "./secretInput";
import { useOpenWallet } from "./useOpenWallet";

/** Makes sure that the phrase was written down, then brings the new account into use. */
export function MnemonicVerify() {
  const navigation = useNavigation();
  const [account] = useState(newAccountHandover.look);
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
      // The account can do without it: the name is registered again whenever its address is shown.
      register: () => void registration.refetch(),
      saveSecrets,
      store,
      openDerivedWallets,
    }),
  );
  const isBusy = task.apiState === TaskExecutionState.PENDING;
  const isFinished = task.apiState === TaskExecutionState.SUCCESS;
  const [isLeaving, setIsLeaving] = useState(false);
  useHold(isBusy, isFinished && !isLeaving);

  const openWallet = useOpenWallet();
  useEffect(() => {
    if (isLeaving) openWallet();
  }, [isLeaving, openWallet]);

  if (isFinished) return <Created isLeaving={isLeaving} onDone={() => setIsLeaving(true)} />;
  return (
    <ScreenGuard style={styles.fill}>
      <Questions
        words={account.mnemonic ?? []}
        isBusy={isBusy}
        failure={task.error}
        onRight={() => task.start(undefined)}
        onEdit={task.reset}
      />
    </ScreenGuard>
  );
}

/** Nobody leaves while the account comes into use, and afterwards only by "Done". */
function useHold(isBusy: boolean, isFinished: boolean): void {
  const navigation = useNavigation();
  const isHeld = isBusy || isFinished;
  usePreventRemove(isHeld, () => undefined);
  useLayoutEffect(() => {
    navigation.setOptions({
      headerShown: !isFinished,
      gestureEnabled: !isHeld,
      headerLeft: ({ tintColor = "" }: { tintColor?: string }) =>
        isHeld ? null : <HeaderBackButton tintColor={tintColor} />,
    });
  }, [navigation, isHeld, isFinished]);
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

type QuestionsProps = {
  words: readonly string[];
  isBusy: boolean;
  /** Why the account could not be brought into use, although all words were right. */
  failure: unknown;
  onRight: () => void;
  onEdit: () => void;
};

function Questions({ words, isBusy, failure, onRight, onEdit }: QuestionsProps) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const scroll = useRef<ScrollView>(null);
  const { onScroll, keyboardHeight } = useKeyboardAwareScroll(scroll);
  const fields = useRef<(TextInput | null)[]>([]);
  const [positions] = useState(() => drawPositions(words.length));
  const [entries, setEntries] = useState(() => positions.map(() => ""));
  const [isChecked, setIsChecked] = useState(false);
  const marks = entries.map((entry, at) => isWord(entry, words, positions[at]!));
  const isWrong = isChecked && marks.includes(false);

  const edit = (at: number, entry: string) => {
    setEntries(entries.map((old, place) => (place === at ? entry : old)));
    setIsChecked(false);
    if (failure) onEdit();
  };
  const verify = () => {
    setIsChecked(true);
    if (!marks.includes(false)) onRight();
  };

  const isFilled = entries.every((entry) => entry.trim() !== "");
  const failureText =
    failure instanceof NameTaken
      ? t("common:accountNameExisted")
      : t("wallet:createAccount.createAccountFailed");
  const borderOf = (at: number) => {
    if (!isChecked) return undefined;
    return { borderColor: marks[at] ? colorScheme.successText : colorScheme.redPrimary };
  };
  return (
    <View style={[styles.page, { paddingBottom: Math.max(insets.bottom, keyboardHeight) + 16 }]}>
      <ScrollView
        ref={scroll}
        onScroll={onScroll}
        scrollEventThrottle={16}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.content}
      >
        {isWrong && (
          <BalanceNotice
            tone="error"
            message={t("wallet:mnemonicVerification.verificationFailed")}
          />
        )}
        {!!failure && <BalanceNotice tone="error" message={failureText} />}
        {!isWrong && !failure && (
          <Text variant="body">{t("wallet:mnemonicVerification.verifyDescription")}</Text>
        )}
        {positions.map((position, at) => (
          <View key={position} style={styles.field}>
            <Text style={[styles.label, { color: colorScheme.lightestGray }]}>
              {t("wallet:mnemonicVerification.wordLabel", { position })}
            </Text>
            <TextField
              ref={(field) => {
                fields.current[at] = field;
              }}
              aria-label={t("wallet:mnemonicVerification.wordLabel", { position })}
              aria-invalid={isChecked && !marks[at]}
              placeholder={t("wallet:mnemonicVerification.enterWord", { position })}
              value={entries[at]}
              editable={!isBusy}
              onChangeText={(entry) => edit(at, entry)}
              returnKeyType={at < positions.length - 1 ? "next" : "done"}
              submitBehavior={at < positions.length - 1 ? "submit" : "blurAndSubmit"}
              onSubmitEditing={() => fields.current[at + 1]?.focus()}
              style={borderOf(at)}
              {...secretInput}
            />
            <FieldNote
              problem={
                isChecked && !marks[at] ? "wallet:mnemonicVerification.incorrectWord" : undefined
              }
            />
          </View>
        ))}
      </ScrollView>
      {isWrong ? (
        <Button color="dark" onPress={() => navigation.goBack()} style={styles.button}>
          {`← ${t("wallet:mnemonicVerification.viewAgain")}`}
        </Button>
      ) : (
        <Button
          color={isFilled ? "primary" : "dark"}
          disabled={!isFilled}
          loading={isBusy}
          onPress={verify}
          style={styles.button}
        >
          {t("wallet:mnemonicVerification.verify")}
        </Button>
      )}
      <Text variant="caption" style={styles.note}>
        {t(
          isWrong
            ? "wallet:mnemonicVerification.writeDownCarefully"
            : "wallet:mnemonicVerification.allMustMatch",
        )}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  page: {
    flex: 1,
    gap: 12,
    width: "100%",
    maxWidth: 480,
    alignSelf: "center",
    padding: SCREEN_PADDING,
  },
  content: { gap: 20, paddingBottom: 8 },
  field: { gap: 8 },
  label: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  button: { minHeight: 48, borderRadius: RADIUS.card },
  note: { textAlign: "center" },
});
