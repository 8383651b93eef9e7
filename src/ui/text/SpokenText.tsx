import { StyleSheet, Text } from "react-native";

/** Belongs to the name of the button that it stands in, and is not seen: its picture says the same. */
export const SpokenText = ({ children }: { children: string }) => (
  <Text style={styles.unseen}>{children}</Text>
);

const styles = StyleSheet.create({
  unseen: { position: "absolute", width: 1, height: 1, overflow: "hidden", opacity: 0 },
});
