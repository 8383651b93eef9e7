import { StyleSheet, Text } from "react-native";

/** Invisible text inside a button. It adds to the button's name what the icon tells sighted users. */
export const SpokenText = ({ children }: { children: string }) => (
  <Text style={styles.unseen}>{children}</Text>
);

const styles = StyleSheet.create({
  unseen: { position: "absolute", width: 1, height: 1, overflow: "hidden", opacity: 0 },
});
