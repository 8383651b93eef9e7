import { View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";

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
  const pair = useButtonPair();
  return (
    <View style={pair.row}>
      <OutlinedButton
        frame="neutral"
        disabled={staysOpen && loading}
        onPress={onCancel}
        style={pair.button}
      >
        {t("cancel")}
      </OutlinedButton>
      <Button disabled={disabled} loading={loading} onPress={onSubmit} style={pair.button}>
        {children}
      </Button>
    </View>
  );
}
