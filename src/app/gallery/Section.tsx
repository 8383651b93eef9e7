/*
 * Gives the gallery's pages their common layout: `Sections` is the scrolling column, and each
 * `Section` in it puts a caption above its samples. The gaps are set here, so samples need no
 * outer margins.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

export const Sections = ({ children }: { children: ReactNode }) => (
  <ScrollView contentContainerStyle={styles.page}>{children}</ScrollView>
);

export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.section}>
    <Text variant="caption">{title}</Text>
    {children}
  </View>
);

const styles = StyleSheet.create({
  page: { padding: SCREEN_PADDING, gap: 24 },
  section: { gap: 12 },
});
