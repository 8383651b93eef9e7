import { Alert } from "react-native";
import type { SystemAlert } from "./types";

export const systemAlert = {
  show: ({ title = "", message, onClose }) =>
    Alert.alert(title, message, onClose && [{ text: "OK", onPress: onClose }], {
      cancelable: !onClose,
      // Android closes an alert without a press when the next one is shown.
      onDismiss: onClose,
    }),
} satisfies SystemAlert;
