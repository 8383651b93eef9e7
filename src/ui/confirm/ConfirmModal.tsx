import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Button } from "../buttons/Button";
import { OutlinedButton } from "../buttons/OutlinedButton";
import { Dialog } from "../layer/Dialog";
import { Text } from "../text/Text";
import type { ConfirmOptions } from "./confirmContext";

type Props = ConfirmOptions & {
  visible: boolean;
  onCancel: () => void;
  onConfirm: () => void;
};

/** A yes-or-no question; without `cancelText` a notice, which a tap beside it confirms. */
export function ConfirmModal({
  visible,
  title = "",
  message,
  cancelText,
  confirmText = "",
  destructive = false,
  mustAnswer = false,
  onCancel,
  onConfirm,
}: Props) {
  const { colorScheme } = useColorMode();
  const endByItself = cancelText ? onCancel : onConfirm;
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onCancel}
      onPressOutside={mustAnswer ? undefined : endByItself}
      cardStyle={styles.card}
    >
      <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      {message ? (
        <ScrollView style={styles.message}>
          <Text variant="body">{message}</Text>
        </ScrollView>
      ) : null}
      <View style={styles.buttons}>
        {cancelText ? (
          <OutlinedButton frame="neutral" style={styles.button} onPress={onCancel}>
            {cancelText}
          </OutlinedButton>
        ) : null}
        <Button
          color={destructive ? "danger" : "primary"}
          style={styles.button}
          onPress={onConfirm}
        >
          {confirmText}
        </Button>
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: { minWidth: 280, maxWidth: 340, gap: 12 },
  title: { textAlign: "center" },
  // On a low screen a long message scrolls, so that the buttons stay in reach.
  message: { flexGrow: 0, flexShrink: 1 },
  buttons: { flexDirection: "row", gap: 12, marginTop: 8 },
  button: { flex: 1 },
});
