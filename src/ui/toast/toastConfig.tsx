import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { AppColorsLight } from "@/base/theme/palette";
import { toast, type ToastRequest } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "../icons/LineIcon";
import { Text } from "../text/Text";

type Content = Pick<ToastRequest, "text1" | "text2">;

/** The palette's white doesn't have enough contrast on the red. */
const WHITE = "#FFFFFF";
/** Darker than the palette's green, for the same reason. */
const GREEN = "#4D7C0F";
const ALARM = "#E5484D";

const LINE = 2.2;

function CloseButton({ color }: { color: string }) {
  const { t } = useTranslation("common");
  return (
    <Pressable
      role="button"
      aria-label={t("announcement.close")}
      onPress={toast.hide}
      style={styles.close}
    >
      <LineIcon name="close" size={16} color={color} strokeWidth={LINE} />
    </Pressable>
  );
}

type BarStyle = { color: string; mark: "check" | "exclamation" | "info"; ink?: string };

function Bar({ text1, text2, color, mark, ink = WHITE }: Content & BarStyle) {
  const text = [styles.text, { color: ink }];
  return (
    <View style={[styles.bar, { backgroundColor: color }]}>
      <LineIcon name={mark} size={20} color={ink} strokeWidth={LINE} />
      <View style={styles.texts}>
        <Text style={text}>{text1}</Text>
        {!!text2 && <Text style={text}>{text2}</Text>}
      </View>
      <CloseButton color={ink} />
    </View>
  );
}

function NetworkCard({ text1 }: Content) {
  return (
    <View style={[styles.bar, styles.card]}>
      <View>
        <LineIcon name="wifi" size={24} color={ALARM} strokeWidth={LINE} />
        <View style={styles.badge}>
          <LineIcon name="exclamation" size={10} color="#FFFFFF" strokeWidth={4} />
        </View>
      </View>
      <Text style={styles.cardText}>{text1}</Text>
      <CloseButton color={AppColorsLight.lightestGray} />
    </View>
  );
}

/** How each kind of toast looks. */
export const toastConfig: Record<ToastRequest["type"], (content: Content) => ReactNode> = {
  success: (texts) => <Bar {...texts} color={GREEN} mark="check" />,
  error: (texts) => <Bar {...texts} color="#E11900" mark="exclamation" />,
  // White isn't readable on amber.
  warning: (texts) => (
    <Bar {...texts} color="#F59E0B" mark="exclamation" ink={AppColorsLight.lightestGray} />
  ),
  info: (texts) => <Bar {...texts} color="#1D5FD1" mark="info" />,
  network: NetworkCard,
  copy: ({ text1 }) => <Bar text1={text1} color="#27272A" mark="check" />,
};

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    minHeight: 40,
    paddingLeft: 12,
    borderRadius: 4,
    gap: 10,
  },
  texts: { flex: 1, paddingVertical: 8 },
  text: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  // Larger than the 40-point bar it's in, without making the bar taller.
  close: {
    width: 44,
    height: 44,
    marginVertical: -2,
    alignItems: "center",
    justifyContent: "center",
  },
  card: {
    minHeight: 48,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: "#FFD4D0",
    backgroundColor: "#FFF1F0",
  },
  cardText: {
    flex: 1,
    paddingVertical: 8,
    color: AppColorsLight.lightestGray,
    fontFamily: "Manrope_500",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "center",
  },
  badge: {
    position: "absolute",
    right: -3,
    bottom: -1,
    padding: 1,
    borderRadius: 6,
    backgroundColor: ALARM,
  },
});
