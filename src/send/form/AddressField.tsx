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
  /** Called on every change. The Paste button trims the text first. */
  onChangeText: (address: string) => void;
  title?: string;
  /** A short label for the kind of address, on the title's line. */
  headerAccessory?: string;
  placeholder?: string;
  error?: TextKey;
  /**
   * The chain the form pays on. If set, the field offers that chain's address book, and asks before using a QR code for
   * another chain.
   */
  chainType?: AddressBookChainType;
  /** For a form that has no chain yet. Called with a scanned code's chain, before `onChangeText` gets the address. */
  onScannedChain?: (chain: ScannedChain) => void;
  /** In coins. Called after `onChangeText` if the scanned code contains an amount. */
  onScannedAmount?: (amount: string) => void;
  /** False if the recipient is fixed, for example by an order. */
  editable?: boolean;
};

/** The recipient field of payment forms. The form keeps the address and validates it. */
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
  const onPaste = async () => onChangeText(withoutInvisible(await clipboardPaste()));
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

/** In characters. Longer addresses get a taller field. */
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
  // For browsers that don't grow the field with its text. Addresses of the main chain take four lines.
  whole: { minHeight: 102 },
  typed: { fontFamily: fontStack("IBMPlexMono"), fontSize: 13 },
  actions: { flexDirection: "row", gap: 8, marginTop: 10 },
  actionText: { fontSize: 14 },
  // Each button fits its caption, whose length varies a lot between languages. The buttons share the remaining space.
  action: {
    flexGrow: 1,
    flexShrink: 1,
    paddingVertical: 0,
    backgroundColor: AppColors.bgBlueTransparent,
  },
});
