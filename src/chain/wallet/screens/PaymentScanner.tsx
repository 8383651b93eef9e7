import { StackActions, useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import { useUnmountedRef } from "@/base/async/useUnmountedRef";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QRCodeScannerModal } from "@/contacts/scanning/QRCodeScannerModal";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import type { NavTarget } from "@/ui/navigation/useOpenTarget";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import { routeOfScan, sendRouteOn, type ScanRejection } from "../scanning/scanRoute";
import { useBridgePayment } from "../scanning/useBridgePayment";
import { ChainPickerDrawer } from "./ChainPickerDrawer";

/** Scans one code, and is then replaced by the form for paying it. If the code can't be paid, the user is told why. */
export function PaymentScanner() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const confirm = useConfirm();
  const networkMode = useCurrentAccountNetworkMode();
  const isLegacy = useIsLegacy();
  const prepareBridgePayment = useBridgePayment();
  const [isScanning, setIsScanning] = useState(true);
  const [isWaiting, setIsWaiting] = useState(false);
  /** Scanned, but the user hasn't picked a chain yet. */
  const [address, setAddress] = useState<string>();
  const isHandled = useRef(false);
  const unmountedRef = useUnmountedRef();

  const leave = () => {
    if (!unmountedRef.current) navigation.goBack();
  };
  const showError = async (title: string, message: string | undefined, button: string) => {
    if (unmountedRef.current) return;
    await confirm({ title, message, confirmText: button, mustAnswer: true });
    leave();
  };
  const showRejection = ({ title, message, button }: ScanRejection) =>
    showError(t(title), t(message), t(button));

  const open = (form: NavTarget) => {
    if (!unmountedRef.current) navigation.dispatch(StackActions.replace(form.route, form.params));
  };

  const handle = async (text: string) => {
    if (isHandled.current) return;
    isHandled.current = true;
    const config = useServerConfigStore.getState().serverConfig;
    const outcome = routeOfScan(text, { networkMode, config, isLegacy });
    switch (outcome.kind) {
      case "open":
        // A payment link must not be mistaken for an order that's left over from the shop's checkout page.
        if (outcome.route === "paymentSend") useMiningPaymentStore.getState().clear();
        return open(outcome);
      case "pickChain":
        setIsScanning(false);
        setAddress(outcome.address);
        return undefined;
      case "rejected":
        return showRejection(outcome);
      case "bridge": {
        setIsWaiting(true);
        const payment = await prepareBridgePayment(outcome.memo);
        setIsWaiting(false);
        if (payment.kind === "declined") return leave();
        if (payment.kind === "rejected") {
          return showError(payment.title, payment.message, t("common:ok"));
        }
        return open({ route: "transactionSummary", params: payment.params });
      }
    }
  };

  return (
    <>
      <QRCodeScannerModal
        isOpen={isScanning}
        isBusy={isWaiting}
        onClose={leave}
        onScanned={(text) => void handle(text)}
      />
      <ChainPickerDrawer
        visible={address !== undefined}
        address={address ?? ""}
        onSelect={(chain) => open(sendRouteOn(chain, address ?? ""))}
        onClose={leave}
      />
    </>
  );
}
