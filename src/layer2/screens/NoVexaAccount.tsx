import { StyleSheet, View } from "react-native";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { Text } from "@/ui/text/Text";
import { useVexaStore } from "@/user/layer2/useVexaStore";

/** Shown instead of a screen whose wallet doesn't exist. */
export function NoVexaAccount({ text }: { text: string }) {
  const isLoaded = useHasLoaded(useVexaStore);
  return (
    <View style={styles.page}>
      <Text variant="body" style={styles.text}>
        {isLoaded && text}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24 },
  text: { textAlign: "center" },
});
