/*
 * Edits a copy of the account's name and applies it in two steps: first to the user store in
 * memory, then to the device by flushing the store. Either step can fail with its own message
 * below the field, and the success toast waits for both. Since the first step may succeed without
 * the second, a retry has to recognize that the name is already changed and only needs writing.
 * While the copy differs from the account's name, a navigation guard holds back attempts to leave
 * and asks the user.
 */
import { usePreventRemove, useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useLocalConfirm } from "@/ui/confirm/useLocalConfirm";
import { TextField } from "@/ui/fields/TextField";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import type { UserAccount } from "@/user/accounts/account";
import { cleanAccountName, MAX_LENGTH_ACCOUNT_NAME } from "@/user/accounts/accountName";
import { useUserStore } from "@/user/accounts/useUserStore";
import { FieldNote } from "./FieldNote";

/** Shown if the account was renamed, but the change couldn't be saved on the device. */
const NOT_SAVED = "common:internalError";

/** Renames the account. Asks before the user leaves with an unsaved name. */
export function AccountNameField({ account }: { account: UserAccount }) {
  const { t } = useTranslation();
  const { colorMode, colorScheme } = useColorMode();
  const [name, setName] = useState(account.name);
  // Kept apart from the comparison of the two names. After a failed write they're equal, but the
  // button must still work so that the user can retry.
  const [canSave, setCanSave] = useState(false);
  const [problem, setProblem] = useState<TextKey>();
  const unsavedQuestion = useUnsavedQuestion(name !== account.name);

  // Typing the old name again disables the button, as there's nothing to save. Any earlier error
  // is dropped, since it was about the previous text.
  const change = (typed: string) => {
    const cleaned = cleanAccountName(typed);
    setName(cleaned);
    setCanSave(cleaned !== account.name);
    setProblem(undefined);
  };

  const save = async () => {
    // On phones, pressing the button doesn't blur the field, so `onBlur` hasn't trimmed the name.
    const finalName = name.trimEnd();
    setName(finalName);
    if (finalName === "") return setProblem("wallet:accountDetails.fieldEmpty");
    if (!account.userID) return;
    // Suppose "Ada" becomes "Ada 2" and the write fails. The store then holds "Ada 2", so on the
    // next press `problem` is `NOT_SAVED` and both names match. The rename is skipped, and only
    // the flush is repeated.
    if (problem !== NOT_SAVED || finalName !== account.name) {
      // Read right after the call, so this depends on the store running the callback before
      // `changeAccountName` returns. Starting with false means that a callback that didn't run
      // counts as a refusal.
      let isFree = false;
      useUserStore.getState().changeAccountName(account.name, finalName, (isTaken) => {
        isFree = !isTaken;
      });
      if (!isFree) return setProblem("common:accountNameExisted");
    }
    // Done before waiting, so that the button can't be pressed again while the name is being
    // written.
    setCanSave(false);
    setProblem(undefined);
    // Report success only once the name is saved, since the user may close the app right after. By then, the data
    // that's stored under the account's name has been saved, too.
    try {
      await useUserStore.persist.flush();
    } catch {
      // The text hasn't changed, so `change` won't enable the button. It has to be done here to
      // allow a retry.
      setCanSave(true);
      return setProblem(NOT_SAVED);
    }
    toast.show({
      type: "success",
      text1: t("common:saveChangesSuccessfully"),
      position: "bottom",
      bottomOffset: 130,
    });
  };

  const idle =
    colorMode === "dark"
      ? { backgroundColor: AppColors.bgSecondary, color: AppColors.contentDisabled }
      : { backgroundColor: AppColorsLight.bgDisabled, color: AppColorsLight.text };
  const colors = canSave
    ? { backgroundColor: AppColors.primary, color: AppColors.textOnDark }
    : idle;
  return (
    <View style={styles.field}>
      <View style={styles.row}>
        <TextField
          aria-label={t("wallet:accountDetails.accountName")}
          aria-invalid={problem !== undefined}
          placeholder={t("wallet:accountDetails.enterNameOfYourExistingAccount")}
          value={name}
          maxLength={MAX_LENGTH_ACCOUNT_NAME}
          onChangeText={change}
          onBlur={() => setName(name.trimEnd())}
          autoCorrect={false}
          style={[styles.input, problem && { borderColor: colorScheme.redPrimary }]}
        />
        <Pressable
          role="button"
          disabled={!canSave}
          onPress={() => void save()}
          style={({ pressed }) => [
            styles.save,
            { backgroundColor: colors.backgroundColor },
            pressed && styles.pressed,
          ]}
        >
          <Text style={[styles.saveText, { color: colors.color }]}>
            {t("wallet:accountDetails.save")}
          </Text>
        </Pressable>
      </View>
      <FieldNote problem={problem} />
      {unsavedQuestion}
    </View>
  );
}

/**
 * Returns the modal, which the caller has to render. Otherwise, the question would never appear
 * and the user would be stuck on the screen.
 */
function useUnsavedQuestion(isUnsaved: boolean) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { confirm, confirmModal } = useLocalConfirm();
  usePreventRemove(isUnsaved, ({ data }) => {
    const ask = async () => {
      const shouldLeave = await confirm({
        title: t("wallet:accountDetails.unsavedChanges"),
        message: t("wallet:accountDetails.areYouSureYouWantToDiscardThisChanges"),
        cancelText: t("common:cancel"),
        confirmText: t("common:discard"),
        destructive: true,
      });
      // Repeats the action that was held back, so the user ends up where they were heading. A new
      // `goBack` would trigger the question again, because the name is still unsaved.
      if (shouldLeave) navigation.dispatch(data.action);
    };
    void ask();
  });
  return confirmModal;
}

/**
 * On the web, `minWidth: 0` lets the input shrink below its natural width, so the button isn't
 * pushed out of the row on narrow screens.
 */
const styles = StyleSheet.create({
  field: { gap: 8 },
  row: { flexDirection: "row", gap: 10 },
  input: { flex: 1, minWidth: 0 },
  save: {
    minWidth: 80,
    minHeight: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 16,
    borderRadius: 10,
  },
  pressed: { opacity: 0.7 },
  saveText: { fontFamily: "SpaceGrotesk_500", fontSize: 14, lineHeight: 20 },
});
