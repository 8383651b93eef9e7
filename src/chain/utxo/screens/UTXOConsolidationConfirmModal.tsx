/*
 * Renders a dialog with two uses, chosen by whether `onConfirm` is passed. With it, the title asks
 * for confirmation and the dialog has a start button and a cancel button; without it, the title is
 * informational and there are no buttons below the text. The component keeps no open or closed
 * state: `visible` comes from the parent, and the callbacks report what the user did. The parent
 * must therefore change `visible` itself after either callback.
 */
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import type { PathIn } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";

type Props = {
  /**
   * Controlled by the parent. Pressing the start button calls `onConfirm` alone and doesn't call
   * `onCancel`.
   */
  visible: boolean;
  /**
   * Shared by the back action, a press outside, the close icon and the cancel button, so it can't
   * tell which of them was used.
   */
  onCancel: () => void;
  /** If undefined, the dialog only explains merging. */
  onConfirm?: () => void;
};

/**
 * Shown in this order. Each string is also the React key of its row, so an entry must not be
 * repeated.
 */
const POINTS: PathIn<"wallet">[] = [
  "utxoConsolidation.point1",
  "utxoConsolidation.point2",
  "utxoConsolidation.point3",
  "utxoConsolidation.point4",
  "utxoConsolidation.point5",
];

/** Explains what merging does and costs, either before it starts or when the user asks. */
export function UTXOConsolidationConfirmModal({ visible, onCancel, onConfirm }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  // Serves as both the dialog's label and the visible heading, which keeps the two the same in
  // either use.
  const title = t(
    onConfirm ? "utxoConsolidation.confirmConsolidation" : "utxoConsolidation.aboutConsolidation",
  );
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onCancel}
      onPressOutside={onCancel}
      head={
        <View style={styles.header}>
          <View style={styles.sign}>
            <LineIcon name="merge" size={24} color={AppColors.white} />
          </View>
          <IconTouch aria-label={t("common:announcement.close")} footprint={28} onPress={onCancel}>
            <LineIcon name="close" size={22} color={colorScheme.text} />
          </IconTouch>
        </View>
      }
      buttons={
        onConfirm && (
          <>
            <Button onPress={onConfirm}>{t("utxoConsolidation.startConsolidation")}</Button>
            <Button color="ghost" onPress={onCancel}>
              {t("common:cancel")}
            </Button>
          </>
        )
      }
    >
      <Text role="heading" variant="h3" style={{ color: colorScheme.lightestGray }}>
        {title}
      </Text>
      <Text variant="body">{t("utxoConsolidation.consolidationBenefit")}</Text>
      {POINTS.map((point) => (
        <View key={point} style={styles.point}>
          <Text variant="body">•</Text>
          <Text variant="body" style={styles.pointText}>
            {t(point)}
          </Text>
        </View>
      ))}
    </Dialog>
  );
}

/**
 * `sign` is a circle because its radius, 20, is half its side of 40. `flex: 1` on the point's text
 * makes long text wrap beside the bullet.
 */
const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  sign: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: AppColors.primary,
  },
  point: { flexDirection: "row", gap: 8 },
  pointText: { flex: 1 },
});
