import { useEffect, useState, type ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";
import { FormSection } from "./FormSection";

type Props = {
  value: string;
  hasError?: boolean;
  /** Shown above the fields while the row is open. */
  notice?: string;
  /** The row opens whenever this becomes true. */
  autoExpand?: boolean;
  onExpandedChange?: (isExpanded: boolean) => void;
  /** A control after the value. */
  valueAccessory?: ReactNode;
  /** Above the row, such as a choice of which coin pays the fee. */
  topContent?: ReactNode;
  /** Below the row and its fields, whether it's open or not. */
  bottomContent?: ReactNode;
  /** The fields for changing the fee. Without them and without a notice, the row can't be opened. */
  children?: ReactNode;
};

/** The network fee of a payment. The fields for changing it are hidden until the row is opened. */
export function SendFeeSection({
  value,
  hasError = false,
  notice,
  autoExpand = false,
  onExpandedChange,
  valueAccessory,
  topContent,
  bottomContent,
  children,
}: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const [isOpen, setIsOpen] = useState(autoExpand);
  const [askedBefore, setAskedBefore] = useState(autoExpand);
  if (autoExpand !== askedBefore) {
    setAskedBefore(autoExpand);
    if (autoExpand) setIsOpen(true);
  }
  useEffect(() => {
    if (autoExpand) onExpandedChange?.(true);
  }, [autoExpand, onExpandedChange]);
  const toggle = () => {
    setIsOpen(!isOpen);
    onExpandedChange?.(!isOpen);
  };

  const red = useErrorColor();
  const strong = colorScheme.lightestGray;
  const label = t("send.gasFeeLabel");
  const texts = (
    <>
      <Text style={[styles.label, { color: strong }]}>{label}</Text>
      <Text style={[styles.value, { color: hasError ? red : strong }]}>{value}</Text>
    </>
  );
  const canOpen = !!children || !!notice;
  return (
    <FormSection hasError={hasError}>
      {topContent}
      <View style={styles.line}>
        {canOpen ? (
          <Pressable
            role="button"
            aria-expanded={isOpen}
            onPress={toggle}
            style={({ pressed }) => [styles.row, pressed && styles.pressed]}
          >
            {texts}
            <View style={isOpen && styles.turned}>
              <LineIcon
                name="chevronDown"
                size={18}
                color={hasError ? red : colorScheme.grayPrimary}
              />
            </View>
          </Pressable>
        ) : (
          <View style={styles.row}>{texts}</View>
        )}
        {valueAccessory}
      </View>
      {canOpen && isOpen && (
        <View style={styles.fields}>
          {!!notice && <Text style={styles.notice}>{notice}</Text>}
          {children}
        </View>
      )}
      {bottomContent}
    </FormSection>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center" },
  row: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
    // The card's padding already leaves enough room above and below.
    marginVertical: -10,
  },
  label: { flexGrow: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 20 },
  value: {
    flexShrink: 1,
    fontFamily: "Manrope_600",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "right",
  },
  turned: { transform: [{ rotate: "180deg" }] },
  fields: { gap: 10 },
  notice: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
  pressed: { opacity: 0.6 },
});
