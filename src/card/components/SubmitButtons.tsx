import { View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { useButtonPair } from "@/ui/buttons/useButtonPair";

type Props = {
  /** The label of the submit button. */
  children: string;
  disabled: boolean;
  /** Whether the form is being sent. */
  loading: boolean;
  onSubmit: () => void;
  onCancel: () => void;
  /** Disables Cancel while the form is being sent. */
  staysOpen?: boolean;
};

/** The buttons below a form. Side by side, they leave room for what the user is confirming, even on a small screen. */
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
