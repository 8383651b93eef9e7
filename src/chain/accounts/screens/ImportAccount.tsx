import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { PrivacyLevel } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { useUserStore } from "@/user/accounts/useUserStore";
import { foundAccountsHandover } from "../opening/handover";
import { importAccount, type ImportOrder } from "../opening/importAccount";
import { findingProblem, findLegacyAccounts } from "../opening/importLegacyAccounts";
import { readRecoveryInput, recoveryProblem, type RecoveryInput } from "../opening/recoveryInput";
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

type Offer = { hint: TextKey; kinds: readonly (readonly [AccountKind, TextKey])[] };

/** What a phrase is called, and the kinds of account that it may stand for. */
const OFFERS: Partial<Record<ReturnType<typeof typeOf>, Offer>> = {
  DAZ: { hint: "wallet:importAccount.DAZMnemonic", kinds: DAZ_KINDS },
  unknown: { hint: "wallet:importAccount.DAZMnemonic", kinds: ALL_KINDS },
  Legacy: { hint: "wallet:importAccount.LegacyMnemonic", kinds: [] },
};

const ALREADY_THERE_MS = 5000;

type Order = Pick<ImportOrder, "name" | "networkMode">;

/** An account comes back by its recovery phrase or its private key. */
export function ImportAccount() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const openWallet = useOpenWallet();
  const [text, setText] = useState("");
  const [isChecked, setIsChecked] = useState(false);
  const [refusal, setRefusal] = useState<TextKey>();
  const [choice, setChoice] = useState<AccountKind>(PrivacyLevel.pseudonym);
  const input = readRecoveryInput(text);
  const type = typeOf(input);
  const kind = type === "Legacy" || type === "privateKey" ? "legacy" : choice;

  const change = (next: string) => {
    // Another kind of phrase is another question.
    if (typeOf(readRecoveryInput(next)) !== type) setChoice(PrivacyLevel.pseudonym);
    setText(next);
    setIsChecked(true);
    setRefusal(undefined);
  };

  const showLegacyAccounts = async (words: string[], { name, networkMode }: Order) => {
    try {
      const accounts = await findLegacyAccounts(words, name, networkMode);
      if (!navigation.isFocused()) return;
      foundAccountsHandover.give({ accounts, networkMode });
      navigation.navigate("accountVerification");
    } catch (failure) {
      setRefusal(findingProblem(failure));
    }
  };

  const bringIn = async (order: ImportOrder): Promise<boolean> => {
    const copy = await importAccount(order);
    if (copy) {
      toast.show({
        type: "warning",
        text1: t("wallet:importAccount.accountAlreadyExists", { name: copy.name }),
        position: "bottom",
        bottomOffset: 40,
        visibilityTime: ALREADY_THERE_MS,
      });
    } else if (navigation.isFocused()) openWallet();
    return !copy;
  };

  /** Tells whether an account has come into use. */
  const task = useAccountTask(async (name: string): Promise<boolean> => {
    const order = { name, networkMode: useUserStore.getState().currentAccountNetworkMode };
    if (input.kind === "privateKey") return bringIn({ ...order, privateKey: input.privateKey });
    if (kind !== "legacy") return bringIn({ ...order, words: input.words, privacyLevel: kind });
    await showLegacyAccounts(input.words, order);
    return false;
  });

  const problem = refusal ?? (isChecked ? recoveryProblem(text, input) : undefined);
  const offer = OFFERS[type];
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
        // The accounts of a legacy phrase are looked at first; the passcode is asked for before they come in.
        isGuarded={!(input.kind === "phrase" && kind === "legacy")}
        task={task}
        onSubmit={task.start}
      >
        <View>
          <RecoveryField value={text} onChange={change} problem={problem} hint={offer?.hint} />
          {offer && offer.kinds.length > 0 && (
            <AccountKindChoice
              label={t("wallet:accountDetails.accountType")}
              kinds={offer.kinds}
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
