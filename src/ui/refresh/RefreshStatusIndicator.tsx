import { useEffect, useState } from "react";
import { Animated, StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { LineIcon } from "../icons/LineIcon";
import { nativeDriver } from "../motion/nativeDriver";
import type { RefreshStatus } from "./useRefreshStatus";
import { LoadingIndicator } from "../loading/LoadingIndicator";

const COLORS = {
  dark: { ground: "rgba(255, 255, 255, 0.12)", icon: AppColors.contentSecondary },
  light: { ground: "rgba(0, 0, 0, 0.06)", icon: AppColors.contentTertiary },
};

/** A badge over the top of a list that is being refreshed. Touches pass through it. */
export function RefreshStatusIndicator({ status }: { status: RefreshStatus }) {
  const { colorMode } = useColorMode();
  // Keeps the last status while the badge fades out.
  const [shown, setShown] = useState(status);
  const [opacity] = useState(() => new Animated.Value(0));
  if (status !== "idle" && status !== shown) setShown(status);

  const isIdle = status === "idle";
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: isIdle ? 0 : 1,
      duration: isIdle ? 250 : 150,
      useNativeDriver: nativeDriver,
    });
    fade.start(({ finished }) => finished && isIdle && setShown("idle"));
    return () => fade.stop();
  }, [isIdle, opacity]);

  if (shown === "idle") return null;
  const { ground, icon } = COLORS[colorMode];
  return (
    <Animated.View
      testID={`refresh-${shown}`}
      style={[styles.badge, { backgroundColor: ground, opacity }]}
    >
      {shown === "refreshing" ? (
        <LoadingIndicator size="small" color={icon} />
      ) : (
        <LineIcon name={shown === "success" ? "check" : "close"} size={18} color={icon} />
      )}
    </Animated.View>
  );
}

const SIZE = 32;

const styles = StyleSheet.create({
  badge: {
    position: "absolute",
    top: 8,
    left: "50%",
    marginLeft: -SIZE / 2,
    zIndex: 10,
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: "center",
    justifyContent: "center",
    pointerEvents: "none",
  },
});
