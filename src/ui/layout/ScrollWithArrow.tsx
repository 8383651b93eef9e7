import { useState, type ReactNode } from "react";
import { ScrollView, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "../icons/LineIcon";

/** The arrow only shows if more than this is hidden. Anything less is just the padding below the last line. */
const MIN_HIDDEN_HEIGHT = 12;

type Props = {
  /** Limits the height. */
  style?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** As tall as its content. Scrolls if that doesn't fit, with an arrow while there's more below. */
export function ScrollWithArrow({ style, contentStyle, children }: Props) {
  const { colorScheme } = useColorMode();
  const [visibleHeight, setVisibleHeight] = useState(0);
  const [contentHeight, setContentHeight] = useState(0);
  const [offset, setOffset] = useState(0);
  return (
    <View style={[styles.frame, style]}>
      <ScrollView
        // Lets users scroll with the keyboard.
        tabIndex={contentHeight > visibleHeight ? 0 : undefined}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={contentStyle}
        scrollEventThrottle={100}
        onLayout={({ nativeEvent }) => setVisibleHeight(nativeEvent.layout.height)}
        onContentSizeChange={(_, next) => setContentHeight(next)}
        onScroll={({ nativeEvent }) => setOffset(nativeEvent.contentOffset.y)}
      >
        {children}
      </ScrollView>
      {contentHeight - visibleHeight - offset > MIN_HIDDEN_HEIGHT && (
        <View testID="goes-on" style={styles.more}>
          <View
            style={[
              styles.arrow,
              { backgroundColor: colorScheme.bgModal, borderColor: colorScheme.primary },
            ]}
          >
            <LineIcon name="arrowDown" size={20} color={colorScheme.primary} />
          </View>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { flexGrow: 0, flexShrink: 1 },
  more: { position: "absolute", bottom: 4, end: 8, pointerEvents: "none" },
  arrow: { padding: 6, borderWidth: 1, borderRadius: 16 },
});
