import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { SvgNorvaneLogoIcon } from "../brand/SvgNorvaneLogoIcon";
import { Text } from "../text/Text";
import { StageRow } from "./StageRow";
import { useShownStage } from "./useShownStage";

export type SendStage = {
  /** Unique within the list. */
  key: string;
  label: string;
  /** The headline while the stage is running. */
  title: string;
};

type Props = {
  stages: readonly SendStage[];
  /** The index of the running stage, or the number of stages once all are done. */
  currentStep: number;
  subtitle: string;
  /** Shown below the stages. Screen readers announce it when it changes. */
  statusMessage?: string;
  tokenIcon?: ReactNode;
  /** Called when all stages have been shown as done. After a retry, it's called again. */
  onAllStagesShown?: () => void;
};

/** Fills its parent with the stages of a payment, each shown long enough to be read. */
export function SendStageProgress({
  stages,
  currentStep,
  subtitle,
  statusMessage,
  tokenIcon = <SvgNorvaneLogoIcon width={44} />,
  onAllStagesShown,
}: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { displayed, isAllDone } = useShownStage({
    list: stages.map(({ key }) => key).join("|"),
    count: stages.length,
    currentStep,
    onAllStagesShown,
  });
  const isSubmitted = isAllDone && stages.length > 1;
  const running = stages[Math.min(displayed, stages.length - 1)];
  return (
    <ScrollView
      style={{ backgroundColor: colorScheme.background }}
      contentContainerStyle={styles.page}
    >
      <View style={styles.icon}>{tokenIcon}</View>
      <View style={styles.texts}>
        <Text
          role="heading"
          accessibilityLiveRegion="polite"
          style={[styles.title, { color: colorScheme.lightestGray }]}
        >
          {isSubmitted ? t("send.transactionSubmitted") : running?.title}
        </Text>
        {/* Keeps its space when it's hidden, so that the stages below don't move. */}
        <Text
          aria-hidden={isSubmitted}
          style={[styles.subtitle, { color: colorScheme.lightestGray }, isSubmitted && styles.gone]}
        >
          {subtitle}
        </Text>
      </View>
      <View style={styles.rows}>
        {stages.map(({ key, label }, index) => (
          <StageRow
            key={key}
            label={label}
            status={index < displayed ? "done" : index === displayed ? "active" : "pending"}
          />
        ))}
      </View>
      {statusMessage !== undefined && (
        <Text
          accessibilityLiveRegion="polite"
          style={[styles.message, { color: colorScheme.grayPrimary }]}
        >
          {statusMessage}
        </Text>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 24,
    paddingVertical: 32,
    gap: 28,
  },
  icon: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 24,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  texts: { alignItems: "center", gap: 8 },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
  subtitle: {
    fontFamily: "Manrope_500",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "center",
    opacity: 0.7,
  },
  gone: { opacity: 0 },
  rows: { width: "100%", maxWidth: 340, gap: 10 },
  message: {
    maxWidth: 340,
    fontFamily: "Manrope_500",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "center",
  },
});
