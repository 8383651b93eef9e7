import { StyleSheet, View } from "react-native";
import { Text } from "@/ui/text/Text";

/** In place of a screen about a wallet that doesn't exist. */
export const NoVexaAccount = ({ text }: { text: string }) => (
  <View style={styles.page}>
    <Text variant="body" style={styles.text}>
      {text}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24 },
  text: { textAlign: "center" },
});
