import { useNavigation } from "@react-navigation/native";
import { memo } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { HomeActionRow, type HomeAction } from "@/ui/home/HomeActionRow";
import { useOpenOtherAssetsTrade } from "./useOpenOtherAssetsTrade";

export const OtherAssetsHomeActionRow = memo(function OtherAssetsHomeActionRow() {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const openTrade = useOpenOtherAssetsTrade();
  const actions: HomeAction[] = [
    {
      key: "send",
      label: t("send"),
      icon: "send",
      onPress: () => navigation.navigate("otherAssetsSend"),
    },
    {
      key: "receive",
      label: t("receive"),
      icon: "receive",
      onPress: () => navigation.navigate("otherAssetsReceive"),
    },
  ];
  if (openTrade) {
    actions.push({
      key: "trade",
      label: t("trade:entry"),
      icon: "swap",
      onPress: () => openTrade(),
    });
  }
  return <HomeActionRow actions={actions} />;
});
