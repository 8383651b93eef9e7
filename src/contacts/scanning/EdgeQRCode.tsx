import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";

const SIZE = 32;
const LINE = 2;
const RADIUS = 20;

const EDGES = {
  topLeft: { top: 0, left: 0, borderTopWidth: LINE, borderLeftWidth: LINE },
  topRight: { top: 0, right: 0, borderTopWidth: LINE, borderRightWidth: LINE },
  bottomLeft: { bottom: 0, left: 0, borderBottomWidth: LINE, borderLeftWidth: LINE },
  bottomRight: { bottom: 0, right: 0, borderBottomWidth: LINE, borderRightWidth: LINE },
};
const ROUNDED = {
  topLeft: { borderTopLeftRadius: RADIUS },
  topRight: { borderTopRightRadius: RADIUS },
  bottomLeft: { borderBottomLeftRadius: RADIUS },
  bottomRight: { borderBottomRightRadius: RADIUS },
};

/** One corner of the frame in the scanner's viewfinder. */
export const EdgeQRCode = ({ position }: { position: keyof typeof EDGES }) => (
  <View style={[styles.edge, EDGES[position], ROUNDED[position]]} />
);

const styles = StyleSheet.create({
  edge: { position: "absolute", width: SIZE, height: SIZE, borderColor: AppColors.white },
});
