import { useTranslation } from "@/i18n/useTranslation";
import { HomeActionRow, type HomeAction } from "@/ui/home/HomeActionRow";
import { useWayTo } from "@/ui/parts/useWayTo";
import { useOtherAssetsTradeWay } from "./useOtherAssetsTradeWay";

/** Where the home of the other assets leads to. */
export function OtherAssetsHomeActionRow() {
  const { t } = useTranslation("common");
  const send = useWayTo("otherAssetsSend");
  const receive = useWayTo("otherAssetsReceive");
  const trade = useOtherAssetsTradeWay();
  const actions: HomeAction[] = [];
  if (send) {
    actions.push({ key: "send", label: t("send"), icon: "send", onPress: () => send({}) });
  }
  if (receive) {
    const onPress = () => receive();
    actions.push({ key: "receive", label: t("receive"), icon: "receive", onPress });
  }
  if (trade) {
    actions.push({ key: "trade", label: t("trade:entry"), icon: "swap", onPress: () => trade() });
  }
  return actions.length > 0 ? <HomeActionRow actions={actions} /> : null;
}
