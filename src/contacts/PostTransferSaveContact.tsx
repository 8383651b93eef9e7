/*
 * Takes the user from a question, through a nickname form, to a saved contact. The phase is local
 * state, while the address book store supplies the contacts that decide whether the panel appears.
 * A nickname is checked against those contacts during typing, then passed up to save, which asks
 * the store. The store's result either moves the panel to its saved phase or comes back to the
 * form as an error key.
 */
import { useState } from "react";
import { Keyboard, StyleSheet, View } from "react-native";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { cleanAccountName, MAX_LENGTH_ACCOUNT_NAME } from "@/user/accounts/accountName";
import { contactsIn, isNicknameTaken, MAXIMUM_ADDRESS_BOOK } from "./addressBook";
import { areAddressesEqual, canonicalizeAddress } from "./addressRules";
import { getAddressBookChain, type AddressBookChainType } from "./chains";
import { useOwnAddresses } from "./ownAddresses";
import { useAddressBookStore } from "./useAddressBookStore";

type Props = {
  /** The recipient's address, as used in the transfer. */
  address: string;
  chainType: AddressBookChainType;
  networkMode: NetworkMode;
  /** Called when the panel grows or gets the focus, so that the screen can scroll it into view. */
  onReveal?: () => void;
};

/**
 * The keys match the results of saveContact other than "saved", since save looks the text up by
 * result. A new kind of failure there needs an entry here.
 */
const ERROR_KEYS = {
  duplicate: "wallet:send.errorNickname",
  full: "wallet:send.maximumText",
} satisfies Record<string, TextKey>;

/** Shown below a finished transfer. Offers to save the recipient as a contact, unless the address is already known. */
export function PostTransferSaveContact({ chainType, networkMode, onReveal, ...transfer }: Props) {
  const { t } = useTranslation("addressBook");
  const { colorScheme } = useColorMode();
  // Held only in this component, so a dismissal is forgotten once the panel unmounts.
  const [phase, setPhase] = useState<"prompt" | "form" | "saved" | "dismissed">("prompt");
  const contacts = useAddressBookStore(({ books }) => contactsIn(books, chainType, networkMode));
  const ownAddresses = useOwnAddresses(chainType);

  // Addresses on these chains are saved in canonical form. On the others only the surrounding
  // spaces go, so the upper and lower case of the transfer's address is kept.
  const hasOneSpelling = ["KELV", "BTC", "ZEC"].includes(chainType);
  const address = hasOneSpelling
    ? canonicalizeAddress(transfer.address, chainType)
    : transfer.address.trim();
  // Compares by the chain's own rule instead of by plain text. The user's own addresses count as
  // known, so a transfer to oneself brings no offer.
  const isKnown = [...contacts.map((contact) => contact.address), ...ownAddresses].some((known) =>
    areAddressesEqual(known, address, chainType),
  );
  const saved = t("savedToAddressBook", { chain: getAddressBookChain(chainType).displayName });

  if (address === "") return null;
  // Must come before the check of isKnown. Saving adds the address to the contacts, which makes it
  // known, and the confirmation would vanish at once in the other order.
  if (phase === "saved") {
    return (
      <View role="status" aria-live="polite" style={styles.row}>
        <LineIcon name="checkCircle" size={20} color={AppColors.successText} />
        <Text variant="body" style={styles.text}>
          {saved}
        </Text>
      </View>
    );
  }
  // Also applies while the form is open: if the address becomes known or the book fills up in the
  // meantime, the panel disappears.
  if (phase === "dismissed" || isKnown || contacts.length >= MAXIMUM_ADDRESS_BOOK) return null;

  // Reads the store at the moment of the call, not from the last render. On failure the phase
  // stays "form", so the typed nickname remains and the form can show the returned key.
  const save = (nickname: string) => {
    const contact = { nickname, address };
    const result = useAddressBookStore.getState().saveContact(contact, chainType, networkMode);
    if (result !== "saved") return ERROR_KEYS[result];
    Keyboard.dismiss();
    // Keeps the toast clear of the screen's own button.
    const bottomOffset = DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID;
    toast.show({ type: "success", position: "bottom", text1: saved, bottomOffset });
    setPhase("saved");
    return undefined;
  };
  const question = (
    <Text style={[styles.question, styles.text, { color: colorScheme.lightestGray }]}>
      {t("postTransferQuestion")}
    </Text>
  );
  return (
    <View
      style={[
        styles.box,
        { backgroundColor: colorScheme.surface, borderColor: colorScheme.modalDivider },
      ]}
    >
      {phase === "form" ? (
        <>
          {question}
          <NicknameForm
            isTaken={(nickname) => isNicknameTaken(contacts, nickname)}
            onFocus={onReveal}
            onSave={save}
          />
        </>
      ) : (
        <View style={styles.row}>
          {question}
          <Button
            style={styles.answer}
            onPress={() => {
              // The new phase is rendered only after this handler, so the form isn't laid out yet
              // when onReveal runs.
              setPhase("form");
              onReveal?.();
            }}
          >
            {t("common:yes")}
          </Button>
          <OutlinedButton
            frame="neutral"
            style={styles.answer}
            onPress={() => setPhase("dismissed")}
          >
            {t("common:no")}
          </OutlinedButton>
        </View>
      )}
    </View>
  );
}

type FormProps = {
  isTaken: (nickname: string) => boolean;
  onFocus?: () => void;
  /** Returns the key of the error message if saving failed. */
  onSave: (nickname: string) => TextKey | undefined;
};

/**
 * Has two sources of errors sharing one state: the check on each change, and the result of onSave.
 */
function NicknameForm({ isTaken, onFocus, onSave }: FormProps) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const [typed, setTyped] = useState("");
  const [problem, setProblem] = useState<TextKey>();
  const nickname = typed.trim();
  // A failed save blocks the button until the text changes. If saving "Anna" returns the key for a
  // full book, typing one more letter clears it, unless the new name is taken.
  const canSave = nickname !== "" && !problem;
  const change = (text: string) => {
    // The cleaned text goes back into the field, so the user sees what cleaning removed. Outer
    // spaces that remain are trimmed only for the nickname that is saved.
    const cleaned = cleanAccountName(text);
    setTyped(cleaned);
    setProblem(isTaken(cleaned) ? ERROR_KEYS.duplicate : undefined);
  };
  // Checks canSave itself because the keyboard's done key also calls it, and the button's disabled
  // state doesn't stop that. A successful save returns undefined, which leaves no problem set.
  const save = () => {
    if (canSave) setProblem(onSave(nickname));
  };
  return (
    <>
      <View>
        <Text variant="caption" style={styles.caption}>
          {t("wallet:send.nickname")}
        </Text>
        <TextField
          value={typed}
          onChangeText={change}
          onFocus={onFocus}
          onSubmitEditing={save}
          placeholder={t("wallet:send.placeholderNickname")}
          aria-label={t("wallet:send.nickname")}
          accessibilityHint={t("addressBook:postTransferNicknameHint")}
          aria-invalid={!!problem}
          autoCapitalize="words"
          autoCorrect={false}
          maxLength={MAX_LENGTH_ACCOUNT_NAME}
          returnKeyType="done"
          style={problem && { borderColor: colorScheme.redPrimary }}
        />
        {problem && <FieldMessage>{t(problem)}</FieldMessage>}
      </View>
      <Button disabled={!canSave} onPress={save}>
        {t("common:confirm")}
      </Button>
    </>
  );
}

/**
 * The question may shrink and wrap beside the two answers, which keep a width of at least 56.
 */
const styles = StyleSheet.create({
  box: { gap: 12, padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  question: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  text: { flexShrink: 1, flexGrow: 1 },
  answer: { minWidth: 56 },
  caption: { marginBottom: 6 },
});
