import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { PrivacyLevel } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { useUserStore } from "@/user/accounts/useUserStore";
import { foundAccountsHandover } from "../setup/handover";
import { importAccount, type ImportRequest } from "../setup/importAccount";
import { searchErrorKey, findLegacyAccounts } from "../setup/importLegacyAccounts";
import { parseRecoveryInput, recoveryProblem, type RecoveryInput } from "../setup/recoveryInput";
import { useAccountTask } from "../useAccountTask";
import { AccountForm } from "./AccountForm";
import { AccountKindChoice, type AccountKind } from "./AccountKindChoice";
import { RecoveryField } from "./RecoveryField";
import { useOpenWallet } from "./useOpenWallet";

const DAZ_KINDS = [
  [PrivacyLevel.pseudonym, "wallet:importAccount.importDAZPseudoPrivateAccount"],
  [PrivacyLevel.fullPrivacy, "wallet:importAccount.importDAZFullyPrivateAccount"],
] as const;
const ALL_KINDS = [...DAZ_KINDS, ["legacy", "wallet:importAccount.importLegacyAccount"]] as const;

const typeOf = (input: RecoveryInput) => (input.kind === "phrase" ? input.type : input.kind);

type KindOptions = { hint: TextKey; kinds: readonly (readonly [AccountKind, TextKey])[] };

/** For each type of phrase, the hint below the field and the kinds of account to choose from. */
const KIND_OPTIONS: Partial<Record<ReturnType<typeof typeOf>, KindOptions>> = {
  DAZ: { hint: "wallet:importAccount.DAZMnemonic", kinds: DAZ_KINDS },
  unknown: { hint: "wallet:importAccount.DAZMnemonic", kinds: ALL_KINDS },
  Legacy: { hint: "wallet:importAccount.LegacyMnemonic", kinds: [] },
};

const DUPLICATE_TOAST_MS = 5000;

type ImportTarget = Pick<ImportRequest, "name" | "networkMode">;

/** Imports an account from its recovery phrase or private key. */
export function ImportAccount() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const openWallet = useOpenWallet();
  const [text, setText] = useState("");
  const [isChecked, setIsChecked] = useState(false);
  const [importProblem, setImportProblem] = useState<TextKey>();
  const [choice, setChoice] = useState<AccountKind>(PrivacyLevel.pseudonym);
  const input = parseRecoveryInput(text);
  const type = typeOf(input);
  const kind = type === "Legacy" || type === "privateKey" ? "legacy" : choice;

  const change = (next: string) => {
    // The options depend on the type of phrase, so a new type resets the choice.
    if (typeOf(parseRecoveryInput(next)) !== type) setChoice(PrivacyLevel.pseudonym);
    setText(next);
    setIsChecked(true);
    setImportProblem(undefined);
  };

  const showLegacyAccounts = async (words: string[], { name, networkMode }: ImportTarget) => {
    try {
      const accounts = await findLegacyAccounts(words, name, networkMode);
      if (!navigation.isFocused()) return;
      foundAccountsHandover.set({ accounts, networkMode });
      navigation.navigate("accountVerification");
    } catch (error) {
      setImportProblem(searchErrorKey(error));
    }
  };

  const runImport = async (request: ImportRequest): Promise<boolean> => {
    const storedAccount = await importAccount(request);
    if (storedAccount) {
      toast.show({
        type: "warning",
        text1: t("wallet:importAccount.accountAlreadyExists", { name: storedAccount.name }),
        position: "bottom",
        bottomOffset: 40,
        visibilityTime: DUPLICATE_TOAST_MS,
      });
    } else if (navigation.isFocused()) openWallet();
    return !storedAccount;
  };

  /** Resolves to true if an account was imported. */
  const task = useAccountTask(async (name: string): Promise<boolean> => {
    const request = { name, networkMode: useUserStore.getState().currentAccountNetworkMode };
    if (input.kind === "privateKey") return runImport({ ...request, privateKey: input.privateKey });
    if (kind !== "legacy") return runImport({ ...request, words: input.words, privacyLevel: kind });
    await showLegacyAccounts(input.words, request);
    return false;
  });

  const problem = importProblem ?? (isChecked ? recoveryProblem(text, input) : undefined);
  const options = KIND_OPTIONS[type];
  return (
    <ScreenGuard style={styles.page}>
      <AccountForm
        heading="wallet:importAccount.title"
        subheading="wallet:importAccount.formHeading"
        submitText="common:import"
        verifyTitle="navigation:screenTitle.importAccount"
        doneText={task.data ? "wallet:importAccount.importAccountSuccess" : undefined}
        failedText="wallet:importAccount.importAccountFailed"
        checkFields={() => {
          setIsChecked(true);
          return recoveryProblem(text, input) === undefined;
        }}
        // The user reviews the accounts of a legacy phrase first. The passcode is only required to import them.
        isGuarded={!(input.kind === "phrase" && kind === "legacy")}
        task={task}
        onSubmit={task.start}
      >
        <View>
          <RecoveryField value={text} onChange={change} problem={problem} hint={options?.hint} />
          {options && options.kinds.length > 0 && (
            <AccountKindChoice
              label={t("wallet:accountDetails.accountType")}
              kinds={options.kinds}
              chosen={kind}
              onChoose={setChoice}
            />
          )}
        </View>
      </AccountForm>
    </ScreenGuard>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 } });
