import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { Switch } from "@/ui/fields/Switch";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { FilterSheetHeader } from "@/ui/sheets/FilterSheetHeader";
import { Text } from "@/ui/text/Text";

type Props = {
  visible: boolean;
  hideSmallTransfers: boolean;
  onClose: () => void;
  onConfirm: (hideSmallTransfers: boolean) => void;
};

/** Lets the user filter the history. Nothing changes until they confirm. */
export function TransactionFilterDrawer({ visible, onClose, ...choice }: Props) {
  const { t } = useTranslation("otherAssets");
  const title = t("transactions.filters");
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      maxDynamicContentSize={280}
    >
      <FilterSheetHeader title={title} onClose={onClose} />
      {/* Unmounted with the sheet, so a choice that wasn't confirmed is forgotten. */}
      <Choice key={String(choice.hideSmallTransfers)} {...choice} />
    </BottomSheetDrawer>
  );
}

function Choice({
  hideSmallTransfers,
  onConfirm,
}: Pick<Props, "hideSmallTransfers" | "onConfirm">) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const [isHidden, setIsHidden] = useState(hideSmallTransfers);
  const label = t("transactions.hideSmallTransfers");
  return (
    <View style={styles.choice}>
      <View style={styles.option}>
        <Text aria-hidden style={[styles.label, { color: colorScheme.lightestGray }]}>
          {label}
        </Text>
        <Switch toggle={isHidden} setToggle={setIsHidden} accessibilityLabel={label} />
      </View>
      <Button onPress={() => onConfirm(isHidden)}>{t("common:confirm")}</Button>
    </View>
  );
}

const styles = StyleSheet.create({
  choice: { gap: 16, paddingHorizontal: SCREEN_PADDING, paddingBottom: 16 },
  option: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 12,
    minHeight: 56,
  },
  label: { flexShrink: 1, fontFamily: "Manrope_500", fontSize: 16, lineHeight: 22 },
});
