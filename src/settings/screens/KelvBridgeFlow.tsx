/*
 * Asks for the camera, scans a bridge QR code and turns its memo into a payment whose summary
 * opens on another screen. The outer component settles the permission first and opens the scanner
 * only on "granted" while the screen still has focus; a refusal closes the flow. The inner
 * component parses the scanned text, awaits the payment for its memo, and hands the params over
 * once the scanner has closed.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";
import { toast } from "@/base/toast/toast";
import type { TransactionSummaryParams } from "@/chain/payment/confirm/paymentSummary";
import { parseKelvBridgeQr, type KelvBridgeQr } from "@/chain/wallet/scanning/bridgeCode";
import { useBridgePayment } from "@/chain/wallet/scanning/useBridgePayment";
import { QRCodeScannerModal } from "@/contacts/scanning/QRCodeScannerModal";
import { useTranslation } from "@/i18n/useTranslation";
import { qrScanner } from "@/platform/qrScanner";
import type { Permission } from "@/platform/qrScanner/types";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useOpenSettingModal } from "@/ui/confirm/useOpenSettingModal";

/** Scans a bridge payment request, and opens the payment's summary. Remounted for each scan. */
export function KelvBridgeFlow({ onClose }: { onClose: () => void }) {
  const navigation = useNavigation();
  const leadToSettings = useOpenSettingModal();
  const [isScanning, setIsScanning] = useState(false);

  // As an effect event, this sees the latest `navigation` and `onClose` without being a dependency
  // of the effect below, so a new `onClose` doesn't cause a second permission request.
  const start = useEffectEvent(async (answer: Permission) => {
    // Browsers may take seconds to start the camera. By then, the user may be on another screen.
    if (!navigation.isFocused()) return onClose();
    if (answer === "granted") return setIsScanning(true);
    if (answer === "blocked") await leadToSettings("CAMERA");
    return onClose();
  });
  // The flag drops an answer that arrives after unmounting. A failed request is handled like
  // "denied", which closes the flow without a message.
  useEffect(() => {
    let isOpen = true;
    const handlePermission = (answer: Permission) => {
      if (isOpen) void start(answer);
    };
    qrScanner.askForCamera().then(handlePermission, () => handlePermission("denied"));
    return () => {
      isOpen = false;
    };
  }, []);
  return (
    <KelvBridgeScannerModal
      isOpen={isScanning}
      onClose={onClose}
      onScanSuccess={(params) => navigation.navigate("transactionSummary", params)}
    />
  );
}

type Props = {
  isOpen: boolean;
  onClose: () => void;
  /** Called once the scanner has closed. */
  onScanSuccess: (params: TransactionSummaryParams) => void;
};

/** Whatever opens next waits until the scanner no longer covers the screen. */
const CLOSE_DELAY_MS = 300;

const showError = (text1: string) => toast.show({ type: "error", position: "bottom", text1 });

/**
 * This only logs and doesn't influence the payment. The server config is read with `getState()`
 * because this is a plain function, where hooks can't be used.
 */
function logTestNetwork(code: KelvBridgeQr) {
  const { serverConfig } = useServerConfigStore.getState();
  const { chainId } = resolveVexaNetwork("TEST_NET_2", serverConfig);
  if (code.kind !== "ok" || code.targetChainId !== chainId) return;
  console.log(`[KelvBridge] Detected Vexa testnet target (${chainId})`, code);
}

function KelvBridgeScannerModal({ isOpen, onClose, onScanSuccess }: Props) {
  const { t } = useTranslation("wallet");
  const confirm = useConfirm();
  const followBridgeCode = useBridgePayment();
  const [isWaiting, setIsWaiting] = useState(false);
  const unmountedRef = useUnmountedRef();

  // Closing comes first, and it may unmount this component. The timer isn't cleared on unmount, so
  // `next` still runs afterwards.
  const closeThen = (next: () => unknown) => {
    onClose();
    setTimeout(next, CLOSE_DELAY_MS);
  };

  // `goOn` is called after an invalid code or a declined payment, so that the scanner can
  // continue. A ready payment closes the scanner instead.
  const handle = async (text: string, goOn: () => void) => {
    const code = parseKelvBridgeQr(text);
    if (code.kind === "missingMemo") return showError(t("sendChooseAddressBook.bridgeMissingMemo"));
    if (code.kind !== "ok") {
      showError(t("sendChooseAddressBook.bridgeInvalidPayload"));
      return goOn();
    }
    logTestNetwork(code);
    setIsWaiting(true);
    const payment = await followBridgeCode(code.memo);
    // If the user has closed the scanner, they've canceled the payment, too.
    if (unmountedRef.current) return undefined;
    setIsWaiting(false);
    if (payment.kind === "declined") return goOn();
    if (payment.kind === "ready") return closeThen(() => onScanSuccess(payment.params));
    const { reason, title, message } = payment;
    if (reason === "unusable") return showError(title);
    // These failures close the scanner before they're reported, unlike "unusable", which is shown
    // over it. A wrong account gets a dialog with the full message, and the rest get a toast with
    // just the title.
    return closeThen(() =>
      reason === "wrongAccount"
        ? confirm({ title, message, confirmText: t("common:ok") })
        : showError(title),
    );
  };

  return (
    <QRCodeScannerModal
      isOpen={isOpen}
      isBusy={isWaiting}
      onClose={onClose}
      onScanned={(text, goOn) => void handle(text, goOn)}
      unreadablePicture={t("sendChooseAddressBook.bridgeInvalidPayload")}
    />
  );
}
