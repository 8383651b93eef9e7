import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Button } from "../buttons/Button";
import { OutlinedButton } from "../buttons/OutlinedButton";
import { useButtonPair } from "../buttons/useButtonPair";
import { Dialog } from "../layer/Dialog";
import { Text } from "../text/Text";
import type { ConfirmOptions } from "./confirmContext";

type Props = ConfirmOptions & {
  visible: boolean;
  onCancel: () => void;
  onConfirm: () => void;
  confirmDisabled?: boolean;
};

/** A yes-or-no question. Without `cancelText` it's a notice, and a tap outside it confirms. */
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
  confirmDisabled,
}: Props) {
  const { colorScheme } = useColorMode();
  const pair = useButtonPair();
  const dismiss = cancelText ? onCancel : onConfirm;
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onCancel}
      onPressOutside={mustAnswer ? undefined : dismiss}
      cardStyle={styles.card}
      buttons={
        <View style={pair.row}>
          {cancelText ? (
            <OutlinedButton frame="neutral" style={pair.button} onPress={onCancel}>
              {cancelText}
            </OutlinedButton>
          ) : null}
          <Button
            color={destructive ? "danger" : "primary"}
            style={pair.button}
            disabled={confirmDisabled}
            onPress={onConfirm}
          >
            {confirmText}
          </Button>
        </View>
      }
    >
      <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title}
      </Text>
      {message ? <Text variant="body">{message}</Text> : null}
    </Dialog>
  );
}

const styles = StyleSheet.create({
  card: { maxWidth: 340 },
  title: { textAlign: "center" },
});
