import { CommonActions, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useOtherAssetsSendFlowStore } from "../../store/useOtherAssetsSendFlowStore";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { ShowStage } from "./sendResult";

/** Shows and hides the page that covers the app while this screen's transfer is running. */
export function useProgressOverlay({
  assetSymbol,
  network,
}: Pick<OtherAssetsSendSummaryParams, "assetSymbol" | "network">) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { name } = useRoute();
  const isShown = useRef(false);
  const { showPending, hidePending } = useOtherAssetsSendFlowStore.getState();

  const show: ShowStage = (stage) => {
    const loadingText = stage.approving
      ? t("tradeAndEarn:swap.approving")
      : t("wallet:transactionSummary.submittingYourTransaction");
    showPending({ assetSymbol, network, loadingText, ...stage });
    if (isShown.current) return;
    isShown.current = true;
    navigation.navigate("otherAssetsSendProgress");
  };
  const hide = () => {
    if (!isShown.current) return;
    isShown.current = false;
    hidePending();
    // `merge` keeps the screen's parameters, which may have changed since the transfer started.
    navigation.dispatch(CommonActions.navigate(name, undefined, { merge: true, pop: true }));
  };
  // If the screen that runs the transfer is unmounted, there's no more progress to show.
  const leave = useEffectEvent(() => isShown.current && hidePending());
  useEffect(() => () => void leave(), []);
  return { show, hide };
}
