import { StyleSheet, Text } from "react-native";

/** Invisible text inside a button. It tells screen readers what the button does. */
export const SpokenText = ({ children }: { children: string }) => (
  <Text style={styles.unseen}>{children}</Text>
);

const styles = StyleSheet.create({
  unseen: { position: "absolute", width: 1, height: 1, overflow: "hidden", opacity: 0 },
});
