import { useIsFocused, useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect, useEffectEvent, useLayoutEffect } from "react";
import { chainFamilyOf, SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { getTronFailureMessage } from "@/base/errors/tronFailure";
import { useColorMode } from "@/base/settings/useColorMode";
import { chainTypeForOtherAssetsNetwork } from "@/contacts/chains";
import { useTranslation } from "@/i18n/useTranslation";
import { TransferResultPage } from "@/send/result/TransferResultPage";
import { HeaderBackButton } from "@/ui/header/HeaderBackButton";
import { headerTint } from "@/ui/header/headerStyle";
import { useGoHome } from "@/ui/navigation/useGoHome";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { fromBaseUnits } from "../assets/units";
import type { OtherAssetsTxOutcome } from "../chains/records";
import { refreshHistoryOf } from "../history/loadHistory";
import { useTransferOutcome } from "../history/useTransferOutcome";
import {
  type OtherAssetsTransactionResultParams,
  useOtherAssetsLocalTxStore,
} from "../store/useOtherAssetsLocalTxStore";
import { useOtherAssetsSendFlowStore } from "../store/useOtherAssetsSendFlowStore";
import { outcomeTexts } from "./outcomeTexts";
import type { OtherAssetsRoutes } from "./routes";

/** Tracks a sent transfer until its outcome is final. */
export function OtherAssetsTransactionResult() {
  const { params } = useRoute<RouteProp<OtherAssetsRoutes, "otherAssetsTransactionStatus">>();
  const { networkMode, network, txHash } = params;
  return (
    <OtherAssetsTransactionResultContent key={`${networkMode}:${network}:${txHash}`} {...params} />
  );
}

const isUtxoChain = (network: string) => chainFamilyOf(network) === "utxo";

function OtherAssetsTransactionResultContent(transfer: OtherAssetsTransactionResultParams) {
  const { network, networkMode, txHash } = transfer;
  const { t } = useTranslation();
  const isFocused = useIsFocused();
  const { outcome, hasFailed } = useTransferOutcome(transfer, isFocused);
  const status = hasFailed ? "unknown" : (outcome?.status ?? "pending");

  useUpdateLocalRecord(transfer, status);
  useCloseProgressPage(network, status, isFocused);
  const leave = useLeave(transfer);
  const canSave =
    !transfer.isOrder && (status === "confirmed" || (status === "pending" && isUtxoChain(network)));
  const isUnreachable = hasFailed || !!outcome?.rpcUnavailable;
  const { titleKey, descriptionKey, icon, tone } = outcomeTexts(status, network, isUnreachable);
  const isTronFailure = status === "reverted" && network === "tron";
  const description = descriptionKey && t(descriptionKey);
  return (
    <TransferResultPage
      wallet="otherAssets"
      outcome={{
        icon,
        tone,
        title: t(titleKey),
        description: isTronFailure ? getTronFailureMessage(outcome?.reason, t) : description,
        isReason: isTronFailure,
      }}
      transfer={{ ...transfer, txHash: outcome?.txHash ?? txHash }}
      fee={feeOf(transfer, outcome)}
      saveTo={
        canSave ? { chainType: chainTypeForOtherAssetsNetwork(network), networkMode } : undefined
      }
      onLeave={leave}
    />
  );
}

/** The actual fee, once the chain reports it. A relay's fee was paid in the token and doesn't change. */
function feeOf(
  { network, estimatedFee, gaslessFee, nativeSymbol }: OtherAssetsTransactionResultParams,
  outcome: OtherAssetsTxOutcome | undefined,
): string {
  if (gaslessFee || outcome?.status !== "confirmed") return estimatedFee;
  const { fee, gasUsed, effectiveGasPrice } = outcome;
  const paid =
    gasUsed !== undefined && effectiveGasPrice !== undefined ? gasUsed * effectiveGasPrice : fee;
  const coin = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.network === network && one.standard === "",
  );
  return paid === undefined
    ? estimatedFee
    : `${fromBaseUnits(paid, coin?.decimals)} ${nativeSymbol || coin?.symbol}`;
}

/** Updates the device's own record of the transfer. On Tron, also loads the history that should now list it. */
function useUpdateLocalRecord(
  { network, networkMode, txHash }: OtherAssetsTransactionResultParams,
  status: OtherAssetsTxOutcome["status"],
): void {
  const accountName = useCurrentAccount()?.name;
  useEffect(() => {
    if (!accountName || status === "pending" || status === "unknown") return;
    useOtherAssetsLocalTxStore.getState().setLocalTxStatus(accountName, txHash, status);
    if (network === "tron" && status === "confirmed") {
      void refreshHistoryOf({ accountName, networkMode }, network);
    }
  }, [accountName, network, networkMode, txHash, status]);
}

/** Clears the transfer's progress, in case the screens that sent it haven't. */
function useCloseProgressPage(
  network: string,
  status: OtherAssetsTxOutcome["status"],
  isFocused: boolean,
): void {
  useEffect(() => {
    if (!isFocused || (status === "pending" && !isUtxoChain(network))) return;
    const { markPendingCompleted, hidePending } = useOtherAssetsSendFlowStore.getState();
    if (status === "confirmed") markPendingCompleted(hidePending);
    else hidePending();
  }, [network, status, isFocused]);
  useEffect(() => () => useOtherAssetsSendFlowStore.getState().hidePending(), []);
}

/** Goes back to the history that the transfer was opened from, or to the home screen, but never to the send form. */
function useLeave({ openedFromHistory }: OtherAssetsTransactionResultParams): () => void {
  const navigation = useNavigation();
  const { colorMode } = useColorMode();
  const goHome = useGoHome();
  const leave = () => {
    if (openedFromHistory && navigation.canGoBack()) navigation.goBack();
    else goHome("otherAssets");
  };
  const leaveByHeader = useEffectEvent(leave);
  useLayoutEffect(() => {
    navigation.setOptions({
      headerLeft: () => (
        <HeaderBackButton tintColor={headerTint[colorMode]} onPress={() => leaveByHeader()} />
      ),
    });
  }, [navigation, colorMode]);
  return leave;
}
