import type { ReactNode } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { ScrollWithArrow } from "./ScrollWithArrow";

const MAX_SHARE_OF_WINDOW = 0.4;

/**
 * Messages above the buttons at the bottom of a page. They scroll if they're too tall, so that they can't push the
 * buttons off the screen. Takes no space without a message.
 */
export function FooterMessages({ children }: { children: ReactNode }) {
  const { height } = useWindowDimensions();
  return (
    <ScrollWithArrow
      style={{ maxHeight: MAX_SHARE_OF_WINDOW * height }}
      contentStyle={styles.messages}
    >
      {children}
      {/* Adds a gap between the last message and the buttons. */}
      <View />
    </ScrollWithArrow>
  );
}

const styles = StyleSheet.create({ messages: { gap: 12 } });
