/*
 * Edits a profile's name, wallet and description and passes them to the caller's `onSubmit`. The
 * form's state holds what the user has entered, while the wallet is taken from the props until one
 * is picked. Each edit goes through `change`, which also removes the last error. Submitting trims
 * the texts, blocks the button while the promise is pending and turns a rejection into an error
 * shown by the page. What happens after a success is up to the caller.
 */
import { useState, type ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Field, FormPage } from "../components/FormPage";
import { truncateAddress } from "../components/format";
import { miningColors } from "../components/miningColors";
import { WalletAddressSelectorSheet } from "../components/Sheets";
import { profileErrorKey } from "../pool/apiError";
import type { ProfileForm as Form } from "../pool/poolCalls";

/**
 * Longer input is cut as it's entered: of 40 pasted characters, the first 32 stay in the name. The
 * length is that of a JavaScript string, so many emoji count as two or more. Initial values aren't
 * cut until they're edited.
 */
const MAX_LENGTH = { name: 32, description: 200 };

type Props = {
  /**
   * The initial values. Later changes are ignored, except those of the wallet: until the user picks one, the current
   * one is used. Otherwise, payouts could go back to a wallet that has been replaced in the meantime.
   */
  first: Form;
  /** Shows placeholders that explain the fields. */
  isNew?: boolean;
  submitText: string;
  /** Rejects with the pool's error. */
  onSubmit: (form: Form) => Promise<unknown>;
  /**
   * Shown between the description and the submit button.
   */
  children?: ReactNode;
};

/** Creates or edits a profile. */
export function ProfileForm({ first, isNew = false, submitText, onSubmit, children }: Props) {
  const { t } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  // The initial state leaves the wallet out on purpose, so the default in the destructuring is
  // evaluated again at each render. If `first` changes from wallet A to B, the form shows B. Once
  // the user has picked C, the state has a value and C stays.
  const [{ walletAddress = first.walletAddress, ...form }, setForm] = useState<
    Omit<Form, "walletAddress"> & Partial<Form>
  >({ name: first.name, description: first.description });
  const [isPicking, setIsPicking] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<ReturnType<typeof profileErrorKey>>();
  // The error belonged to the values that were sent, so any edit removes it. Merging into the
  // previous state keeps the other fields.
  const change = (members: Partial<Form>) => {
    setError(undefined);
    setForm((before) => ({ ...before, ...members }));
  };
  // Only the copy to be sent is trimmed. Trimming the field itself would remove the space between
  // two words as it's typed. A name of spaces becomes empty and can't be submitted.
  const name = form.name.trim();
  const canSubmit = name !== "" && walletAddress !== "" && !isBusy;
  const submit = async () => {
    if (!canSubmit) return;
    setError(undefined);
    setIsBusy(true);
    // The failure ends here and isn't passed on to the button. The busy state is reset in either
    // case, so the user can try again after an error.
    try {
      await onSubmit({ name, walletAddress, description: form.description.trim() });
    } catch (failure) {
      setError(profileErrorKey(failure));
    } finally {
      setIsBusy(false);
    }
  };
  const { surface, line } = miningColors[colorMode];
  // `||` rather than `??`, so that an empty string also gives way to the placeholder. The
  // accessibility label uses the same text.
  const shownAddress = truncateAddress(walletAddress) || t("profile.walletAddressPlaceholder");
  return (
    <>
      <FormPage error={error}>
        <Field label={t("profile.tag")}>
          <TextField
            aria-label={t("profile.tag")}
            placeholder={isNew ? t("profile.tagPlaceholder") : undefined}
            value={form.name}
            onChangeText={(text) => change({ name: text.slice(0, MAX_LENGTH.name) })}
          />
        </Field>
        <Field label={t("profile.walletAddress")}>
          <Pressable
            role="button"
            aria-label={`${t("profile.walletAddress")}: ${shownAddress}`}
            onPress={() => setIsPicking(true)}
            style={[styles.wallet, { backgroundColor: surface, borderColor: line }]}
          >
            <FittedText
              style={[styles.address, !!walletAddress && { color: colorScheme.lightestGray }]}
            >
              {shownAddress}
            </FittedText>
            <LineIcon name="chevronDown" size={18} color={colorScheme.grayPrimary} />
          </Pressable>
        </Field>
        <Field label={t("profile.description")}>
          <TextAreaField
            aria-label={t("profile.description")}
            placeholder={isNew ? t("profile.descriptionPlaceholder") : undefined}
            value={form.description}
            onChangeText={(text) => change({ description: text.slice(0, MAX_LENGTH.description) })}
          />
        </Field>
        <View style={styles.more}>{children}</View>
        <Button loading={isBusy} disabled={!canSubmit} onPress={submit}>
          {submitText}
        </Button>
      </FormPage>
      <WalletAddressSelectorSheet
        visible={isPicking}
        onClose={() => setIsPicking(false)}
        selectedAddress={walletAddress}
        onSelect={(address) => {
          change({ walletAddress: address });
          setIsPicking(false);
        }}
      />
    </>
  );
}

const styles = StyleSheet.create({
  wallet: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 8,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  address: { flexShrink: 1, fontFamily: "Manrope", fontSize: 14, lineHeight: 20 },
  more: { gap: 10 },
});
