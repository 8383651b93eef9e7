/*
 * Shows a title and a longer text in a card over a dimmed ground, with one button to cancel and
 * one to copy. The parent owns the visibility: both buttons only report back through callbacks,
 * and the parent then has to change `isShowModal`. Copying goes through the copy hook first, and
 * the parent hears of it afterwards.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { OutlinedButton } from "../buttons/OutlinedButton";
import { useButtonPair } from "../buttons/useButtonPair";
import { useCopyToast } from "../copy/useCopyToast";
import { CustomModalWithAnimation } from "../layer/CustomModalWithAnimation";
import { RADIUS } from "../measures/measures";
import { Text } from "../text/Text";

export type Information = {
  title: string;
  content: string;
  /** For keys: keeps the copied text out of the system's previews. */
  sensitive: boolean;
};

type Props = {
  /**
   * May be undefined, for instance while nothing has been chosen to show.
   */
  information: Information | undefined;
  isShowModal: boolean;
  onPressCancel: () => void;
  /**
   * Called after the text has been copied, not at the moment of the press.
   */
  onPressCopy: () => void;
};

/** Shows the full value that a row shortens. Only its two buttons close it. */
export function ProfileInformationModal({
  information,
  isShowModal,
  onPressCancel,
  onPressCopy,
}: Props) {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const copy = useCopyToast();
  const pair = useButtonPair();
  // The defaults let the modal render without any information. Copy stays disabled as long as
  // `content` is empty.
  const { title = "", content = "", sensitive = false } = information ?? {};
  const copyContent = async () => {
    // Waiting here keeps the order: if `copy` rejects, `onPressCopy` isn't called and the parent
    // isn't told to close.
    await copy(content, { sensitive, bottomOffset: 130 });
    onPressCopy();
  };
  return (
    <CustomModalWithAnimation
      visible={isShowModal}
      label={title}
      onRequestClose={() => undefined}
      style={styles.ground}
    >
      <View style={styles.layer}>
        <View
          style={[
            styles.card,
            { backgroundColor: colorScheme.bgModal, borderColor: colorScheme.modalDivider },
          ]}
        >
          <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
            {title}
          </Text>
          <ScrollView style={[styles.box, { borderColor: colorScheme.inputBorder }]}>
            <Text selectable variant="mono" style={[styles.content, { color: colorScheme.text }]}>
              {content}
            </Text>
          </ScrollView>
          <View style={pair.row}>
            <OutlinedButton frame="neutral" style={pair.button} onPress={onPressCancel}>
              {t("cancel")}
            </OutlinedButton>
            <Button style={pair.button} disabled={!content} onPress={() => void copyContent()}>
              {t("copy")}
            </Button>
          </View>
        </View>
      </View>
    </CustomModalWithAnimation>
  );
}

/**
 * The card is never higher than the padded layer, and in it the box can shrink and stops at 400. A
 * long text therefore scrolls inside the box while the title and buttons stay in view.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: AppColors.blackOpacity90 },
  layer: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24 },
  card: {
    width: "100%",
    maxWidth: 400,
    maxHeight: "100%",
    gap: 16,
    padding: 20,
    borderWidth: 1,
    borderRadius: RADIUS.dialog,
  },
  title: { fontFamily: "SpaceGrotesk_Bold", fontSize: 24, lineHeight: 32 },
  box: { flexGrow: 0, flexShrink: 1, maxHeight: 400, borderWidth: 1, borderRadius: RADIUS.control },
  content: { padding: 12, wordWrap: "break-word" } as object,
});
