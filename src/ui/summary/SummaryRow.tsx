import { isValidElement, type ReactNode } from "react";
import { Pressable, StyleSheet, View, type StyleProp, type TextStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyComponent } from "../copy/CopyComponent";
import { useCopied } from "../copy/useCopied";
import { FittedText } from "../text/FittedText";
import { StatusBadge } from "../text/StatusBadge";
import { Text } from "../text/Text";
import { summaryColors } from "./summaryColors";

type Props = {
  label: string;
  value: ReactNode;
  /** A second line under the value. */
  subValue?: string;
  mono?: boolean;
  emphasized?: boolean;
  struck?: boolean;
  /** Shows the value as a pill. The value's other styles and `copyValue` are then ignored. */
  badge?: boolean;
  /** What pressing the value copies, usually the full address behind a shortened one. */
  copyValue?: string;
  valueColor?: string;
};

export function SummaryRow({
  label,
  value,
  subValue,
  mono,
  emphasized,
  struck,
  badge,
  copyValue,
  valueColor,
}: Props) {
  const colors = summaryColors[useColorMode().colorMode];
  const valueStyle = [
    styles.value,
    { color: valueColor ?? colors.strong },
    mono && styles.mono,
    emphasized && styles.emphasized,
    struck && styles.struck,
  ];
  const labelStyle = emphasized
    ? [styles.emphasized, { color: colors.strong }]
    : { color: colors.text };
  return (
    <View style={styles.row}>
      <Text style={[styles.label, labelStyle]}>{label}</Text>
      <View style={styles.block}>
        {badge ? (
          <Pill>{value}</Pill>
        ) : copyValue ? (
          <CopyableValue copyValue={copyValue} textStyle={valueStyle}>
            {value}
          </CopyableValue>
        ) : isValidElement(value) ? (
          value
        ) : (
          <Text style={valueStyle}>{value}</Text>
        )}
        {!!subValue && <Text style={[styles.subValue, { color: colors.faint }]}>{subValue}</Text>}
      </View>
    </View>
  );
}

function Pill({ children }: { children: ReactNode }) {
  const { colorMode } = useColorMode();
  const color = colorMode === "light" ? AppColorsLight.lightBlue : AppColors.brandLight;
  return (
    <StatusBadge
      isSmall
      color={color}
      backgroundColor={AppColors.bgBlueTransparent}
      style={styles.pill}
    >
      {children}
    </StatusBadge>
  );
}

type CopyableProps = { copyValue: string; textStyle: StyleProp<TextStyle>; children: ReactNode };

function CopyableValue({ copyValue, textStyle, children }: CopyableProps) {
  const { t } = useTranslation("common");
  const { isCopied, copy } = useCopied(copyValue);
  return (
    <Pressable
      role="button"
      // Includes the visible text, since people who use voice control press the button by saying it.
      aria-label={`${t(isCopied ? "copied" : "copy")} ${typeof children === "string" ? children : copyValue}`}
      onPress={copy}
      style={({ pressed }) => [styles.copyable, pressed && styles.pressed]}
    >
      {typeof children === "string" ? (
        <FittedText style={textStyle}>{children}</FittedText>
      ) : (
        <Text numberOfLines={1} style={[textStyle, styles.shrinking]}>
          {children}
        </Text>
      )}
      <CopyComponent size={13} isCopied={isCopied} />
    </Pressable>
  );
}

/** The touch area extends into the row's padding. */
const TOUCH_PADDING = 12;

const styles = StyleSheet.create({
  // The value goes below its label if they don't both fit on one line.
  row: { flexDirection: "row", flexWrap: "wrap", columnGap: 12, paddingVertical: 10 },
  label: { flexShrink: 1, fontFamily: "Manrope", fontSize: 13, lineHeight: 20 },
  block: { flexShrink: 1, maxWidth: "100%", alignItems: "flex-end", marginLeft: "auto" },
  value: {
    // Otherwise, digits without spaces would run over the label.
    maxWidth: "100%",
    fontFamily: "Manrope_600",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "right",
  },
  mono: { fontFamily: "IBMPlexMono_500", fontSize: 12.5 },
  emphasized: { fontFamily: "Manrope_Bold", fontSize: 14.5 },
  struck: { textDecorationLine: "line-through" },
  subValue: { fontFamily: "Manrope", fontSize: 11.5, lineHeight: 16, textAlign: "right" },
  pill: { borderRadius: 6 },
  copyable: {
    flexDirection: "row",
    alignItems: "center",
    gap: 5,
    maxWidth: "100%",
    marginVertical: -TOUCH_PADDING,
    paddingVertical: TOUCH_PADDING,
  },
  shrinking: { flexShrink: 1 },
  pressed: { opacity: 0.6 },
});
