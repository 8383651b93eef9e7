import { useEffect, useState, type ReactNode } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { WarningSign } from "@/ui/loading/resultIcons";
import { RADIUS } from "@/ui/measures/measures";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { summaryColors } from "@/ui/summary/summaryColors";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { sentGroupsOf, type ConsolidationRound } from "../manual/consolidationProgress";

export type ConsolidationView =
  | "checking"
  | "ready"
  | "consolidating"
  | "paused"
  | "completed"
  | "error";

type Texts = { title: PathIn<"wallet">; description?: PathIn<"wallet"> };

const TEXTS: Record<ConsolidationView | "nothingToDo", Texts> = {
  checking: {
    title: "utxoConsolidation.checking",
    description: "utxoConsolidation.checkingDescription",
  },
  ready: {
    title: "utxoConsolidation.readyTitle",
    description: "utxoConsolidation.readyDescription",
  },
  consolidating: { title: "utxoConsolidation.consolidating" },
  paused: {
    title: "utxoConsolidation.pausedTitle",
    description: "utxoConsolidation.pausedDescription",
  },
  completed: {
    title: "utxoConsolidation.consolidationComplete",
    description: "utxoConsolidation.consolidationCompleteDescription",
  },
  nothingToDo: {
    title: "utxoConsolidation.noConsolidationNeeded",
    description: "utxoConsolidation.noConsolidationDescription",
  },
  error: { title: "utxoConsolidation.error" },
};

type Props = { view: ConsolidationView; rounds: readonly ConsolidationRound[] };

export function ConsolidationCard({ view, rounds }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const groups = sentGroupsOf(rounds);
  const hasMerged = view === "completed" && groups > 0;
  const isInProgress = view === "consolidating" || view === "paused";
  const { title, description } = TEXTS[view === "completed" && !hasMerged ? "nothingToDo" : view];
  return (
    <SummaryCard>
      <View style={styles.card} aria-live="polite">
        <View style={styles.picture}>{pictureOf(view, hasMerged)}</View>
        <Text
          role="heading"
          variant="h3"
          style={[styles.centred, { color: colorScheme.lightestGray }]}
        >
          {t(title)}
        </Text>
        {description && (
          <Text variant="body" style={styles.centred}>
            {t(description, { groups })}
          </Text>
        )}
      </View>
      {(isInProgress || hasMerged) && (
        <View style={styles.rounds}>
          {rounds.map((round, index) => (
            <RoundProgressBar
              key={round.roundNumber}
              round={round}
              isActive={isInProgress && index === rounds.length - 1}
            />
          ))}
        </View>
      )}
      {view === "consolidating" && rounds.length > 0 && (
        <SummaryRow
          label={t("utxoConsolidation.currentRound")}
          value={t("utxoConsolidation.round", { roundNumber: rounds.length })}
        />
      )}
      {hasMerged && (
        <SummaryRow
          label={t("utxoConsolidation.consolidatedGroups")}
          value={t("utxoConsolidation.aboutGroups", { count: groups })}
        />
      )}
      {hasMerged && (
        <SummaryRow
          label={t("transactionDetails.status")}
          value={t("utxoConsolidation.completed")}
        />
      )}
    </SummaryCard>
  );
}

function pictureOf(view: ConsolidationView, hasMerged: boolean): ReactNode {
  switch (view) {
    case "checking":
    case "consolidating":
      return <LoadingIndicator size="large" />;
    case "paused":
      return <CircleIcon icon="pause" color={AppColors.primary} />;
    case "error":
      return <WarningSign size={64} />;
    default:
      return (
        <CircleIcon icon="check" color={hasMerged ? AppColors.successText : AppColors.primary} />
      );
  }
}

const CircleIcon = ({ icon, color }: { icon: LineIconName; color: string }) => (
  <View style={[styles.sign, { backgroundColor: color }]}>
    <LineIcon name={icon} size={28} color={AppColors.white} strokeWidth={2.4} />
  </View>
);

function RoundProgressBar({ round, isActive }: { round: ConsolidationRound; isActive: boolean }) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const { strong, line } = summaryColors[colorMode];
  const { roundNumber, completedGroups, totalGroups } = round;
  const share = totalGroups > 0 ? completedGroups / totalGroups : 0;
  const [filled] = useState(() => new Animated.Value(share));
  useEffect(() => {
    const fill = Animated.timing(filled, { toValue: share, duration: 300, useNativeDriver: false });
    fill.start();
    return () => fill.stop();
  }, [filled, share]);
  const width = filled.interpolate({ inputRange: [0, 1], outputRange: ["0%", "100%"] });
  return (
    <View
      style={[
        styles.round,
        isActive
          ? { borderColor: colorScheme.primary, backgroundColor: `${colorScheme.primary}1A` }
          : { borderColor: line },
      ]}
    >
      <View style={styles.roundTexts}>
        <Text variant="body" style={{ color: strong }}>
          {t("utxoConsolidation.round", { roundNumber })}
        </Text>
        <Text variant="mono" style={{ color: strong }}>
          {completedGroups}/{totalGroups}
        </Text>
      </View>
      <View
        role="progressbar"
        aria-valuenow={completedGroups}
        aria-valuemax={totalGroups}
        aria-label={t("utxoConsolidation.round", { roundNumber })}
        style={[styles.track, { backgroundColor: line }]}
      >
        <Animated.View style={[styles.fill, { width, backgroundColor: colorScheme.primary }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { alignItems: "center", gap: 8, paddingVertical: 16 },
  picture: { height: 72, justifyContent: "center" },
  centred: { textAlign: "center" },
  sign: {
    width: 56,
    height: 56,
    borderRadius: 28,
    alignItems: "center",
    justifyContent: "center",
  },
  rounds: { gap: 8, paddingVertical: 12 },
  round: { gap: 8, padding: 12, borderWidth: 1, borderRadius: RADIUS.control },
  roundTexts: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  track: { height: 8, borderRadius: 4, overflow: "hidden" },
  fill: { height: "100%", borderRadius: 4 },
});
