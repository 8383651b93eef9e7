import type { Ref } from "react";
import { StyleSheet, View } from "react-native";
import type Svg from "react-native-svg";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { CopyableAddress } from "../copy/CopyableAddress";
import { GradientFill } from "../gradient/GradientFill";
import { RADIUS } from "../measures/measures";
import { QRCodeView } from "../qr/QRCodeView";
import { HighlightedAddress } from "../text/HighlightedAddress";
import { Text } from "../text/Text";
import type { Coin } from "../tokens/coin";
import { CoinFace } from "../tokens/CoinFace";
import { type PictureTexts, ReceivePicture } from "./ReceivePicture";

const QR_SIZE = 240;

export type ReceiveCardProps = PictureTexts & {
  coin: Coin;
  /** Empty as long as nobody may send there. */
  address: string;
  /** What the code says where that is more than the address. */
  qrText?: string;
  isLoading?: boolean;
  qrSize?: number;
  /** In place of the address. */
  whenMissing: string;
  /** What leaves the app as a picture. */
  picture: Ref<Svg>;
};

/** An address for others to scan, and for the user to copy. */
export function ReceiveCard({
  coin,
  address,
  qrText = address,
  isLoading,
  qrSize = QR_SIZE,
  whenMissing,
  picture,
  title,
  notes = [],
}: ReceiveCardProps) {
  const { colorScheme } = useColorMode();
  const shown = truncateWalletAddress(address, 60, 30);
  return (
    <View style={styles.place}>
      {/* Devices hand a drawing over only once they have drawn it: so it lies hidden behind the card. */}
      {address !== "" && (
        <View aria-hidden style={styles.behind}>
          <ReceivePicture
            ref={picture}
            coin={coin}
            qrValue={qrText}
            addressText={shown}
            title={title}
            notes={notes}
          />
        </View>
      )}
      <View style={[styles.card, { backgroundColor: colorScheme.background }]}>
        <CoinFace coin={coin} size={title ? 32 : 48} />
        {title && (
          <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
            {title}
          </Text>
        )}
        <View style={styles.frame}>
          <GradientFill colors={[AppColors.gradientBlueStart, AppColors.gradientBlueEnd]} />
          <View style={styles.white}>
            <QRCodeView value={address && qrText} size={qrSize} isLoading={isLoading} />
          </View>
        </View>
        {address === "" ? (
          <Text variant="body" style={styles.missing}>
            {whenMissing}
          </Text>
        ) : (
          <CopyableAddress value={address} style={styles.address}>
            <HighlightedAddress
              address={shown}
              numberOfLines={4}
              style={[styles.addressText, { color: colorScheme.lightestGray }]}
            />
          </CopyableAddress>
        )}
        {notes.map((note) => (
          <Text key={note} style={[styles.note, { color: colorScheme.warningText }]}>
            {note}
          </Text>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { width: "100%", maxWidth: 360 },
  behind: { ...StyleSheet.absoluteFill, alignItems: "center", overflow: "hidden" },
  card: { alignItems: "center", gap: 16, paddingVertical: 8 },
  frame: { overflow: "hidden", padding: 3, borderRadius: RADIUS.dialog },
  white: { padding: 8, borderRadius: RADIUS.dialog - 3, backgroundColor: "#FFFFFF" },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 22, textAlign: "center" },
  note: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18, textAlign: "center" },
  missing: { maxWidth: 320, minHeight: 44, textAlign: "center" },
  address: { width: "100%" },
  // An address without a blank would not shrink by itself.
  addressText: { flex: 1, minWidth: 0, fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
});
