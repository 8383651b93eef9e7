/*
 * Draws one line of the send form: a caption on the left and, on the right, a switch with a
 * spinner beside it while work is pending. The row keeps no state of its own, so the parent passes
 * the switch position in and changes it when told of a press.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Switch } from "@/ui/fields/Switch";
import { Text } from "@/ui/text/Text";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

type Props = {
  token: string;
  isOn: boolean;
  /** Without enough of the native coin for the fee, the switch can't be turned off. */
  isForced: boolean;
  /**
   * Shows the spinner and also locks the switch, even when `isForced` is false.
   */
  isPending: boolean;
  onToggle: () => void;
};

/** The switch for paying the fee in the token. */
export function GaslessRow({ token, isOn, isForced, isPending, onToggle }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  // Used twice, as the visible text and as the switch's accessibility label, so both read the
  // same.
  const caption = t("send.payWithGasless", { asset: token });
  return (
    <View style={styles.row}>
      <Text style={[styles.caption, { color: colorScheme.lightestGray }]}>{caption}</Text>
      <View style={styles.right}>
        {isPending && (
          <LoadingIndicator
            role="progressbar"
            aria-label={t("common:loading")}
            size="small"
            color={colorScheme.primary}
          />
        )}
        <Switch
          toggle={isOn}
          setToggle={onToggle}
          accessibilityLabel={caption}
          disabled={isForced || isPending}
        />
      </View>
    </View>
  );
}

/**
 * `flex: 1` on the caption makes long text wrap instead of pushing the switch out.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  caption: { flex: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 20 },
  right: { flexDirection: "row", alignItems: "center", gap: 8 },
});
