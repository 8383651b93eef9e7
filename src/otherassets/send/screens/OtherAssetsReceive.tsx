import { type RouteProp, useRoute } from "@react-navigation/native";
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import {
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS,
} from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { CopyButton } from "@/ui/copy/CopyButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LinedRows } from "@/ui/layout/LinedRows";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { Caption } from "@/ui/text/Caption";
import { FittedText } from "@/ui/text/FittedText";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { getOtherAssetsNetworkAddress } from "@/user/otherAssets/walletSet";
import { AssetIcon } from "../../assets/AssetIcon";
import { QRCodeModal } from "../../receive/QRCodeModal";
import type { OtherAssetsSendRoutes } from "./routes";

/** The account's address on each network. */
export function OtherAssetsReceive() {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const { params } = useRoute<RouteProp<OtherAssetsSendRoutes, "otherAssetsReceive">>();
  const account = useOtherAssetsAccount(useCurrentAccount()?.name);
  const networkMode = useCurrentAccountNetworkMode();
  const [chosen, setChosen] = useState<OtherAssetsNetwork | undefined>(params?.defaultNetwork);
  const [asked, setAsked] = useState(params?.defaultNetwork);
  if (params?.defaultNetwork !== asked) {
    setAsked(params?.defaultNetwork);
    if (params?.defaultNetwork) setChosen(params.defaultNetwork);
  }
  const addressOn = (network: OtherAssetsNetwork) =>
    getOtherAssetsNetworkAddress(account, network, networkMode) ?? "";
  return (
    <>
      <ScrollView contentContainerStyle={styles.page}>
        <LinedRows lineStyle={{ backgroundColor: colorScheme.borderSubtle }}>
          {SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS.map(({ value, label }) => (
            <View key={value} style={styles.row}>
              <AssetIcon asset={value} size={40} />
              <View style={styles.texts}>
                <Caption style={[styles.name, { color: colorScheme.lightestGray }]}>
                  {label}
                </Caption>
                <FittedText style={styles.address}>
                  {truncateWalletAddress(addressOn(value), 8, 6)}
                </FittedText>
              </View>
              <CopyButton value={addressOn(value)} size={20} />
              <IconTouch
                aria-label={`${t("common:receive")} ${label}`}
                onPress={() => setChosen(value)}
              >
                <LineIcon name="qrCode" size={20} color={colorScheme.lightestGray} />
              </IconTouch>
            </View>
          ))}
        </LinedRows>
      </ScrollView>
      <QRCodeModal
        network={chosen}
        address={chosen ? addressOn(chosen) : ""}
        onClose={() => setChosen(undefined)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING, gap: 12 },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 56 },
  texts: { flex: 1, gap: 2 },
  name: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 22 },
  address: { fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 18 },
});
