import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";

type Props = {
  /** On the button that sends the form. */
  children: string;
  disabled: boolean;
  /** The form is being sent. */
  loading: boolean;
  onSubmit: () => void;
  onCancel: () => void;
  /** It stays open until there is an answer. */
  staysOpen?: boolean;
};

/** Below a form. Side by side they leave room for what the user says yes to, on a low screen, too. */
export function SubmitButtons({
  children,
  disabled,
  loading,
  onSubmit,
  onCancel,
  staysOpen = false,
}: Props) {
  const { t } = useTranslation("common");
  return (
    <View style={styles.row}>
      <OutlinedButton
        frame="neutral"
        disabled={staysOpen && loading}
        onPress={onCancel}
        style={styles.half}
      >
        {t("cancel")}
      </OutlinedButton>
      <Button disabled={disabled} loading={loading} onPress={onSubmit} style={styles.half}>
        {children}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 12 },
  half: { flex: 1 },
});
