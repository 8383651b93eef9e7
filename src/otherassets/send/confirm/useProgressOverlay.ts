import { CommonActions, useNavigation, useRoute } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { useOtherAssetsSendFlowStore } from "../../store/useOtherAssetsSendFlowStore";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";
import type { ShowStage } from "./sendResult";

/** The page that covers the app while this screen's transfer runs. */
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
    // Merged: the parameters may have changed since the transfer began.
    navigation.dispatch(CommonActions.navigate({ name, merge: true, pop: true }));
  };
  // Without the screen that runs it there is nothing to show.
  const leave = useEffectEvent(() => isShown.current && hidePending());
  useEffect(() => () => void leave(), []);
  return { show, hide };
}
