import { StyleSheet, useWindowDimensions, View } from "react-native";
import { bitcoinNetFor } from "@/base/addresses/bitcoinAddress";
import { zcashNetFor } from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import {
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
  SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS,
} from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { chainTypeForOtherAssetsNetwork } from "@/contacts/chains";
import { paymentCodeOf } from "@/contacts/scanning/paymentCode";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { IconButton } from "@/ui/buttons/IconButton";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { ReceiveCard } from "@/ui/receive/ReceiveCard";
import { useImageExport } from "@/ui/receive/useImageExport";
import { Text } from "@/ui/text/Text";
import { getTokenIconEntry } from "@/ui/tokens/tokenIcons";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { AssetIcon } from "../assets/AssetIcon";

type Props = {
  /** Undefined while the dialog is closed. */
  network: OtherAssetsNetwork | undefined;
  /** May be empty. */
  address: string;
  onClose: () => void;
};

const QR_SIZE = 200;

/** What users should know before they receive payments at this address. */
function notesOf(network: OtherAssetsNetwork, networkMode: NetworkMode): PathIn<"otherAssets">[] {
  if (network === "bitcoin") {
    const isSignet = bitcoinNetFor(networkMode) === "signet";
    const first = isSignet ? (["receive.bitcoinSignetOnly"] as const) : [];
    return [...first, "receive.bitcoinInscriptionWarning"];
  }
  if (network !== "zcash") return [];
  const isTest = zcashNetFor(networkMode) === "testnet";
  const first = isTest ? (["receive.zcashTestnetOnly"] as const) : [];
  return [...first, "receive.zcashTransparentNotice"];
}

const coinOf = (network: OtherAssetsNetwork) =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (option) => option.network === network && option.standard === "",
  )?.symbol;

const iconOf = (name: LineIconName) =>
  function ActionIcon({ color }: { color: string }) {
    return <LineIcon name={name} size={20} color={color} />;
  };
const ShareIcon = iconOf("share");
const DownloadIcon = iconOf("download");

/** One of the account's addresses as a QR code, which can be shared or saved as an image. */
export function QRCodeModal({ network, address, onClose }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const { width } = useWindowDimensions();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore(({ serverConfig }) => serverConfig);
  const title =
    SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS.find(({ value }) => value === network)?.label ?? "";
  const notes = network ? notesOf(network, networkMode).map((note) => t(note)) : [];
  const chainType = chainTypeForOtherAssetsNetwork(network);
  const qrText = paymentCodeOf(chainType, address, networkMode, config);
  const { drawing, share, save } = useImageExport(
    `${network}-qr-code`,
    t("receive.shareDialogTitle", { network: title }),
    { title, notes },
  );
  const hasAddress = address !== "";
  return (
    <Dialog
      visible={network !== undefined}
      label={t("common:receive")}
      onBack={onClose}
      onPressOutside={onClose}
      cardStyle={{ width: width * 0.85 }}
      contentStyle={styles.content}
      head={
        <View style={styles.header}>
          {network && <AssetIcon asset={network} size={32} />}
          <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
            {title}
          </Text>
          <IconTouch aria-label={t("common:announcement.close")} onPress={onClose}>
            <LineIcon name="close" size={24} color={colorScheme.lightestGray} />
          </IconTouch>
        </View>
      }
      buttons={
        <View style={styles.buttons}>
          <IconButton
            color="darkest"
            IconLeft={ShareIcon}
            disabled={!hasAddress}
            onPress={share}
            style={styles.button}
          >
            {t("common:share")}
          </IconButton>
          <IconButton
            color="darkest"
            IconLeft={DownloadIcon}
            disabled={!hasAddress}
            onPress={save}
            style={styles.button}
          >
            {t("common:download")}
          </IconButton>
        </View>
      }
    >
      {network && (
        <ReceiveCard
          coin={getTokenIconEntry(coinOf(network))!}
          ground={colorScheme.bgModal}
          title={title}
          notes={notes}
          address={address}
          qrText={qrText}
          qrSize={QR_SIZE}
          whenMissing=""
          picture={drawing}
        />
      )}
    </Dialog>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", gap: 12 },
  title: { flex: 1, fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 22 },
  content: { alignItems: "center", padding: 12 },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
});
