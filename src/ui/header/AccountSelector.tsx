/*
 * Shows an account's name and a chevron as one button. A press opens the modal called `modalName`,
 * and both the name and the icon take the header tint of the current color mode.
 */
import { Pressable, StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "../icons/LineIcon";
import { TOUCH_SIZE } from "../measures/measures";
import { MODAL_NAMES, type ModalName } from "../modals/modalNames";
import { useModal } from "../modals/useModal";
import { Text } from "../text/Text";
import { headerTint } from "./headerStyle";

type Props = { displayName: string; modalName?: ModalName };

/** The current account. Pressing it opens the list of accounts. */
export function AccountSelector({ displayName, modalName = MODAL_NAMES.SELECT_ACCOUNT }: Props) {
  // Screen readers announce the label instead of the visible text, so it has to repeat the name
  // before saying what a press does.
  const { t } = useTranslation("wallet");
  const color = headerTint[useColorMode().colorMode];
  const { open } = useModal(modalName);
  return (
    <Pressable
      role="button"
      aria-label={`${displayName}, ${t("accountOverview.selectAccount")}`}
      onPress={open}
      style={({ pressed }) => [styles.chip, pressed && styles.pressed]}
    >
      <Text allowFontScaling={false} numberOfLines={1} style={[styles.name, { color }]}>
        {displayName}
      </Text>
      <LineIcon name="chevronDown" size={18} color={color} />
    </Pressable>
  );
}

/**
 * The name shrinks and is cut off on one line, at most 320 wide, which leaves room for the
 * chevron.
 */
const styles = StyleSheet.create({
  chip: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: TOUCH_SIZE },
  pressed: { opacity: 0.6 },
  name: {
    flexShrink: 1,
    maxWidth: 320,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 18,
    lineHeight: 24,
  },
});
