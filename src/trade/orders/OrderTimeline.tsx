import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import type { OrderTimelineStep } from "./orderSteps";

/** An order's steps, from top to bottom. */
export function OrderTimeline({ steps }: { steps: readonly OrderTimelineStep[] }) {
  const { ground, line, strong, text, faint } = summaryColors[useColorMode().colorMode];
  const last = steps.at(-1)?.key;
  return (
    <View role="list" style={[styles.card, { backgroundColor: ground, borderColor: line }]}>
      {steps.map(({ key, title, caption, state }) => (
        <View
          key={key}
          role="listitem"
          aria-current={state === "current" ? "step" : undefined}
          style={styles.step}
        >
          <View style={styles.rail}>
            <Dot state={state} />
            {key !== last && <View style={[styles.line, { backgroundColor: line }]} />}
          </View>
          <View style={key !== last && styles.gap}>
            <Text style={[styles.title, { color: state === "todo" ? faint : strong }]}>
              {title}
            </Text>
            {!!caption && <Text style={[styles.caption, { color: text }]}>{caption}</Text>}
          </View>
        </View>
      ))}
    </View>
  );
}

function Dot({ state }: Pick<OrderTimelineStep, "state">) {
  const { faint } = summaryColors[useColorMode().colorMode];
  if (state === "done") {
    return (
      <View style={[styles.dot, styles.done]}>
        <LineIcon name="check" size={10} color={AppColors.white} />
      </View>
    );
  }
  const isCurrent = state === "current";
  return (
    <View style={[styles.dot, { borderColor: isCurrent ? AppColors.primary : faint }]}>
      {isCurrent && <View style={styles.heart} />}
    </View>
  );
}

const DOT = 16;

const styles = StyleSheet.create({
  card: { padding: 16, borderWidth: 1, borderRadius: RADIUS.card },
  step: { flexDirection: "row", gap: 12 },
  rail: { width: DOT, alignItems: "center", paddingTop: 2 },
  dot: {
    width: DOT,
    height: DOT,
    borderWidth: 2,
    borderRadius: DOT / 2,
    alignItems: "center",
    justifyContent: "center",
  },
  done: { borderColor: AppColors.primary, backgroundColor: AppColors.primary },
  heart: { width: 6, height: 6, borderRadius: 3, backgroundColor: AppColors.primary },
  line: { flexGrow: 1, width: 2, minHeight: 14, marginVertical: 2 },
  gap: { paddingBottom: 10 },
  title: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  caption: { fontFamily: "Manrope", fontSize: 12, lineHeight: 17 },
});
