import type { ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { AppColors, AppColorsLight } from "@/app/base/theme/palette";
import { toast, type ToastRequest } from "@/app/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "../text/Text";

type Content = Pick<ToastRequest, "text1" | "text2">;

const WHITE = AppColors.white;
const ALARM = "#E5484D";

const CHECK = "M5 12.5l4.5 4.5L19 7.5";
const CROSS = "M6.5 6.5l11 11M17.5 6.5l-11 11";
const EXCLAMATION = "M12 6v7.5M12 17.6v.1";
const WAVES = "M3 9.5a13 13 0 0 1 18 0M6.2 13a8.4 8.4 0 0 1 11.6 0M9.4 16.4a3.8 3.8 0 0 1 5.2 0";

function Mark({ path, color = WHITE, size = 20 }: { path: string; color?: string; size?: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none">
      <Path
        d={path}
        stroke={color}
        strokeWidth={2.2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
}

function CloseButton({ color = WHITE }: { color?: string }) {
  const { t } = useTranslation("common");
  return (
    <Pressable
      role="button"
      aria-label={t("announcement.close")}
      onPress={toast.hide}
      style={styles.close}
    >
      <Mark path={CROSS} color={color} size={16} />
    </Pressable>
  );
}

function Bar({ text1, text2, color, icon }: Content & { color: string; icon: ReactNode }) {
  return (
    <View style={[styles.bar, { backgroundColor: color }]}>
      {icon}
      <View style={styles.texts}>
        <Text style={styles.text}>{text1}</Text>
        {!!text2 && <Text style={styles.text}>{text2}</Text>}
      </View>
      <CloseButton />
    </View>
  );
}

function NetworkCard({ text1 }: Content) {
  return (
    <View style={[styles.bar, styles.card]}>
      <View>
        <Mark path={WAVES} color={ALARM} size={24} />
        <View style={styles.badge}>
          <Svg width={12} height={12} viewBox="0 0 24 24">
            <Circle cx={12} cy={12} r={12} fill={ALARM} />
            <Path d={EXCLAMATION} stroke="#FFFFFF" strokeWidth={3.4} strokeLinecap="round" />
          </Svg>
        </View>
      </View>
      <Text style={styles.cardText}>{text1}</Text>
      <CloseButton color={AppColorsLight.lightestGray} />
    </View>
  );
}

/** How each kind of toast looks. */
export const toastConfig: Record<ToastRequest["type"], (content: Content) => ReactNode> = {
  success: ({ text1 }) => <Bar text1={text1} color="#67A421" icon={<Mark path={CHECK} />} />,
  error: (texts) => <Bar {...texts} color="#E11900" icon={<Mark path={EXCLAMATION} />} />,
  warning: (texts) => <Bar {...texts} color="#F59E0B" icon={<Mark path={EXCLAMATION} />} />,
  network: NetworkCard,
  copy: ({ text1 }) => <Bar text1={text1} color="#27272A" icon={<Mark path={CHECK} />} />,
};

const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    width: "100%",
    maxWidth: 560,
    minHeight: 40,
    paddingLeft: 12,
    borderRadius: 4,
    gap: 10,
  },
  texts: { flex: 1, paddingVertical: 8 },
  text: { color: WHITE, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  // Larger than a bar of 40 without making it higher.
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
  badge: { position: "absolute", right: -3, bottom: -1 },
});
