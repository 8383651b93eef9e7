import { StyleSheet, Text } from "react-native";

/** Adds invisible text to the name of the button it's in, for what an icon already shows. */
export const SpokenText = ({ children }: { children: string }) => (
  <Text style={styles.unseen}>{children}</Text>
);

const styles = StyleSheet.create({
  unseen: { position: "absolute", width: 1, height: 1, overflow: "hidden", opacity: 0 },
});
