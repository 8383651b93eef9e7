import type { ComponentType } from "react";
import { Keyboard, StyleSheet, View } from "react-native";
import { withoutInvisible } from "@/base/addresses/addresses";
import { asEvmRecipient } from "@/base/addresses/evmAddress";
import { clipboardPaste } from "@/base/clipboard/clipboard";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import type { AddressBookChainType } from "@/contacts/chains";
import { RecipientPickerModal } from "@/contacts/RecipientPickerModal";
import type { ScannedChain } from "@/contacts/scanning/fieldScan";
import { QRCodeScannerModal } from "@/contacts/scanning/QRCodeScannerModal";
import { useRecipientScan } from "@/contacts/scanning/useRecipientScan";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/buttons/IconButton";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { fontStack } from "@/ui/text/fontStack";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";

type Props = {
  value: string;
  /** Gets every change; what is pasted comes without blanks around it. */
  onChangeText: (address: string) => void;
  title?: string;
  /** Short, at the other end of the title's line: what kind of address it is. */
  headerAccessory?: string;
  placeholder?: string;
  error?: TextKey;
  /** What the form pays on: gives the field its address book, and codes of other chains a question first. */
  chainType?: AddressBookChainType;
  /** For a form without a chain: what a scanned code names. It comes before the address. */
  onScannedChain?: (chain: ScannedChain) => void;
  /** In coins, when the code names one; after the address. */
  onScannedAmount?: (amount: string) => void;
  /** False where somebody else has named the recipient. */
  editable?: boolean;
};

/** The recipient of any payment. The form holds the address and judges it. */
export function AddressField({
  value,
  onChangeText,
  title,
  headerAccessory,
  placeholder,
  error,
  chainType,
  onScannedChain,
  onScannedAmount,
  editable = true,
}: Props) {
  const { t } = useTranslation();
  const { colorScheme } = useColorMode();
  const hasBook = chainType !== undefined && editable;
  const [isPicking, { on: pick, off: closePicker }] = useModalToggle();
  const scan = useRecipientScan({
    chainType,
    onAddress: onChangeText,
    onScannedChain,
    onScannedAmount,
  });
  const onPaste = async () => onChangeText(withoutInvisible(await clipboardPaste()).trim());
  const openPicker = () => {
    Keyboard.dismiss();
    pick();
  };
  return (
    <View>
      {(title || headerAccessory) && (
        <View style={styles.header}>
          <Text style={[fieldStyle.label, { color: colorScheme.lightestGray }]}>{title}</Text>
          <FittedText style={[styles.accessory, { color: colorScheme.lightBlue }]}>
            {headerAccessory}
          </FittedText>
        </View>
      )}
      <View>
        <TextAreaField
          value={value}
          editable={editable}
          onChangeText={(text) => onChangeText(withoutInvisible(text))}
          aria-label={title ?? placeholder}
          aria-invalid={!!error}
          placeholder={placeholder}
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect={false}
          spellCheck={false}
          style={[
            styles.input,
            !!value && styles.typed,
            value.length > ONE_LINE && styles.whole,
            hasBook && styles.besideBook,
            !!error && { borderColor: colorScheme.redPrimary },
          ]}
        />
        {hasBook && (
          <IconTouch
            aria-label={t("wallet:sendChooseAddressBook.addressBook")}
            onPress={openPicker}
            style={styles.book}
          >
            <LineIcon name="addressBook" size={22} color={colorScheme.primary} />
          </IconTouch>
        )}
      </View>
      {error && <FieldMessage>{t(error)}</FieldMessage>}
      {editable && (
        <View style={styles.actions}>
          <Action icon={PasteIcon} onPress={onPaste}>
            {t("common:paste")}
          </Action>
          <Action icon={ScanIcon} onPress={scan.open}>
            {t("common:scan")}
          </Action>
        </View>
      )}
      <QRCodeScannerModal {...scan.scanner} />
      {chainType && (
        <RecipientPickerModal
          visible={isPicking}
          chainType={chainType}
          onClose={closePicker}
          onSelect={({ address }) => onChangeText(asEvmRecipient(address))}
        />
      )}
    </View>
  );
}

type ActionProps = {
  icon: ComponentType<{ color: string }>;
  onPress: () => unknown;
  children: string;
};

const Action = ({ icon, onPress, children }: ActionProps) => (
  <IconButton
    color="ghost"
    IconLeft={icon}
    style={styles.action}
    textStyle={styles.actionText}
    onPress={onPress}
  >
    {children}
  </IconButton>
);

const iconOf = (name: LineIconName) =>
  function ActionIcon() {
    return <LineIcon name={name} size={18} color={useColorMode().colorScheme.primary} />;
  };
const PasteIcon = iconOf("paste");
const ScanIcon = iconOf("scan");

/** In characters; addresses of the main chain take four lines. */
const ONE_LINE = 45;

const styles = StyleSheet.create({
  header: { flexDirection: "row", justifyContent: "space-between", gap: 12, marginBottom: 8 },
  accessory: {
    flexShrink: 1,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 20,
    textAlign: "right",
  },
  input: { minHeight: 64, paddingVertical: 10 },
  besideBook: { paddingRight: TOUCH_SIZE },
  book: { position: "absolute", top: 0, right: 0 },
  // For browsers that don't fit the field to its text.
  whole: { minHeight: 102 },
  typed: { fontFamily: fontStack("IBMPlexMono"), fontSize: 13 },
  actions: { flexDirection: "row", gap: 8, marginTop: 10 },
  actionText: { fontSize: 14 },
  // As wide as its caption needs, which differs much between languages; what is left is shared.
  action: {
    flexGrow: 1,
    flexShrink: 1,
    paddingVertical: 0,
    backgroundColor: AppColors.bgBlueTransparent,
  },
});
