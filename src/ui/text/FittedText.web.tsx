import { useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import type { FittedText as Contract } from "./FittedText.types";
import { Text } from "./Text";

/** `offsetWidth` is rounded to whole points. */
const ROUNDING = 1;

/** Browsers don't support `adjustsFontSizeToFit`. Text that fits is only rendered once, which matters in long lists. */
export const FittedText: Contract = ({ style, align = "left", ...rest }) => {
  const place = useRef<View>(null);
  const [shrunk, setShrunk] = useState<{ scale: number; height: number }>();
  // Reads both sizes at the same time. If they came from two layout events, one could be out of date.
  const fit = () => {
    const room = place.current as unknown as HTMLElement | null;
    const line = room?.firstElementChild as HTMLElement | null | undefined;
    // On a covered screen, nothing has a size.
    if (!room?.offsetWidth || !line?.offsetWidth) return;
    const isTooLong = line.offsetWidth > room.offsetWidth + ROUNDING;
    const scale = isTooLong ? room.offsetWidth / line.offsetWidth : 1;
    const height = line.offsetHeight * scale;
    setShrunk((before) => {
      if (scale === 1) return undefined;
      return before?.scale === scale && before.height === height ? before : { scale, height };
    });
  };
  return (
    <View
      ref={place}
      onLayout={fit}
      style={[
        styles.room,
        align === "center" && !shrunk && styles.centred,
        shrunk && { height: shrunk.height },
      ]}
    >
      <Text
        {...rest}
        onLayout={fit}
        style={[style, styles.line, shrunk && { transform: [{ scale: shrunk.scale }] }]}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  room: {
    flexShrink: 1,
    minWidth: 0,
    maxWidth: "100%",
    alignItems: "flex-start",
    // The text's own style decides whether it takes presses or lets them through.
    pointerEvents: "box-none",
  },
  centred: { alignItems: "center" },
  line: {
    flexShrink: 0,
    maxWidth: "none",
    whiteSpace: "pre",
    transformOrigin: "top left",
  } as object,
});
