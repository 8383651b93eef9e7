/*
 * Draws a QR code on a white frame and, when disabled, fades it and lays a nearly opaque cover
 * with a warning sign over it.
 */
import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { QRCodeView } from "@/ui/qr/QRCodeView";

const SIZE = 110;
/**
 * Used as padding around the code, because scanners need a light margin to find its edges. The
 * frame stays white in dark mode for the same reason.
 */
const QUIET_ZONE = 10;

/**
 * The QR code of a payment address, for an external wallet to scan. If `disabled`, it's covered so that no camera can
 * read it.
 */
export const QRCodeGenerator = ({ value, disabled }: { value: string; disabled: boolean }) => (
  <View style={styles.frame}>
    <View style={disabled && styles.faint}>
      <QRCodeView value={value} size={SIZE} />
    </View>
    {disabled && (
      <View testID="qr-disabled" style={styles.cover}>
        <AlertOctagon size={32} />
      </View>
    )}
  </View>
);

export const AlertOctagon = ({ size = 16 }: { size?: number }) => (
  <Svg aria-hidden width={size} height={size} viewBox="0 0 24 24" fill="none">
    <Path
      d="M8 2.5h8L21.5 8v8L16 21.5H8L2.5 16V8zM12 7.5v5.5M12 16.4v.1"
      stroke={AppColors.bgWarningPrimary}
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </Svg>
);

/**
 * Fading and cover add up: a black pixel at opacity 0.2 on white has the value 204, and under 92%
 * white about 251 of 255.
 */
const styles = StyleSheet.create({
  frame: {
    alignSelf: "center",
    padding: QUIET_ZONE,
    borderWidth: 1,
    borderColor: AppColorsLight.border,
    backgroundColor: "#FFFFFF",
  },
  faint: { opacity: 0.2 },
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "rgba(255, 255, 255, 0.92)",
  },
});
