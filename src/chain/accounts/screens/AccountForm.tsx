/*
 * Renders a scrolling form with an account name, the caller's own fields and a submit button, and
 * carries one task from the press of that button to its result. `submit` trims and checks the
 * name, lets the caller check the other fields, and then opens the passcode prompt or calls
 * `onSubmit` directly. After the prompt, `onSubmit` gets the name from state, so the trimmed name
 * has to be stored before the prompt opens. From then on, the state of `task` decides what the
 * loading modal shows, and the modal's retry starts the task again.
 */
import { useIsFocused } from "@react-navigation/native";
import { useState, type ReactNode } from "react";
import { Keyboard, ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { THRESHOLD_HEIGHT_DEVICE } from "@/base/config/constants";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { VerifyPasscodeModal } from "@/security/verify/VerifyPasscodeModal";
import { Button } from "@/ui/buttons/Button";
import { TextField } from "@/ui/fields/TextField";
import { TouchDismissKeyboardWrapper } from "@/ui/keyboard/TouchDismissKeyboardWrapper";
import { useFormScroll } from "@/ui/keyboard/useFormScroll";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { Text } from "@/ui/text/Text";
import {
  cleanAccountName,
  MAX_LENGTH_ACCOUNT_NAME,
  nameProblem,
} from "@/user/accounts/accountName";
import { useUserStore } from "@/user/accounts/useUserStore";
import { failureKey } from "../useAccountTask";
import { FieldNote } from "./FieldNote";
import { useOpenWallet } from "./useOpenWallet";

type Props = {
  /**
   * The form translates these keys itself, so callers pass keys and not finished text.
   */
  heading: TextKey;
  subheading: TextKey;
  submitText: TextKey;
  /** The title of the passcode prompt. */
  verifyTitle: TextKey;
  /**
   * Shown on success. Leave it out if there's nothing to report yet, for example because the user continues on another
   * screen.
   */
  doneText?: TextKey;
  failedText: TextKey;
  /** More fields, shown below the name. */
  children: ReactNode;
  /** Shows errors on the fields below the name, and returns false if there are any. */
  checkFields?: () => boolean;
  /** Whether the passcode is required before `onSubmit`. */
  isGuarded?: boolean;
  /**
   * Gets the name after `submit` has trimmed it. A retry calls this again with the name in state
   * and without another passcode prompt, so it must be able to start the task repeatedly.
   */
  onSubmit: (name: string) => void;
  /** The task that `onSubmit` starts. */
  task: { apiState: TaskExecutionState; error: unknown; reset: () => void };
};

/** Asks for an account's name, any other details, and the passcode, and then shows the progress of the task. */
export function AccountForm({
  heading,
  subheading,
  submitText,
  verifyTitle,
  doneText,
  failedText,
  children,
  checkFields = () => true,
  isGuarded = true,
  onSubmit,
  task,
}: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  // Read through a hook, so the layout adapts when the window is resized or rotated.
  const isShortScreen = useWindowDimensions().height < THRESHOLD_HEIGHT_DEVICE;
  // A screen can stay mounted beneath the one opened after it. The loading modal is tied to focus
  // so that it doesn't stay open over that next screen.
  const isFocused = useIsFocused();
  const { formScroll, keyboardHeight } = useFormScroll();
  const passcode = useModal(MODAL_NAMES.VERIFY_PASSCODE);
  const openWallet = useOpenWallet();

  // Subscribing keeps the displayed problem up to date when the list of accounts changes.
  const accounts = useUserStore((state) => state.accounts);
  const [name, setName] = useState("");
  // False until the user types or submits, so a form that has just been opened doesn't start with
  // an error.
  const [isNameChecked, setIsNameChecked] = useState(false);
  // While the task is running, the new account may already be saved. Its own name must not be reported as taken.
  const isRunning = task.apiState === TaskExecutionState.PENDING;
  const problem = isNameChecked && !isRunning ? nameProblem(name, accounts) : undefined;

  // Doesn't trim the end of the name. Otherwise, the space in "Ada 2" would vanish as soon as it's
  // typed, giving "Ada2". Blurring the field and submitting do the trimming.
  const change = (typed: string) => {
    setName(cleanAccountName(typed));
    setIsNameChecked(true);
  };

  // Stops at the first press if anything is invalid. The errors then come from state:
  // `isNameChecked` reveals the one for the name, and `checkFields` shows the others.
  const submit = () => {
    const finalName = name.trimEnd();
    // `onVerified` and `onRetry` read `name` from state, not `finalName`. Without this line, "Ada
    // " would pass the check as "Ada" but be submitted with its trailing space.
    setName(finalName);
    setIsNameChecked(true);
    // Called before the name is judged, and not inside the condition after a name check, so that
    // the user sees the errors of all fields at once.
    const areFieldsValid = checkFields();
    // Checks the trimmed name against the store's current accounts. `problem` can't be used here,
    // because it was computed during the last render, from the name before trimming and possibly
    // before the first check.
    if (!areFieldsValid || nameProblem(finalName, useUserStore.getState().accounts)) return;
    Keyboard.dismiss();
    // With a guard, this only opens the prompt, and `onSubmit` follows from `onVerified`. If the
    // user cancels, the task isn't started.
    if (isGuarded) passcode.open();
    else onSubmit(finalName);
  };

  // The space below the button while the keyboard is closed. With a bottom inset of 34, it's 44 on
  // a short screen and 66 on others.
  const restingMargin = insets.bottom + (isShortScreen ? 10 : 32);
  // Without `doneText`, a success is passed to the modal as idle, so it isn't asked to report a
  // result that has no text.
  const isSilent = !doneText && task.apiState === TaskExecutionState.SUCCESS;
  const reason = failureKey(task.error);
  // The button is outside the scroll view, so it stays visible while the fields scroll. The
  // padding of the whole screen lifts it above the keyboard, and the footer then needs just 10
  // below the button, since the keyboard already covers the bottom inset.
  return (
    <View style={[styles.screen, { paddingBottom: keyboardHeight }]}>
      <ScrollView {...formScroll} style={FADING_END} contentContainerStyle={styles.scrolled}>
        <TouchDismissKeyboardWrapper>
          <View style={[styles.page, { paddingTop: isShortScreen ? 4 : 32 }]}>
            <View style={styles.headings}>
              <Text
                role="heading"
                style={[
                  styles.heading,
                  { color: colorScheme.lightestGray },
                  isShortScreen && styles.lowHeading,
                ]}
              >
                {t(heading)}
              </Text>
              <Text style={[styles.subheading, isShortScreen && styles.lowSubheading]}>
                {t(subheading)}
              </Text>
            </View>
            <View style={styles.field}>
              <Text variant="body" style={{ color: colorScheme.lightestGray }}>
                {t("wallet:createAccount.name")}
              </Text>
              <TextField
                aria-label={t("wallet:createAccount.name")}
                aria-invalid={problem !== undefined}
                placeholder={t("wallet:createAccount.accountNamePlaceholder")}
                value={name}
                maxLength={MAX_LENGTH_ACCOUNT_NAME}
                onChangeText={change}
                onBlur={() => setName(name.trimEnd())}
                autoCorrect={false}
                returnKeyType="done"
                style={problem && { borderColor: colorScheme.redPrimary }}
              />
              <FieldNote problem={problem}>
                {t("wallet:createAccount.yourInputCanBeUpTo")}
              </FieldNote>
            </View>
            {children}
          </View>
        </TouchDismissKeyboardWrapper>
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: keyboardHeight ? 10 : restingMargin }]}>
        <Button onPress={submit}>{t(submitText)}</Button>
      </View>
      <VerifyPasscodeModal
        title={t(verifyTitle)}
        secondFactor={false}
        onVerified={() => onSubmit(name)}
      />
      <LoadingModal
        isOpen={isFocused}
        statusAPI={isSilent ? TaskExecutionState.IDLE : task.apiState}
        loadingText={t("common:processing")}
        doneText={doneText && t(doneText)}
        errorText={t(failedText)}
        errorSubText={reason && `(${t(reason)})`}
        onRetry={() => onSubmit(name)}
        onClose={openWallet}
        onBack={task.reset}
      />
    </View>
  );
}

/**
 * Shared by the page and the footer, so that the button lines up with the fields.
 */
const column = {
  ...STEP_COLUMN,
  paddingHorizontal: SCREEN_PADDING,
} as const;

/**
 * The bottom padding of `scrolled` matches the height of the fading end, which lets the last field
 * scroll clear of it.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  scrolled: { flexGrow: 1, paddingBottom: FADING_END_HEIGHT },
  page: { ...column, flexGrow: 1, gap: 20 },
  footer: { ...column, paddingTop: 10 },
  headings: { gap: 8, alignItems: "center" },
  heading: {
    fontFamily: "SpaceGrotesk_Bold",
    fontSize: 24,
    lineHeight: 30,
    textAlign: "center",
  },
  lowHeading: { fontSize: 22, lineHeight: 28 },
  subheading: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20, textAlign: "center" },
  lowSubheading: { fontSize: 12 },
  field: { gap: 8 },
});
