import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { useToastStore } from "@/base/toast/toast";
import { PAYMENT_SHIELD_MS, Shield } from "../layer/Shield";
import { nativeDriver } from "../motion/nativeDriver";
import { toastConfig } from "./toastConfig";

const FADE_MS = 180;
const EDGE = 16;

/**
 * Shows the newest toast above whatever comes before this component in the tree. Touches outside the toast pass
 * through. While it closes, it stays in place and absorbs taps until there have been none for a while. Otherwise, users
 * who keep tapping "Close" could press a button under the toast, such as one that pays.
 */
export function ToastHost() {
  const current = useToastStore((state) => state.current);
  const [drawn, setDrawn] = useState(current);
  const [shown] = useState(() => new Animated.Value(0));
  const insets = useSafeAreaInsets();
  if (current && current !== drawn) setDrawn(current);

  useEffect(() => {
    const fade = Animated.timing(shown, {
      toValue: current ? 1 : 0,
      duration: current ? FADE_MS : PAYMENT_SHIELD_MS,
      useNativeDriver: nativeDriver,
    });
    fade.start();
    return () => fade.stop();
  }, [current, shown]);

  if (!drawn) return null;
  const atBottom = drawn.position === "bottom";
  const place = atBottom
    ? // Above the tab bar, or the button at the bottom of a page.
      { bottom: drawn.bottomOffset ?? DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID }
    : { top: drawn.topOffset ?? insets.top + EDGE };
  const from = !current ? 0 : atBottom ? EDGE : -EDGE;
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [from, 0] });
  const Content = toastConfig[drawn.type];
  return (
    <Animated.View
      role="alert"
      accessibilityLiveRegion="polite"
      style={[styles.host, place, { opacity: shown, transform: [{ translateY }] }]}
    >
      <View style={styles.toast}>
        <Content text1={drawn.text1} text2={drawn.text2} />
        {!current && <Shield ms={PAYMENT_SHIELD_MS} onGone={() => setDrawn(undefined)} />}
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  host: {
    position: "absolute",
    left: EDGE,
    right: EDGE,
    alignItems: "center",
    zIndex: 2000,
    pointerEvents: "box-none",
  },
  toast: { width: "100%", maxWidth: 560 },
});
