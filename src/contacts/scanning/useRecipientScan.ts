/*
 * Connects a recipient field to the QR scanner. `open` asks for the camera and shows the scanner,
 * whose text comes back through `scanner.onScanned`. A payment link opens the payment screen
 * instead of filling in the field. Any other text goes to `parseScanForField`, and its result
 * decides whether the form is filled in, the user is asked about a different network, or an error
 * is shown.
 */
import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { Keyboard } from "react-native";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { qrScanner } from "@/platform/qrScanner";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import type { AddressBookChainType } from "../chains";
import { parsePaymentDeepLink, PAYMENT_LINK_PREFIX } from "./paymentLink";
import { parseScanForField, type ScannedChain } from "./fieldScan";

type Options = {
  /** The chain the form pays on. */
  chainType?: AddressBookChainType;
  onAddress: (address: string) => void;
  /** For a form that has no chain yet. Called before `onAddress`. */
  onScannedChain?: (chain: ScannedChain) => void;
  /** Called after `onAddress` with the amount in coins. */
  onScannedAmount?: (amount: string) => void;
};

/** The scanner of a recipient field. Pass `scanner` to the field's `QRCodeScannerModal`. */
export function useRecipientScan({
  chainType,
  onAddress,
  onScannedChain,
  onScannedAmount,
}: Options) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const confirm = useConfirm();
  const openSettingsPrompt = useOpenSettingModal();
  const networkMode = useCurrentAccountNetworkMode();
  const [isOpen, setIsOpen] = useState(false);

  const showError = (title: TextKey) =>
    confirm({
      title: t(title),
      message: t("wallet:sendChooseAddressBook.pleaseTryAnotherCode"),
      confirmText: t("common:ok"),
    });

  const onPaymentLink = (text: string) => {
    const request = parsePaymentDeepLink(text);
    if (!request) return showError("wallet:scanRouting.unrecognizedQr");
    // Only a form that pays on the KELV chain follows a payment link; for other forms, the scan
    // ends here.
    if (chainType !== "KELV") return undefined;
    useMiningPaymentStore.getState().clear();
    return navigation.navigate("paymentSend", request);
  };

  const onScanned = async (text: string) => {
    // Closes the scanner before anything else, so that it's not left open behind a dialog or the
    // payment screen.
    setIsOpen(false);
    if (text.startsWith(PAYMENT_LINK_PREFIX)) return onPaymentLink(text);
    // Read at the moment of the scan. Subscribing would render the form again at config changes
    // that matter only here.
    const config = useServerConfigStore.getState().serverConfig;
    const takesChain = onScannedChain !== undefined;
    const scan = parseScanForField(text, { chainType, takesChain, networkMode, config });
    switch (scan.kind) {
      case "unrecognized":
        return showError("wallet:scanRouting.unrecognizedQr");
      case "unknownNetwork":
        return showError("wallet:scanRouting.networkMismatchTitle");
      case "otherNetwork": {
        const { current, scanned, address } = scan;
        const isConfirmed = await confirm({
          title: t("wallet:scanRouting.networkMismatchTitle"),
          message: scanned
            ? t("wallet:scanRouting.networkMismatchMessage", { scanned, current })
            : t("wallet:scanRouting.networkMismatchUnknownMessage", { current }),
          cancelText: t("common:cancel"),
          confirmText: t("wallet:scanRouting.useAnyway"),
          destructive: true,
        });
        // After such a confirmation, the form gets the address alone, without a chain or an
        // amount.
        if (isConfirmed) onAddress(address);
        break;
      }
      case "fill":
        if (scan.chain) onScannedChain?.(scan.chain);
        onAddress(scan.address);
        if (scan.amount !== undefined) onScannedAmount?.(scan.amount);
    }
  };

  const open = async () => {
    Keyboard.dismiss();
    const permission = await qrScanner.askForCamera();
    // Browsers may take seconds to start the camera. By then, the user may be on another screen.
    if (!navigation.isFocused()) return;
    // Only a blocked permission leads to the settings. After another refusal nothing opens, and
    // the next call of `open` asks again.
    if (permission === "granted") setIsOpen(true);
    else if (permission === "blocked") await openSettingsPrompt("CAMERA");
  };
  return {
    open,
    scanner: {
      isOpen,
      onClose: () => setIsOpen(false),
      // Trimmed before the prefix is tested, since a leading space would keep a payment link from
      // being recognized. `void` drops the promise, as the scanner doesn't wait for the user's
      // answer to a dialog.
      onScanned: (text: string) => void onScanned(text.trim()),
    },
  };
}
