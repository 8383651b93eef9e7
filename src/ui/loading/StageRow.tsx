/*
 * Shows one stage of a payment as a row with a mark, a name, a percentage and a progress bar. The
 * row gets only a status, and `useSendStageAnimation` turns that into movement: it drives one
 * animated value, which sets the bar's width directly and reaches the percentage through a
 * listener. The progress of an active stage is an estimate based on time alone, and only the
 * status `done` fills the bar.
 */
import { useEffect, useRef, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "../icons/LineIcon";
import { RADIUS } from "../measures/measures";
import { useReducedMotion } from "../motion/useReducedMotion";
import { useStateColors } from "../text/stateColors";
import { Text } from "../text/Text";

export type StageRowStatus = "pending" | "active" | "done";

/** No one knows how long a stage takes, so its bar creeps up to this point and waits there until the stage is done. */
const CEILING = 0.92;
/**
 * The time for the whole way from 0 to `CEILING`. A bar that starts further on gets a proportional
 * part of it.
 */
const TO_CEILING_MS = 45_000;
/**
 * Where the bar of an active stage stands still if the user has asked for less motion.
 */
const WITHOUT_MOTION = 0.6;

/** How far the progress bar of a stage has come. */
export function useSendStageAnimation(status: StageRowStatus) {
  const isReduced = useReducedMotion();
  const [value] = useState(() => new Animated.Value(0));
  const [percent, setPercent] = useState(0);
  // The same progress as in `value`, kept in a ref so that the effect below can read it without
  // running again at each step.
  const progress = useRef(0);
  const before = useRef<StageRowStatus>("pending");

  // Has to stay above the effect that sets the value, since effects run in order. Otherwise a row
  // that mounts as active with reduced motion would set its value before anyone listens, and its
  // percentage would stay at 0.
  useEffect(() => {
    const id = value.addListener(({ value: now }) => {
      progress.current = now;
      setPercent(Math.round(now * 100));
    });
    return () => value.removeListener(id);
  }, [value]);

  useEffect(() => {
    // Tells a restart from a mere change of the motion setting. After `done` the bar begins at 0
    // again, while an active bar goes on from where it is.
    const wasDone = before.current === "done";
    before.current = status;
    if (status !== "active") {
      value.setValue(status === "done" ? 1 : 0);
      return undefined;
    }
    // Must come before `progress` is read, because the listener updates the ref during this call.
    if (wasDone) value.setValue(0);
    const from = progress.current;
    if (isReduced) {
      // Never moves the bar back: from 0.3 it jumps to 0.6, but at 0.7 it stays.
      value.setValue(Math.max(from, WITHOUT_MOTION));
      return undefined;
    }
    if (from >= CEILING) return undefined;
    // The shorter duration keeps the speed the same after an interruption. From 0.46, half of the
    // way is left, so it takes 22,500 ms.
    const motion = Animated.timing(value, {
      toValue: CEILING,
      duration: TO_CEILING_MS * (1 - from / CEILING),
      easing: Easing.linear,
      // The native driver can't animate the bar's width.
      useNativeDriver: false,
    });
    motion.start();
    return () => motion.stop();
  }, [status, isReduced, value]);

  // `percent` lags behind a change of status by a render, so the two fixed states don't use it.
  // The limit keeps an active stage at 92 or less even if `percent` still holds 100 from before.
  const pct = { pending: 0, active: Math.min(percent, CEILING * 100), done: 100 }[status];
  const width = value.interpolate({ inputRange: [0, 1], outputRange: ["0%", "100%"] });
  return { pct, width };
}

const DONE = AppColors.successText;

/**
 * The percentage is hidden from screen readers because the progress bar already gives them the
 * same number, along with the label.
 */
export function StageRow({ label, status }: { label: string; status: StageRowStatus }) {
  const { colorScheme } = useColorMode();
  const { pct, width } = useSendStageAnimation(status);
  const { success } = useStateColors();
  const strong = colorScheme.lightestGray;
  const state = {
    pending: {
      frame: colorScheme.borderSubtle,
      name: colorScheme.text,
      number: colorScheme.text,
    },
    active: { frame: "rgba(20, 108, 255, 0.45)", name: strong, number: colorScheme.lightBlue },
    done: { frame: "rgba(103, 164, 33, 0.4)", name: success, number: success },
  }[status];
  return (
    <View
      style={[styles.row, { backgroundColor: colorScheme.darkestGray, borderColor: state.frame }]}
    >
      <View style={styles.head}>
        <Mark status={status} />
        <Text style={[styles.name, { color: state.name }]}>{label}</Text>
        <Text aria-hidden style={[styles.number, { color: state.number }]}>
          {pct}%
        </Text>
      </View>
      <View
        role="progressbar"
        aria-label={label}
        aria-valuenow={pct}
        aria-valuemin={0}
        aria-valuemax={100}
        style={[styles.track, { backgroundColor: colorScheme.darkGray }]}
      >
        <Animated.View
          style={[
            styles.fill,
            { width, backgroundColor: status === "done" ? DONE : colorScheme.primary },
          ]}
        />
      </View>
    </View>
  );
}

/**
 * All three marks have the same size, and the halo is a shadow that takes no space, so the row
 * doesn't move when the status changes.
 */
function Mark({ status }: { status: StageRowStatus }) {
  const { colorScheme } = useColorMode();
  if (status === "done") {
    return (
      <View style={[styles.mark, styles.doneMark]}>
        <LineIcon name="check" size={12} color={AppColors.white} strokeWidth={3.5} />
      </View>
    );
  }
  const isActive = status === "active";
  return (
    <View
      style={[
        styles.mark,
        { borderColor: isActive ? colorScheme.primary : colorScheme.grayPrimary },
        isActive && styles.halo,
      ]}
    >
      {isActive && <View style={[styles.dot, { backgroundColor: colorScheme.primary }]} />}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 12, padding: 14, borderWidth: 1, borderRadius: RADIUS.card },
  head: { flexDirection: "row", alignItems: "center", gap: 10 },
  name: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 15, lineHeight: 20 },
  number: { fontFamily: "IBMPlexMono_500", fontSize: 13, lineHeight: 20 },
  track: { height: 4, borderRadius: 2, overflow: "hidden" },
  fill: { height: 4, borderRadius: 2 },
  mark: {
    width: 20,
    height: 20,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.5,
    borderRadius: 10,
  },
  doneMark: { borderColor: DONE, backgroundColor: DONE },
  halo: { boxShadow: "0 0 0 4px rgba(20, 108, 255, 0.2)" },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
