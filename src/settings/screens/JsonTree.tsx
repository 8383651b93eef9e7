/*
 * Renders a parsed JSON value as a tree that recurses into itself: a scalar or an empty container
 * becomes one line of text, and a value with members becomes a pressable row with those members
 * nested below. Each branch keeps its own open state. Children are mounted only while their parent
 * is open, so closing a branch also discards the open state of everything inside it.
 */
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

type Props = { name?: string; value: unknown };

/**
 * Empty objects and lists don't count as branches, so `{}` and `[]` are printed as plain text
 * without an arrow to press.
 */
const isBranch = (value: unknown): value is object =>
  typeof value === "object" && value !== null && Object.keys(value).length > 0;

/** Shows a parsed JSON value. Objects and lists are collapsed until the user opens them. */
export function JsonTree({ name, value }: Props) {
  const { colorScheme } = useColorMode();
  const [isOpen, setIsOpen] = useState(false);
  const label = name === undefined ? "" : `${name}: `;

  if (!isBranch(value)) {
    return (
      <Text style={styles.text}>
        {label}
        <Text style={[styles.text, { color: colorScheme.lightestGray }]}>
          {JSON.stringify(value)}
        </Text>
      </Text>
    );
  }

  const members = Object.entries(value);
  // A list shows its length, such as `[3]`, and an object shows its keys, such as `{ id, name }`.
  // The row cuts this to one line.
  const names = Array.isArray(value)
    ? `[${members.length}]`
    : `{ ${Object.keys(value).join(", ")} }`;
  return (
    <View>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        style={({ pressed }) => [styles.branch, pressed && styles.pressed]}
      >
        <LineIcon
          name={isOpen ? "chevronDown" : "chevronRight"}
          size={14}
          color={colorScheme.text}
        />
        <Text numberOfLines={1} style={[styles.text, styles.names]}>
          {label}
          {names}
        </Text>
      </Pressable>
      {isOpen && (
        <View style={[styles.members, { borderLeftColor: colorScheme.modalDivider }]}>
          {members.map(([key, member]) => (
            <JsonTree key={key} name={key} value={member} />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  text: { fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
  branch: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: TOUCH_SIZE },
  names: { flexShrink: 1 },
  pressed: { opacity: 0.6 },
  members: { marginLeft: 6, paddingLeft: 12, paddingBottom: 8, gap: 6, borderLeftWidth: 1 },
});
