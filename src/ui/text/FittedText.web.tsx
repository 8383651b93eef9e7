import { useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import type { FittedText as Contract } from "./FittedText.types";
import { Text } from "./Text";

/** Browsers don't know `adjustsFontSizeToFit`. A text that fits is drawn once, as in long lists it must be. */
export const FittedText: Contract = ({ style, align = "left", ...rest }) => {
  const sizes = useRef({ room: 0, width: 0, height: 0 });
  const [shrunk, setShrunk] = useState<{ scale: number; height: number }>();
  const measure = (found: Partial<typeof sizes.current>) => {
    const { room, width, height } = Object.assign(sizes.current, found);
    const scale = room > 0 && width > room ? room / width : 1;
    setShrunk((before) => {
      if (scale === 1) return undefined;
      return before?.scale === scale ? before : { scale, height: height * scale };
    });
  };
  return (
    <View
      onLayout={({ nativeEvent }) => measure({ room: nativeEvent.layout.width })}
      style={[
        styles.room,
        align === "center" && !shrunk && styles.centred,
        shrunk && { height: shrunk.height },
      ]}
    >
      <Text
        {...rest}
        onLayout={({ nativeEvent: { layout } }) =>
          measure({ width: layout.width, height: layout.height })
        }
        style={[style, styles.line, shrunk && { transform: [{ scale: shrunk.scale }] }]}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  room: { flexShrink: 1, minWidth: 0, maxWidth: "100%", alignItems: "flex-start" },
  centred: { alignItems: "center" },
  line: {
    flexShrink: 0,
    maxWidth: "none",
    whiteSpace: "pre",
    transformOrigin: "top left",
  } as object,
});
