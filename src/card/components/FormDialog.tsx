import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  title: string;
  /** Called for the back button and Escape. It must do nothing while the dialog has to stay open. */
  onClose: () => void;
  /** Whether tapping outside closes it, too. */
  closesOutside?: boolean;
  /** How long the user must not have tapped before the dialog can be used, if not the default. */
  shieldMs?: number;
  children: ReactNode;
  /** Below the content, and always visible. */
  buttons: ReactNode;
};

export function FormDialog({
  visible,
  title,
  onClose,
  closesOutside = false,
  shieldMs,
  children,
  buttons,
}: Props) {
  const { colorScheme } = useColorMode();
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onClose}
      onPressOutside={closesOutside ? onClose : undefined}
      shieldMs={shieldMs}
      contentStyle={styles.content}
      buttons={buttons}
    >
      <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
        {title}
      </Text>
      {children}
    </Dialog>
  );
}

const styles = StyleSheet.create({ content: { gap: 14 } });
