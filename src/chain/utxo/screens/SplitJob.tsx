import { useNavigation } from "@react-navigation/native";
import { ScrollView, StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import type { PathIn, TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, SCREEN_PADDING } from "@/ui/measures/measures";
import { summaryActionStyle } from "@/ui/summary/drawerStyle";
import { SummaryCard } from "@/ui/summary/SummaryCard";
import { summaryColors } from "@/ui/summary/summaryColors";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import {
  useUtxoSplitJobStore,
  type UtxoSplitJob,
} from "../../payment/outputs/useUtxoSplitJobStore";
import { decimalsFromUnitScale, tokenAmount } from "../../tokens/tokenAmount";
import { utxoSplitPercent } from "../split/splitPlan";

const TITLES: Record<UtxoSplitJob["status"], PathIn<"wallet">> = {
  running: "utxoSplitting.job.title.running",
  complete: "utxoSplitting.job.title.complete",
  partial: "utxoSplitting.job.title.partial",
  failed: "utxoSplitting.job.title.failed",
  stopped: "utxoSplitting.job.title.stopped",
};

const STATES = {
  sending: "utxoSplitting.job.status.sending",
  confirming: "utxoSplitting.job.status.confirming",
  complete: "utxoSplitting.job.status.complete",
  partial: "utxoSplitting.job.status.partial",
  stopped: "utxoSplitting.job.status.stopped",
  gas: "utxoSplitting.job.status.gas",
  rejected: "utxoSplitting.job.status.rejected",
  fees: "own:split.atCeiling",
} satisfies Record<string, PathIn<"wallet"> | TextKey>;

function stateOf({ status, phase, txids, failure }: UtxoSplitJob): keyof typeof STATES {
  // After a failed first attempt, `phase` is already "confirming", but there's nothing to confirm until something was
  // sent.
  if (status === "running") return txids.length === 0 ? "sending" : phase;
  return failure ?? (status === "failed" ? "rejected" : status);
}

/** A split in progress, or how the last one ended. */
export function SplitJob({ job }: { job: UtxoSplitJob }) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { goBack } = useNavigation();
  const bottomPadding = useBottomCtaPadding();
  const { finish, clear } = useUtxoSplitJobStore.getState();
  const { symbol, targetCount, unitScale, minChangeValueSubUnit, txids } = job;
  const isRunning = job.status === "running";
  const lastTxid = txids.at(-1);
  const digits = decimalsFromUnitScale(unitScale) ?? 0;
  const value = amountFormatted(tokenAmount(minChangeValueSubUnit, unitScale), digits, "floor");
  return (
    <View style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <Text role="heading" variant="h2" style={{ color: colorScheme.lightestGray }}>
          {t(TITLES[job.status], { symbol })}
        </Text>
        <SplitProgress job={job} />
        <SummaryCard>
          <SummaryRow label={t("utxoSplitting.asset")} value={symbol} />
          <SummaryRow label={t("utxoSplitting.targetCount")} value={String(targetCount)} />
          <SummaryRow label={t("utxoSplitting.unitValue", { symbol })} value={value} />
          <SummaryRow label={t("utxoSplitting.job.sent")} value={String(txids.length)} />
          {lastTxid && (
            <SummaryRow
              mono
              label={t("utxoSplitting.job.lastTx")}
              value={truncateWalletAddress(lastTxid, 8, 8)}
              copyValue={lastTxid}
            />
          )}
        </SummaryCard>
        {isRunning && <Text variant="body">{t("utxoSplitting.job.background")}</Text>}
      </ScrollView>
      <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
        {isRunning && (
          <Button color="ghost" style={summaryActionStyle.button} onPress={() => finish("stopped")}>
            {t("utxoSplitting.job.stop")}
          </Button>
        )}
        <Button style={summaryActionStyle.button} onPress={isRunning ? goBack : clear}>
          {t("common:done")}
        </Button>
      </View>
    </View>
  );
}

function SplitProgress({ job }: { job: UtxoSplitJob }) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const { line, strong } = summaryColors[colorMode];
  const { status, stages, startCount, currentCount: current, targetCount: target } = job;
  const state = stateOf(job);
  const stage = state === "sending" ? stages + 1 : Math.max(1, stages);
  const percent = utxoSplitPercent(startCount, target, current);
  const backgroundColor = status === "running" ? colorScheme.primary : AppColors.successText;
  const label = t("utxoSplitting.job.progress");
  return (
    <SummaryCard>
      <View style={styles.progress}>
        <View style={styles.labels}>
          <Text variant="body">{label}</Text>
          <Text variant="body" style={{ color: strong }}>
            {t("utxoSplitting.job.count", { current, target })}
          </Text>
        </View>
        <View
          role="progressbar"
          aria-label={label}
          aria-valuenow={percent}
          style={[styles.track, { backgroundColor: line }]}
        >
          <View style={[styles.fill, { width: `${percent}%`, backgroundColor }]} />
        </View>
        <Text variant="body" aria-live="polite">
          {t(STATES[state], { stage, current, target })}
        </Text>
      </View>
    </SummaryCard>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  content: { padding: SCREEN_PADDING, gap: 16 },
  footer: { flexDirection: "row", gap: 12, paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  progress: { gap: 10, paddingVertical: 8 },
  labels: { flexDirection: "row", justifyContent: "space-between", gap: 12 },
  track: { height: 6, borderRadius: 3, overflow: "hidden" },
  fill: { height: "100%", borderRadius: 3 },
});
