/*
 * Combines the shared account form with a choice of privacy level. Once the form has verified the
 * user, the task generates an account with the chosen level, puts it in the handover, and opens
 * the screen for the recovery phrase.
 */
import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { View } from "react-native";
import { PrivacyLevel } from "@/base/config/constants";
import { useTranslation } from "@/i18n/useTranslation";
import { newAccountHandover } from "../setup/handover";
import { generateAccount } from "../setup/newAccount";
import { useAccountTask } from "../useAccountTask";
import { AccountForm } from "./AccountForm";
import { AccountKindChoice } from "./AccountKindChoice";
import { FieldNote } from "./FieldNote";

/**
 * `as const` keeps the exact levels and text keys. Widened to plain strings, the keys wouldn't fit
 * `TextKey`.
 */
const KINDS = [
  [PrivacyLevel.pseudonym, "wallet:createAccount.CreateDAZPseudoPrivateAccount"],
  [PrivacyLevel.fullPrivacy, "wallet:createAccount.CreateDAZFullyPrivateAccount"],
] as const;

/** Has the node generate an account. It's saved later, once the user has written down the recovery phrase. */
export function CreateAccount() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [privacyLevel, setPrivacyLevel] = useState<PrivacyLevel>(PrivacyLevel.pseudonym);
  const task = useAccountTask(async (name: string) => {
    const account = await generateAccount(name, privacyLevel);
    // Generating takes a while. If the user has left by then, the account is dropped, so they
    // aren't pulled to another screen.
    if (!navigation.isFocused()) return;
    // Set before navigating, so the account is already there when the next screen opens.
    newAccountHandover.set(account);
    navigation.navigate("mnemonicDisplay");
  });
  // `doneText` is left out, so the form stays silent on success and the next screen takes over.
  return (
    <AccountForm
      heading="wallet:createAccount.title"
      subheading="wallet:createAccount.formHeading"
      submitText="common:create"
      verifyTitle="navigation:screenTitle.createAccount"
      failedText="wallet:createAccount.createAccountFailed"
      task={task}
      onSubmit={task.start}
    >
      <View>
        <AccountKindChoice
          label={t("wallet:accountDetails.accountType")}
          kinds={KINDS}
          chosen={privacyLevel}
          onChoose={setPrivacyLevel}
        />
        <FieldNote problem={undefined}>{t("wallet:createAccount.walletTypeHint")}</FieldNote>
      </View>
    </AccountForm>
  );
}
