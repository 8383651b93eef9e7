import type { ReactNode } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { THRESHOLD_HEIGHT_DEVICE } from "@/base/config/constants";
import { Button } from "../buttons/Button";
import { PAGE_COLUMN, SCREEN_PADDING } from "../measures/measures";
import { useBottomCtaPadding } from "./useBottomCtaPadding";

type Props = {
  label: string;
  canSubmit: boolean;
  isSubmitting: boolean;
  onPress: () => void;
  /** Above the button, so that it's visible on small phones. */
  note?: ReactNode;
};

/** The button that submits a form or an order, at the bottom of the screen below the scrolling content. */
export function TradeSubmitFooter({ label, canSubmit, isSubmitting, onPress, note }: Props) {
  const paddingBottom = useBottomCtaPadding();
  const isShortScreen = useWindowDimensions().height < THRESHOLD_HEIGHT_DEVICE;
  return (
    <View style={[styles.footer, isShortScreen && styles.lowFooter, { paddingBottom }]}>
      {note}
      <Button
        color={canSubmit || isSubmitting ? "primary" : "dark"}
        disabled={!canSubmit}
        loading={isSubmitting}
        onPress={onPress}
        style={styles.button}
      >
        {label}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({
  footer: { ...PAGE_COLUMN, paddingHorizontal: SCREEN_PADDING, paddingTop: 12, gap: 12 },
  lowFooter: { paddingTop: 10 },
  button: { minHeight: 48 },
});
