import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { LINES } from "@/ui/icons/lines";
import { Text } from "@/ui/text/Text";
import { Section, Sections } from "../Section";

const NAMES = Object.keys(LINES) as LineIconName[];

export function Icons() {
  const { colorScheme } = useColorMode();
  return (
    <Sections>
      <Section title="LineIcon">
        <View style={styles.icons}>
          {NAMES.map((name) => (
            <View key={name} style={styles.icon}>
              <LineIcon name={name} size={24} color={colorScheme.lightestGray} />
              <Text style={styles.name}>{name}</Text>
            </View>
          ))}
        </View>
      </Section>
    </Sections>
  );
}

const styles = StyleSheet.create({
  icons: { flexDirection: "row", flexWrap: "wrap", rowGap: 16 },
  icon: { width: "25%", alignItems: "center", gap: 6 },
  name: { fontFamily: "Manrope", fontSize: 10 },
});
