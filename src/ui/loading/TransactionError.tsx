/*
 * Lays out the error in two parts: a scrolling area with the sign, the texts and the optional
 * retry button, and below it the button for leaving. As that button is outside the scrolling area,
 * it stays in reach however long the texts are or however large the font is. The component keeps
 * no state and leaves both actions to its caller.
 */
import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { SCREEN_PADDING, TOUCH_SIZE } from "../measures/measures";
import { Text } from "../text/Text";
import { WarningSign } from "./resultIcons";

type Props = {
  errorText: string;
  /**
   * An empty string counts as missing, as it does for `reason`. The `!!` there turns it into
   * `false`, since React Native doesn't accept a bare string inside a `View`.
   */
  errorSubText?: string;
  /** The reason, if the service gave one. */
  reason?: string;
  /** Without it, there's no retry button. */
  onRetry?: () => void;
  onLeave?: () => void;
  /**
   * Replaces the translated caption for going back to the home screen.
   */
  backBtnText?: string;
};

/** The full-screen error for a failed payment. Dark in both color modes. */
export function TransactionError({
  errorText,
  errorSubText,
  reason,
  onRetry,
  onLeave,
  backBtnText,
}: Props) {
  const { t } = useTranslation();
  // The page fills the screen up to its edges, so it has to keep clear of the notch and the home
  // indicator itself. `SCREEN_PADDING` is added at the bottom so that the button keeps a distance
  // even where the inset is 0.
  const { top, bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.page, { paddingTop: top, paddingBottom: bottom + SCREEN_PADDING }]}>
      <ScrollView contentContainerStyle={styles.content}>
        <View role="alert" style={styles.texts}>
          <WarningSign size={96} />
          <Text role="heading" style={styles.title}>
            {errorText}
          </Text>
          {!!reason && <Text style={styles.reason}>{reason}</Text>}
          {!!errorSubText && <Text style={styles.subText}>{errorSubText}</Text>}
        </View>
        {onRetry && (
          <Pressable
            role="button"
            onPress={onRetry}
            style={({ pressed }) => [styles.retry, pressed && styles.pressed]}
          >
            <Text style={styles.retryText}>{t("wallet:transactionSummary.tryAgain")}</Text>
          </Pressable>
        )}
      </ScrollView>
      <Button onPress={onLeave}>{backBtnText ?? t("wallet:send.backToHome")}</Button>
    </View>
  );
}

/**
 * Shared by the title, the reason and the subtext. `as const` keeps the type of `textAlign` at
 * "center", because a plain `string` wouldn't be accepted as a style.
 */
const text = { color: AppColors.white, textAlign: "center" } as const;

const styles = StyleSheet.create({
  page: {
    flex: 1,
    paddingHorizontal: SCREEN_PADDING,
    backgroundColor: AppColors.bgContent,
  },
  content: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: 20 },
  texts: { alignItems: "center", gap: 12, maxWidth: 340 },
  title: {
    ...text,
    marginTop: 12,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 20,
    lineHeight: 28,
  },
  reason: { ...text, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  subText: { ...text, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20, opacity: 0.7 },
  retry: {
    minWidth: 120,
    minHeight: TOUCH_SIZE,
    alignItems: "center",
    justifyContent: "center",
  },
  retryText: {
    color: AppColors.lightBlue,
    fontFamily: "Manrope_Bold",
    fontSize: 16,
    lineHeight: 22,
  },
  pressed: { opacity: 0.6 },
});
