import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useKeyboardCover } from "@/ui/keyboard/useKeyboardCover";
import { Dialog } from "@/ui/layer/Dialog";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  title: string;
  /** Back, Escape. Nothing while it must stay. */
  onClose: () => void;
  /** A tap beside it closes it, too. */
  closesOutside?: boolean;
  children: ReactNode;
  /** Below the content, always in view. */
  buttons: ReactNode;
};

/** A form over the card's screens; on a low screen its content scrolls. */
export function FormDialog({
  visible,
  title,
  onClose,
  closesOutside = false,
  children,
  buttons,
}: Props) {
  const { colorScheme } = useColorMode();
  const keyboard = useKeyboardCover(visible);
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onClose}
      onPressOutside={closesOutside ? onClose : undefined}
      cardStyle={[styles.card, { marginBottom: keyboard }]}
    >
      <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
        {title}
      </Text>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={[styles.scroll, FADING_END]}
        contentContainerStyle={styles.content}
      >
        {children}
      </ScrollView>
      <View style={styles.buttons}>{buttons}</View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: { gap: 16 },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 14, paddingBottom: FADING_END_HEIGHT },
  buttons: { gap: 8 },
});
