import { useNavigation } from "@react-navigation/native";
import { memo } from "react";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { HomeActionRow, type HomeAction } from "@/ui/home/HomeActionRow";

/** The buttons on the layer-2 wallet's home screen. */
export const VexaHomeActionRow = memo(function VexaHomeActionRow({
  hasAddress,
}: {
  hasAddress: boolean;
}) {
  const { t } = useTranslation("common");
  const navigation = useNavigation();
  const isBuyHidden = useServerConfigStore(({ serverConfig }) =>
    isFeatureHidden(serverConfig, "vexaDoruBuy"),
  );
  const actions: HomeAction[] = [
    {
      key: "send",
      label: t("send"),
      icon: "send",
      disabled: !hasAddress,
      onPress: () => navigation.navigate("vexaSend"),
    },
    {
      key: "receive",
      label: t("receive"),
      icon: "receive",
      disabled: !hasAddress,
      onPress: () => navigation.navigate("receive", { asset: "VEXA" }),
    },
  ];
  if (!isBuyHidden) {
    const onPress = () => navigation.navigate("kavo", { assetId: "DORU", source: "vexa" });
    actions.unshift({ key: "buy", label: t("buy"), icon: "wallet", onPress });
  }
  return <HomeActionRow actions={actions} />;
});
