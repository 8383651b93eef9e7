import { StyleSheet, View } from "react-native";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { useTranslation } from "@/i18n/useTranslation";
import { WalletInvitation } from "@/ui/accounts/WalletInvitation";
import { AssetIcon } from "../assets/AssetIcon";

type Props = { onCreateFromKelv: () => void; loading?: boolean };

const isCoin = ({ standard }: (typeof SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS)[number]) =>
  standard === "";
const ROWS = [
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(isCoin),
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter((asset) => !isCoin(asset)),
];

/** Shown if the account has no wallets on the other chains yet. */
export function OtherAssetsSetup({ onCreateFromKelv, loading = false }: Props) {
  const { t } = useTranslation("otherAssets");
  return (
    <WalletInvitation
      heading={t("setupHeading")}
      text={t("createFromKelv")}
      subText={t("createFromKelvSubtitle")}
      loading={loading}
      onPress={onCreateFromKelv}
    >
      {ROWS.map((assets, index) => (
        <View key={index} style={styles.icons}>
          {assets.map(({ id, network }) => (
            <AssetIcon key={id} asset={id} network={network} />
          ))}
        </View>
      ))}
    </WalletInvitation>
  );
}

const styles = StyleSheet.create({
  icons: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", gap: 8 },
});
