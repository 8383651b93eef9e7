import type { ReactNode } from "react";
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { RADIUS } from "@/ui/measures/measures";
import { LinedRows } from "@/ui/layout/LinedRows";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { useStateColors } from "@/ui/text/stateColors";
import {
  SWAP_RISK_LEVEL_SCHEDULE,
  type RiskFeeScheduleRow,
  type RiskNotice,
  type SwapRiskLevel,
} from "../relay/riskFee";

const AMBER = "#F5A524";

type FrameProps = { visible: boolean; label: string; onClose: () => void; children: ReactNode };

/** A card over the dimmed screen. */
function Frame({ visible, label, onClose, children }: FrameProps) {
  const { t } = useTranslation("otherAssets");
  const { colorMode, colorScheme } = useColorMode();
  return (
    <CustomModalWithAnimation
      visible={visible}
      label={label}
      onRequestClose={onClose}
      style={styles.backdrop}
    >
      <View style={styles.place}>
        <Pressable aria-hidden tabIndex={-1} onPress={onClose} style={StyleSheet.absoluteFill} />
        <View style={[styles.card, { backgroundColor: colorScheme.bgModal }]}>
          <ScrollView contentContainerStyle={styles.content}>{children}</ScrollView>
          <View style={styles.close}>
            <IconTouch aria-label={t("swap.dismissAction")} onPress={onClose}>
              <LineIcon name="close" size={20} color={summaryColors[colorMode].text} />
            </IconTouch>
          </View>
        </View>
      </View>
    </CustomModalWithAnimation>
  );
}

type ScheduleProps = { visible: boolean; onClose: () => void; rows: readonly RiskFeeScheduleRow[] };

/** What the relay charges for each risk level. */
export function RiskFeeScheduleModal({ visible, onClose, rows }: ScheduleProps) {
  const { t } = useTranslation("otherAssets");
  const { line, strong, text } = summaryColors[useColorMode().colorMode];
  return (
    <Frame visible={visible} label={t("swap.riskSchedule.rate")} onClose={onClose}>
      <View style={styles.table}>
        <LinedRows lineStyle={{ backgroundColor: line }}>
          <View style={styles.row}>
            <Text variant="body" style={[styles.small, { color: text }]}>
              {t("swap.riskSchedule.level")}
            </Text>
            <Text variant="body" style={[styles.small, { color: text }]}>
              {t("swap.riskSchedule.rate")}
            </Text>
          </View>
          {rows.map(({ level, rate }) => {
            const { color, textKey } = SWAP_RISK_LEVEL_SCHEDULE[level];
            return (
              <View key={level} style={styles.row}>
                <Text variant="body" style={[styles.strong, { color }]}>
                  {t(textKey)}
                </Text>
                <Text variant="body" style={[styles.strong, { color: strong }]}>
                  {rate}
                </Text>
              </View>
            );
          })}
        </LinedRows>
      </View>
    </Frame>
  );
}

type NoticeProps = {
  visible: boolean;
  notice: RiskNotice;
  level: SwapRiskLevel | undefined;
  score: number | undefined;
  amount: string;
  /** Of the token that the user receives. */
  symbol: string;
  onClose: () => void;
  onContinue: () => void;
  continueDisabled: boolean;
};

/** Shown before the final confirmation of a payment from a flagged wallet. */
export function RiskFundsNoticeModal({
  visible,
  notice,
  level,
  score,
  amount,
  symbol,
  onClose,
  onContinue,
  continueDisabled,
}: NoticeProps) {
  const { t } = useTranslation("otherAssets");
  const { colorMode } = useColorMode();
  const { line, strong, text } = summaryColors[colorMode];
  const isWaived = notice === "first_time_waived";
  const green = colorMode === "light" ? "#15764C" : "#3DDC84";
  const amber = useStateColors().warning;
  const badge =
    colorMode === "light"
      ? { color: "#9A5B00", backgroundColor: "#FFF3E0" }
      : { color: "#F0B45A", backgroundColor: "#3A2A12" };
  const charge = t("swap.riskNotice.thisCharge", { amount });
  const [before = charge, ...after] = charge.split(amount);
  return (
    <Frame visible={visible} label={t("swap.riskNotice.title")} onClose={onClose}>
      <View style={styles.shield}>
        <LineIcon name="shield" size={30} color={AMBER} />
      </View>
      <Text variant="body" role="heading" style={[styles.title, { color: strong }]}>
        {t("swap.riskNotice.title")}
      </Text>
      <Text variant="body" style={[styles.center, { color: text }]}>
        {t("swap.riskNotice.body")}
      </Text>
      {level && (
        <Text variant="body" style={[styles.badge, badge]}>
          {t(SWAP_RISK_LEVEL_SCHEDULE[level].textKey)}
          {score === undefined ? "" : ` (${score}/100)`}
        </Text>
      )}
      <View style={[styles.advice, { borderColor: line }]}>
        <LineIcon name="info" size={16} color={text} />
        <Text variant="body" style={[styles.note, { color: text }]}>
          {t("swap.riskNotice.advice", { symbol })}
        </Text>
      </View>
      <View style={styles.table}>
        <LinedRows lineStyle={{ backgroundColor: line }}>
          <Note icon="checkCircle" color={green} title={t("swap.riskNotice.firstTitle")}>
            <Text variant="body" style={{ color: green }}>
              {t(isWaived ? "swap.riskNotice.firstCovered" : "swap.riskNotice.waivedBody")}
            </Text>
          </Note>
          <Note
            icon="alertCircle"
            color={AMBER}
            title={t(isWaived ? "swap.riskNotice.laterTitle" : "swap.riskNotice.thisTitle")}
          >
            <Text variant="body" style={{ color: text }}>
              {isWaived ? (
                t("swap.riskNotice.laterCharge")
              ) : (
                <>
                  {before}
                  {after.length > 0 && (
                    <Text style={[styles.charged, { color: amber }]}>{amount}</Text>
                  )}
                  {after.join(amount)}
                </>
              )}
            </Text>
          </Note>
        </LinedRows>
      </View>
      <Button disabled={continueDisabled} onPress={onContinue}>
        {t("common:continue")}
      </Button>
    </Frame>
  );
}

type NoteProps = { icon: LineIconName; color: string; title: string; children: ReactNode };

function Note({ icon, color, title, children }: NoteProps) {
  const { strong } = summaryColors[useColorMode().colorMode];
  return (
    <View style={styles.noteRow}>
      <LineIcon name={icon} size={18} color={color} />
      <View style={styles.note}>
        <Text variant="body" style={[styles.strong, { color: strong }]}>
          {title}
        </Text>
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  backdrop: { backgroundColor: "rgba(0, 0, 0, 0.45)" },
  place: { flex: 1, alignItems: "center", justifyContent: "center", padding: 20 },
  card: { width: "100%", maxWidth: 400, maxHeight: "100%", borderRadius: RADIUS.dialog },
  content: { padding: 20, paddingTop: 44, gap: 14 },
  close: { position: "absolute", top: 4, right: 4 },
  table: { gap: 0 },
  row: { flexDirection: "row", justifyContent: "space-between", gap: 12, paddingVertical: 12 },
  small: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18 },
  strong: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  shield: {
    alignSelf: "center",
    width: 60,
    height: 60,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 30,
    backgroundColor: "rgba(245, 165, 36, 0.14)",
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26, textAlign: "center" },
  center: { fontSize: 14, lineHeight: 20, textAlign: "center" },
  badge: {
    alignSelf: "center",
    paddingHorizontal: 12,
    paddingVertical: 4,
    overflow: "hidden",
    borderRadius: 12,
    fontFamily: "Manrope_600",
    fontSize: 13,
    lineHeight: 18,
  },
  advice: {
    flexDirection: "row",
    gap: 8,
    padding: 12,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  note: { flex: 1, gap: 2, fontSize: 13, lineHeight: 18 },
  noteRow: { flexDirection: "row", gap: 10, paddingVertical: 12 },
  charged: { fontFamily: "Manrope_Bold" },
});
