import { Fragment } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Text } from "@/ui/text/Text";
import type { RemitIntentPhase } from "./intentPhase";

const CAPTIONS = ["intent.stepDeposit", "intent.stepDetected", "intent.stepSent"] as const;
const STEP_OF: Partial<Record<RemitIntentPhase, number>> = { depositDetected: 1, sent: 2 };

/** Shows how far along a remittance is. */
export function IntentSteps({ phase }: { phase: RemitIntentPhase }) {
  const { t } = useTranslation("remit");
  const { colorScheme } = useColorMode();
  const current = STEP_OF[phase] ?? 0;
  const { primary, grayPrimary, lightestGray, inputBorder } = colorScheme;
  return (
    <View role="list" style={styles.steps}>
      {CAPTIONS.map((caption, index) => {
        const isReached = index <= current;
        const isCurrent = index === current;
        return (
          <Fragment key={caption}>
            {index > 0 && (
              <View style={[styles.line, { backgroundColor: isReached ? primary : inputBorder }]} />
            )}
            <View role="listitem" aria-current={isCurrent ? "step" : undefined} style={styles.step}>
              <View
                style={[
                  styles.dot,
                  { borderColor: isReached ? primary : inputBorder },
                  isReached && { backgroundColor: primary },
                ]}
              >
                {index < current ? (
                  <LineIcon name="check" size={16} color={AppColors.white} strokeWidth={2.4} />
                ) : (
                  <Text
                    style={[styles.number, { color: isCurrent ? AppColors.white : grayPrimary }]}
                  >
                    {index + 1}
                  </Text>
                )}
              </View>
              <Text
                numberOfLines={1}
                style={[styles.caption, isCurrent && { color: lightestGray }]}
              >
                {t(caption)}
              </Text>
            </View>
          </Fragment>
        );
      })}
    </View>
  );
}

const DOT = 28;

const styles = StyleSheet.create({
  steps: { flexDirection: "row", alignItems: "flex-start" },
  line: { flex: 1, height: 2, marginTop: DOT / 2 - 1 },
  step: { alignItems: "center", gap: 6, minWidth: 64 },
  dot: {
    width: DOT,
    height: DOT,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderRadius: DOT / 2,
  },
  number: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
  caption: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 16 },
});
