import type { Ref } from "react";
import { StyleSheet, View } from "react-native";
import type Svg from "react-native-svg";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { CopyableAddress } from "../copy/CopyableAddress";
import { GradientFill } from "../gradient/GradientFill";
import { RADIUS } from "../measures/measures";
import { QRCodeView } from "../qr/QRCodeView";
import { HighlightedAddress } from "../text/HighlightedAddress";
import { Text } from "../text/Text";
import type { Coin } from "../tokens/coin";
import { CoinFace } from "../tokens/CoinFace";
import { type PictureTexts, RECEIVE_FRAME, ReceivePicture } from "./ReceivePicture";

const QR_SIZE = 240;

export type ReceiveCardProps = PictureTexts & {
  coin: Coin;
  /** Empty as long as nobody may send there. */
  address: string;
  /** What the code says where that is more than the address. */
  qrText?: string;
  /** How much of a long address is written out. */
  shownChars?: { start: number; end: number };
  /** The colours around the code. */
  frame?: readonly string[];
  isLoading?: boolean;
  qrSize?: number;
  /** What it lies on, where that is not the page: a dialog, which names the coin itself. */
  ground?: string;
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
  shownChars = { start: 60, end: 30 },
  frame = RECEIVE_FRAME,
  isLoading,
  qrSize = QR_SIZE,
  ground,
  whenMissing,
  picture,
  title,
  notes = [],
}: ReceiveCardProps) {
  const { colorScheme } = useColorMode();
  const shown = truncateWalletAddress(address, shownChars.start, shownChars.end);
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
            frame={frame}
          />
        </View>
      )}
      <View style={[styles.card, { backgroundColor: ground ?? colorScheme.background }]}>
        {!ground && <CoinFace coin={coin} size={48} />}
        <View style={styles.frame}>
          <GradientFill colors={frame} />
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
  note: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18, textAlign: "center" },
  missing: { maxWidth: 320, minHeight: 44, textAlign: "center" },
  address: { width: "100%" },
  // An address without a blank would not shrink by itself.
  addressText: { flex: 1, minWidth: 0, fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
});
