import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import { Card } from "./Card";
import { formatDurationFull, NOTHING } from "./format";
import { isLowHashrate } from "./hashrate";
import { miningColors } from "./miningColors";

type Props = {
  name: string;
  ip: string;
  onlineMs: number;
  /** As formatted by the pool. */
  hashrate: string;
  lowHashrateGhsThreshold: number;
};

export function WorkerRow({ name, ip, onlineMs, hashrate, lowHashrateGhsThreshold }: Props) {
  const { t } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  const { line, low, failure } = miningColors[colorMode];
  const isLow = isLowHashrate(hashrate, lowHashrateGhsThreshold);
  const strong = { color: colorScheme.lightestGray };
  return (
    <Card style={[styles.card, isLow && { backgroundColor: low }]}>
      <View style={styles.head}>
        <View style={[styles.icon, isLow && styles.lowIcon]}>
          <LineIcon name="mining" size={20} color={isLow ? AppColors.white : colorScheme.primary} />
        </View>
        <View style={styles.names}>
          <Text style={[styles.name, strong]}>{name}</Text>
          <Text style={styles.ip}>{ip}</Text>
        </View>
        {isLow && (
          <View style={styles.chip}>
            <LineIcon name="alert" size={12} color={AppColors.white} />
            <Text style={styles.chipText}>{t("workers.lowHashrate")}</Text>
          </View>
        )}
      </View>
      <View style={[styles.line, { backgroundColor: line }]} />
      <View style={styles.figures}>
        <View>
          <Text style={styles.label}>{t("workers.hashrate")}</Text>
          <Text style={[styles.figure, strong, isLow && { color: failure }]}>
            {hashrate || NOTHING}
          </Text>
        </View>
        <View style={styles.atEnd}>
          <Text style={styles.label}>{t("workers.uptime")}</Text>
          <Text style={[styles.figure, strong]}>{formatDurationFull(onlineMs)}</Text>
        </View>
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12, marginBottom: 10 },
  head: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 12 },
  icon: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 20,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  lowIcon: { backgroundColor: AppColors.error },
  names: { flex: 1, minWidth: 180 },
  // Never cut off, since miners of the same profile may differ only at the end of their names.
  name: {
    fontFamily: "SpaceGrotesk_500",
    fontSize: 15,
    lineHeight: 20,
    overflowWrap: "anywhere",
  } as object,
  ip: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 16 },
  // Moves below the name if both don't fit on one line.
  chip: {
    marginLeft: "auto",
    flexDirection: "row",
    alignItems: "center",
    gap: 4,
    paddingVertical: 4,
    paddingHorizontal: 8,
    borderRadius: 8,
    backgroundColor: AppColors.error,
  },
  chipText: { color: AppColors.white, fontFamily: "Manrope_600", fontSize: 11, lineHeight: 14 },
  line: { height: StyleSheet.hairlineWidth },
  figures: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  atEnd: { alignItems: "flex-end" },
  label: {
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  figure: { fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 22 },
});
