/*
 * Shows a remote image over a pulsing placeholder. Image.getSize sets the frame's shape, while the
 * rendered image's own load event moves the state from loading to loaded. The fade then runs and
 * ends in shown, which removes the placeholder. A failure of either request hides the whole
 * component.
 */
import { useEffect, useState } from "react";
import { Animated, Image, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { useReducedMotion } from "@/ui/motion/useReducedMotion";

/**
 * Used until the real size is known, so a frame 320 wide starts out 180 high.
 */
const FALLBACK_IMAGE_ASPECT_RATIO = 16 / 9;
const PULSE_MS = 700;
const FADE_MS = 200;

/** Reserves its space while the image loads, and disappears if that fails. */
export function AnnouncementImage({ uri }: { uri: string }) {
  const { colorScheme } = useColorMode();
  const isMotionReduced = useReducedMotion();
  const [aspectRatio, setAspectRatio] = useState(FALLBACK_IMAGE_ASPECT_RATIO);
  const [state, setState] = useState<"loading" | "loaded" | "shown" | "failed">("loading");
  const [opacity] = useState(() => new Animated.Value(0));
  const [pulse] = useState(() => new Animated.Value(1));

  // The flag makes a late answer for a previous uri, or after unmounting, have no effect.
  useEffect(() => {
    let wanted = true;
    Image.getSize(
      uri,
      (width, height) => {
        // A zero height would make the ratio infinite or NaN, so such sizes keep the current one.
        if (wanted && width > 0 && height > 0) setAspectRatio(width / height);
      },
      () => wanted && setState("failed"),
    );
    return () => {
      wanted = false;
    };
  }, [uri]);

  // Includes loaded, so the placeholder stays behind the image during the fade.
  const isWaiting = state === "loading" || state === "loaded";
  useEffect(() => {
    if (!isWaiting || isMotionReduced) return;
    const beat = (toValue: number) =>
      Animated.timing(pulse, { toValue, duration: PULSE_MS, useNativeDriver: nativeDriver });
    const beats = Animated.loop(Animated.sequence([beat(0.45), beat(1)]));
    beats.start();
    return () => beats.stop();
  }, [isWaiting, isMotionReduced, pulse]);

  useEffect(() => {
    if (state !== "loaded") return;
    const fade = Animated.timing(opacity, {
      toValue: 1,
      duration: isMotionReduced ? 0 : FADE_MS,
      useNativeDriver: nativeDriver,
    });
    // A stopped animation reports finished as false, so cleanup can't move the state to shown.
    // With reduced motion the duration is 0, but the same path is taken.
    fade.start(({ finished }) => finished && setState("shown"));
    return () => fade.stop();
  }, [state, isMotionReduced, opacity]);

  if (state === "failed") return null;
  return (
    <View style={[styles.frame, { aspectRatio }]} aria-hidden>
      {isWaiting && (
        <Animated.View
          style={[styles.fill, { backgroundColor: colorScheme.darkerGray, opacity: pulse }]}
        />
      )}
      <Animated.Image
        source={{ uri }}
        resizeMode="cover"
        style={[styles.fill, { opacity }]}
        onLoad={() => setState((now) => (now === "loading" ? "loaded" : now))}
        onError={() => setState("failed")}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { width: "100%", borderRadius: 12, overflow: "hidden" },
  fill: StyleSheet.absoluteFill,
});
