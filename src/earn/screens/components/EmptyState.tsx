import { StyleSheet, View } from "react-native";
import { TradeText } from "./TradeText";

/** Shown in place of a list that is empty or couldn't be loaded. */
export const EmptyState = ({ title, hint }: { title: string; hint?: string }) => (
  <View style={styles.box}>
    <TradeText variant="strong" style={styles.text}>
      {title}
    </TradeText>
    {!!hint && (
      <TradeText tone="grey" style={styles.text}>
        {hint}
      </TradeText>
    )}
  </View>
);

const styles = StyleSheet.create({
  box: { alignItems: "center", gap: 6, padding: 32 },
  text: { textAlign: "center" },
});
