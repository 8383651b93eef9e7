import { useEffect, useState } from "react";
import {
  Dimensions,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { changeAppStatusBarStyle } from "@/base/settings/statusBar";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { Text } from "@/ui/text/Text";
import { INTRODUCTION_CONTENT } from "./introductionContent";

const PICTURE_SIZE = Math.round(Dimensions.get("window").height * 0.3);
const WIDEST = 480;
const LAST = INTRODUCTION_CONTENT.length - 1;

const finish = () => useAppSettingsStore.getState().setIsFinishStepIntroduction(true);

/** Three slides for whoever opens the wallet for the first time; always in the light look. */
export function Introduction() {
  const { t } = useTranslation("common");
  const insets = useSafeAreaInsets();
  const [at, setAt] = useState(0);
  const slide = INTRODUCTION_CONTENT[at];

  useEffect(() => {
    changeAppStatusBarStyle("light");
    return () => changeAppStatusBarStyle(useAppSettingsStore.getState().colorMode);
  }, []);

  // A column of a phone's width in the middle of a larger window.
  const paddingHorizontal = Math.max(16, (useWindowDimensions().width - WIDEST) / 2);

  if (!slide) return null;
  const margins = {
    paddingHorizontal,
    paddingTop: insets.top + 16,
    paddingBottom: insets.bottom + 16,
  };
  return (
    <View style={[styles.page, margins]}>
      <View
        style={styles.bars}
        role="progressbar"
        aria-valuemin={1}
        aria-valuemax={LAST + 1}
        aria-valuenow={at + 1}
      >
        {INTRODUCTION_CONTENT.map(({ step }, bar) => (
          <View key={step} style={[styles.bar, bar <= at && styles.litBar]} />
        ))}
      </View>
      <Pressable
        role="button"
        onPress={finish}
        style={({ pressed }) => [styles.skip, pressed && styles.pressed]}
      >
        <Text style={styles.skipText}>{t("skip")}</Text>
      </Pressable>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.slide}>
        <slide.Picture size={PICTURE_SIZE} />
        <Text role="heading" style={styles.title}>
          {t(slide.title)}
        </Text>
        <Text style={styles.text}>{t(slide.text)}</Text>
      </ScrollView>
      <Button
        onPress={at === LAST ? finish : () => setAt(at + 1)}
        style={styles.button}
        textStyle={styles.buttonText}
      >
        {t(at === LAST ? "getStarted" : "continue")}
      </Button>
    </View>
  );
}

const SKIP_PADDING = 12;

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: AppColorsLight.background },
  bars: { flexDirection: "row", justifyContent: "space-between" },
  bar: { width: "30%", height: 4, borderRadius: 2, backgroundColor: AppColorsLight.border },
  litBar: { backgroundColor: AppColors.primary },
  // Large enough for a finger, with its text where the page's edge is.
  skip: {
    alignSelf: "flex-end",
    marginTop: 24 - SKIP_PADDING,
    marginRight: -SKIP_PADDING,
    padding: SKIP_PADDING,
  },
  pressed: { opacity: 0.6 },
  skipText: {
    color: AppColors.primary,
    fontFamily: "Manrope_500",
    fontSize: 14,
    lineHeight: 20,
  },
  scroll: { flex: 1 },
  slide: { flexGrow: 1, alignItems: "center", justifyContent: "center", paddingBottom: 16 },
  title: {
    maxWidth: 352,
    marginTop: 28,
    color: AppColors.background,
    fontFamily: "SpaceGrotesk_Bold",
    fontSize: 28,
    lineHeight: 36,
    textAlign: "center",
  },
  text: {
    maxWidth: 336,
    marginTop: 8,
    color: AppColors.background,
    fontFamily: "Manrope",
    fontSize: 14,
    lineHeight: 22,
    textAlign: "center",
  },
  button: { minHeight: 48 },
  buttonText: {
    color: AppColors.white,
    fontFamily: "Manrope_500",
    fontSize: 16,
    lineHeight: 24,
  },
});
