import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { THRESHOLD_HEIGHT_DEVICE } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { useShownSecret } from "@/security/lock/shownSecret";
import { Button } from "@/ui/buttons/Button";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { FADING_END, FADING_END_HEIGHT } from "@/ui/layout/fadingEnd";
import { useColumns } from "@/ui/layout/useColumns";
import { RADIUS, SCREEN_PADDING, STEP_COLUMN, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { newAccountHandover } from "../setup/handover";

const REASONS = [
  "mnemonicVerification.whyImportantRecover",
  "mnemonicVerification.whyImportantRestore",
  "mnemonicVerification.whyImportantAccess",
  "mnemonicVerification.whyImportantLost",
] as const;

/** Shows the recovery phrase of the account that's being created. */
export function MnemonicDisplay() {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const navigation = useNavigation();
  const [words] = useState(() => newAccountHandover.get()?.mnemonic);
  const shown = useShownSecret(words);
  const [isBackedUp, setIsBackedUp] = useState(false);
  // On short screens, the reasons go below the words. Above them, they'd push half of the words out of view.
  const isShortScreen = useWindowDimensions().height < THRESHOLD_HEIGHT_DEVICE;
  const columns = useColumns({ most: 3, gap: GAP, padding: 2 * CELL_PADDING + 2 });
  const toggle = () => setIsBackedUp(!isBackedUp);
  const strong = { color: colorScheme.lightestGray };
  const box = { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.inputBorder };

  useEffect(() => {
    if (!words) navigation.reset({ routes: [{ name: "home" }, { name: "createAccount" }] });
  }, [words, navigation]);
  // Forgets the phrase once this screen is removed. The next screens open on top of it, so by then, the user has
  // finished or left.
  useEffect(() => newAccountHandover.clear, []);

  if (!words) return null;
  const grid = (
    <ScreenGuard key="words" onLayout={columns.measureGrid} style={styles.grid}>
      {words.map((word, index) => (
        <View key={index} style={[styles.cell, { width: columns.width }, box]}>
          <View onLayout={columns.measureContent} style={styles.numbered}>
            <Text style={styles.number}>{index + 1}</Text>
            <Text style={[styles.word, strong]}>{shown && word}</Text>
          </View>
        </View>
      ))}
    </ScreenGuard>
  );
  const reasons = (
    <View key="reasons" style={[styles.card, styles.reasons, box]}>
      <Text style={[styles.reasonsTitle, strong]}>
        {t("mnemonicVerification.whyImportantTitle")}
      </Text>
      {REASONS.map((reason) => (
        <View key={reason} style={styles.reasonRow}>
          <Text style={styles.reason}>•</Text>
          <Text style={[styles.reason, styles.stretched]}>{t(reason)}</Text>
        </View>
      ))}
    </View>
  );
  return (
    <View style={[styles.page, { paddingBottom: insets.bottom + 16 }]}>
      <ScrollView
        showsVerticalScrollIndicator={false}
        style={FADING_END}
        contentContainerStyle={styles.content}
      >
        <View
          style={[
            styles.card,
            styles.warning,
            {
              backgroundColor: colorScheme.bgYellowTransparent,
              borderColor: WARNING_COLORS[colorMode],
            },
          ]}
        >
          <LineIcon name="alert" size={20} color={WARNING_COLORS[colorMode]} />
          <Text style={[styles.warningText, styles.stretched, strong]}>
            {t("mnemonicVerification.warningText")}
          </Text>
        </View>
        {isShortScreen ? [grid, reasons] : [reasons, grid]}
        <Pressable
          role="checkbox"
          aria-checked={isBackedUp}
          onPress={toggle}
          {...pressOnSpace(toggle)}
          style={({ pressed }) => [styles.checkRow, pressed && styles.pressed]}
        >
          <View
            style={[styles.check, { borderColor: colorScheme.text }, isBackedUp && styles.checked]}
          >
            {isBackedUp && (
              <LineIcon name="check" size={16} strokeWidth={3} color={AppColors.white} />
            )}
          </View>
          <Text style={[styles.checkText, strong]}>{t("mnemonicVerification.checkboxLabel")}</Text>
        </Pressable>
      </ScrollView>
      <Button
        color={isBackedUp ? "primary" : "dark"}
        disabled={!isBackedUp}
        onPress={() => navigation.navigate("mnemonicVerify")}
        style={styles.button}
      >
        {t("mnemonicVerification.continue")}
      </Button>
    </View>
  );
}

const WARNING_COLORS = { dark: AppColors.warningText, light: "#92600A" };

const GAP = 7;
const CELL_PADDING = 8;

const styles = StyleSheet.create({
  page: {
    flex: 1,
    ...STEP_COLUMN,
    paddingHorizontal: SCREEN_PADDING,
  },
  content: { gap: 14, paddingTop: 8, paddingBottom: FADING_END_HEIGHT },
  card: { borderWidth: 1, borderRadius: RADIUS.card, padding: 12 },
  warning: { flexDirection: "row", gap: 10 },
  warningText: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  stretched: { flex: 1 },
  grid: { flexDirection: "row", flexWrap: "wrap", gap: GAP },
  cell: {
    justifyContent: "center",
    minHeight: 36,
    paddingHorizontal: CELL_PADDING,
    borderWidth: 1,
    borderRadius: RADIUS.control,
    // Phones don't let users select text, and browsers shouldn't let them select these words either. They belong on
    // paper, not on the clipboard.
    userSelect: "none",
  },
  // As wide as its content, which `columns` measures so that no word is cut off.
  numbered: { flexDirection: "row", alignItems: "center", alignSelf: "flex-start", gap: 6 },
  number: { minWidth: 13, fontFamily: "IBMPlexMono", fontSize: 10, textAlign: "right" },
  word: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  reasons: { gap: 6 },
  reasonsTitle: { fontFamily: "SpaceGrotesk_600", fontSize: 14, lineHeight: 20 },
  reasonRow: { flexDirection: "row", gap: 8 },
  reason: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 19 },
  checkRow: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: TOUCH_SIZE + 8 },
  pressed: { opacity: 0.6 },
  check: {
    width: 22,
    height: 22,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.5,
    borderRadius: 6,
  },
  checked: { borderColor: AppColors.primary, backgroundColor: AppColors.primary },
  checkText: { flex: 1, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  button: { minHeight: 48, borderRadius: RADIUS.card },
});
