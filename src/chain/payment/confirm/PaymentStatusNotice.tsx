import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";

type Props = {
  texts: readonly string[];
  /** Such as the order's ID and the txid. The user may have to give them to the shop. */
  ids: readonly string[];
  /** Buttons for what the user can do next. */
  children?: ReactNode;
};

/** Tells the user that an order may have been paid already, so that it isn't paid twice. */
export function PaymentStatusNotice({ texts, ids, children }: Props) {
  const { t } = useTranslation("miningBuy");
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <View aria-live="polite" style={styles.notice}>
      <Text role="heading" style={[styles.title, strong]}>
        {t("recovery.title")}
      </Text>
      {texts.map((text) => (
        <Text key={text} style={[styles.text, strong]}>
          {text}
        </Text>
      ))}
      {ids.map((id) => (
        <Text key={id} selectable style={[styles.text, strong]}>
          {id}
        </Text>
      ))}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { gap: 8 },
  title: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  text: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 20 },
});
