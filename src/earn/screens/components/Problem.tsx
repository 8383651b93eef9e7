import { StyleSheet } from "react-native";
import { RED } from "./tradeTheme";
import { TradeText } from "./TradeText";

/** What went wrong, or what keeps the user from continuing. */
export const Problem = ({ children }: { children: string }) => (
  <TradeText role="alert" style={styles.problem}>
    {children}
  </TradeText>
);

const styles = StyleSheet.create({
  problem: { color: RED, backgroundColor: `${RED}1A`, padding: 10, borderRadius: 10 },
});
