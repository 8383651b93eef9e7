/*
 * Shows the slides of INTRODUCTION_CONTENT one at a time, with index holding the position. The
 * main button moves index forward by one until the last slide, where it calls finish, as the skip
 * button does on each slide. finish only sets a flag in the settings store, so leaving the slides
 * is up to whatever reads that flag. Two onLayout callbacks supply room and textHeight, from which
 * the picture's size is computed on each render.
 */
import { useEffect, useState } from "react";
import { Dimensions, Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { changeAppStatusBarStyle } from "@/base/settings/statusBar";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { ON_COLOR } from "@/ui/buttons/buttonColors";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { PageColumn } from "@/ui/layout/PageColumn";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { INTRODUCTION_CONTENT } from "./introductionContent";

/**
 * Read once when the module loads, so a later rotation or resize doesn't change this upper limit.
 * A window 800 high gives 240.
 */
const PICTURE_SIZE = Math.round(Dimensions.get("window").height * 0.3);
/**
 * Below this the picture stops shrinking, and the slide scrolls instead.
 */
const MIN_PICTURE_SIZE = 96;
const LAST = INTRODUCTION_CONTENT.length - 1;

/**
 * Uses getState because it runs outside of rendering and needs no subscription to the store.
 */
const finish = () => useAppSettingsStore.getState().setIsFinishStepIntroduction(true);

/** Three slides for first-time users, always in light mode. */
export function Introduction() {
  const { t } = useTranslation("common");
  const insets = useSafeAreaInsets();
  const [index, setIndex] = useState(0);
  const slide = INTRODUCTION_CONTENT[index];

  // The cleanup reads the color mode when it runs, not when the effect starts, so a mode that
  // changed in between is still applied.
  useEffect(() => {
    changeAppStatusBarStyle("light");
    return () => changeAppStatusBarStyle(useAppSettingsStore.getState().colorMode);
  }, []);

  // The picture shrinks to make room for the text.
  const [room, setRoom] = useState(Infinity);
  // Until both heights are measured, Infinity - 0 leaves the picture at PICTURE_SIZE.
  const [textHeight, setTextHeight] = useState(0);
  // With a limit of 240 and room 500, a text height of 300 gives 200, while 450 gives 50, which is
  // raised to 96. Neither measured height depends on the picture, so resizing it can't start a
  // layout loop.
  const pictureSize = Math.max(MIN_PICTURE_SIZE, Math.min(PICTURE_SIZE, room - textHeight));

  // Must stay below the hooks, which have to run in the same order on each render.
  if (!slide) return null;
  const margins = {
    paddingHorizontal: SCREEN_PADDING,
    paddingTop: insets.top + 16,
    paddingBottom: insets.bottom + 16,
  };
  return (
    <PageColumn colorMode="light">
      <View style={[styles.page, margins]}>
        <View
          style={styles.bars}
          role="progressbar"
          aria-label={t(slide.title)}
          aria-valuemin={1}
          aria-valuemax={LAST + 1}
          aria-valuenow={index + 1}
        >
          {INTRODUCTION_CONTENT.map(({ step }, bar) => (
            <View key={step} style={[styles.bar, bar <= index && styles.litBar]} />
          ))}
        </View>
        <Pressable
          role="button"
          onPress={finish}
          style={({ pressed }) => [styles.skip, pressed && styles.pressed]}
        >
          <Text style={styles.skipText}>{t("skip")}</Text>
        </Pressable>
        <ScrollView
          tabIndex={0}
          onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}
          style={[styles.scroll, FADING_END]}
          contentContainerStyle={styles.slide}
        >
          <slide.Picture size={pictureSize} />
          <View
            onLayout={({ nativeEvent }) => setTextHeight(nativeEvent.layout.height)}
            style={styles.texts}
          >
            <Text role="heading" aria-level={1} style={styles.title}>
              {t(slide.title)}
            </Text>
            <Text style={styles.text}>{t(slide.text)}</Text>
          </View>
        </ScrollView>
        <Button
          onPress={index === LAST ? finish : () => setIndex(index + 1)}
          style={styles.button}
          textStyle={styles.buttonText}
        >
          {t(index === LAST ? "getStarted" : "continue")}
        </Button>
      </View>
    </PageColumn>
  );
}

/**
 * Added to the 20-unit text line on both sides, this makes the tap area 44 high. The margins in
 * the skip style subtract it again, so the text stays 24 below the bars.
 */
const SKIP_PADDING = 12;

/**
 * Three bars of 30% leave 10% of the row for the gaps. A fourth slide would need 120%, so the bar
 * width has to change with the number of slides.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: AppColorsLight.background },
  bars: { flexDirection: "row", justifyContent: "space-between" },
  bar: { width: "30%", height: 4, borderRadius: 2, backgroundColor: AppColorsLight.border },
  litBar: { backgroundColor: AppColors.primary },
  // Large enough to tap, with its text aligned to the page's edge.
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
  slide: { flexGrow: 1, alignItems: "center", justifyContent: "center" },
  texts: { alignItems: "center", paddingTop: 28, paddingBottom: FADING_END_HEIGHT },
  title: {
    maxWidth: 352,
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
    color: ON_COLOR,
    fontFamily: "Manrope_500",
    fontSize: 16,
    lineHeight: 24,
  },
});
