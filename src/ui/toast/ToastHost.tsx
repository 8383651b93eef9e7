import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { useToastStore } from "@/base/toast/toast";
import { PAYMENT_SHIELD_MS, Shield, SHIELD_MS } from "../layer/Shield";
import { nativeDriver } from "../motion/nativeDriver";
import { toastConfig } from "./toastConfig";

const FADE_MS = 180;
const EDGE = 16;

/**
 * Shows the newest toast above whatever comes before this component in the tree. Touches outside the toast pass
 * through. While it closes, it stays in place and absorbs taps until there have been none for a while. Otherwise, users
 * who keep tapping "Close" could press a button under the toast, such as one that pays. If they never touched the toast,
 * they probably mean that button, so it's free sooner.
 */
export function ToastHost() {
  const current = useToastStore((state) => state.current);
  const [drawn, setDrawn] = useState(current);
  /** The user touched the toast while it was open. */
  const [isTouched, setIsTouched] = useState(false);
  const [shown] = useState(() => new Animated.Value(0));
  const insets = useSafeAreaInsets();
  if (current && current !== drawn) {
    setDrawn(current);
    setIsTouched(false);
  }

  const shieldMs = isTouched ? PAYMENT_SHIELD_MS : SHIELD_MS;
  // The toast fades out while it absorbs taps, so that users see when they can press what's below it.
  const fadeMs = current ? FADE_MS : shieldMs;
  useEffect(() => {
    const fade = Animated.timing(shown, {
      toValue: current ? 1 : 0,
      duration: fadeMs,
      useNativeDriver: nativeDriver,
    });
    fade.start();
    return () => fade.stop();
  }, [current, fadeMs, shown]);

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
      <View
        onStartShouldSetResponderCapture={() => {
          if (current) setIsTouched(true);
          return false;
        }}
        style={styles.toast}
      >
        <Content text1={drawn.text1} text2={drawn.text2} />
        {!current && <Shield ms={shieldMs} onGone={() => setDrawn(undefined)} />}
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
