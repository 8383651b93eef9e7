/*
 * Renders a single announcement in a dialog, with the image and text as its content and the
 * checkbox, link and close buttons in the button area. The modal holds just the tick; the caller
 * supplies the announcement and decides when the dialog is visible. Back, the close button and the
 * link button all go through `close`, which hands the tick to `onClose`, and the caller decides
 * what that means for later unlocks. Content and buttons are keyed by the announcement's ID, so
 * React mounts them afresh when another ID arrives.
 */
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { externalLinks } from "@/platform/externalLinks";
import { Button } from "@/ui/buttons/Button";
import { OutlinedButton } from "@/ui/buttons/OutlinedButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { Dialog } from "@/ui/layer/Dialog";
import { Text } from "@/ui/text/Text";
import { announcementImageUri, type Announcement } from "./announcement";
import { AnnouncementImage } from "./AnnouncementImage";

type Props = {
  visible: boolean;
  /**
   * Undefined when there's nothing to show. The dialog then falls back to the generic label and
   * has neither content nor buttons.
   */
  announcement: Announcement | undefined;
  onClose: (dontShowAgain: boolean) => void;
};

export function AnnouncementModal({ visible, announcement, onClose }: Props) {
  const { t } = useTranslation("common");
  // Kept by ID, so that the next announcement's checkbox starts out unchecked.
  const [tickedId, setTickedId] = useState<Announcement["id"]>();
  // The undefined check matters: with no announcement and no tick, both IDs would be undefined and
  // compare as equal. With ID 2 ticked, an announcement with ID 3 gives false, so no reset is
  // needed.
  const isTicked = announcement !== undefined && tickedId === announcement.id;
  // Takes no arguments, so that a press event from a button can't be passed on as `dontShowAgain`.
  const close = () => onClose(isTicked);
  return (
    <Dialog
      visible={visible}
      label={announcement?.title || t("announcement.title")}
      onBack={close}
      buttons={
        announcement && (
          <AnnouncementActions
            key={announcement.id}
            announcement={announcement}
            isTicked={isTicked}
            onTick={() => setTickedId(isTicked ? undefined : announcement.id)}
            onClose={close}
          />
        )
      }
    >
      {announcement && <AnnouncementCard key={announcement.id} announcement={announcement} />}
    </Dialog>
  );
}

/**
 * Catches the failure here because the caller doesn't await the result. Otherwise, a link that
 * can't be opened would end as an unhandled rejection.
 */
async function openLink(link: string) {
  try {
    await externalLinks.open(link);
  } catch (error) {
    console.warn("[announcement] open link failed", link, error);
  }
}

/** The buttons don't scroll, so a longer caption could push the close button off the screen. */
const MAX_CAPTION_LENGTH = 80;

/**
 * A text of exactly 80 characters stays whole; one of 81 becomes its first 80 plus the ellipsis.
 */
const captionOf = (text: string): string =>
  text.length > MAX_CAPTION_LENGTH ? `${text.slice(0, MAX_CAPTION_LENGTH)}…` : text;

function AnnouncementCard({ announcement }: { announcement: Announcement }) {
  const { id, title, message, image_url } = announcement;
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  // A missing or empty `image_url` stays falsy here, so no URL is built and the image is left out.
  const uri = image_url && announcementImageUri(image_url, id);
  return (
    <>
      {uri ? <AnnouncementImage uri={uri} /> : null}
      <Text variant="h3" style={[styles.title, { color: colorScheme.lightestGray }]}>
        {title || t("announcement.title")}
      </Text>
      <Text variant="body">{message}</Text>
    </>
  );
}

type AnnouncementActionsProps = {
  announcement: Announcement;
  isTicked: boolean;
  onTick: () => void;
  onClose: () => void;
};

/**
 * The checkbox is offered for "every_open" alone, because closing any other announcement already
 * dismisses it for good.
 */
function AnnouncementActions({
  announcement,
  isTicked,
  onTick,
  onClose,
}: AnnouncementActionsProps) {
  const { link_url, button_text } = announcement;
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  // Below a link button, the close button is outlined; on its own, it takes the style the link
  // button would have had. A link without a caption, or a caption without a link, adds no link
  // button.
  const CloseButton = link_url && button_text ? OutlinedButton : Button;
  return (
    <>
      {announcement.display_frequency === "every_open" && (
        <Pressable
          role="checkbox"
          aria-checked={isTicked}
          onPress={onTick}
          {...pressOnSpace(onTick)}
          style={styles.choice}
        >
          <View
            style={[
              styles.box,
              { borderColor: isTicked ? colorScheme.primary : colorScheme.grayPrimary },
              isTicked && { backgroundColor: colorScheme.primary },
            ]}
          >
            {isTicked && <LineIcon name="check" size={16} color={AppColors.white} />}
          </View>
          <Text variant="body">{t("announcement.dontShowAgain")}</Text>
        </Pressable>
      )}
      {link_url && button_text ? (
        <Button
          onPress={() => {
            // Closing comes first, so the dialog goes away whether or not the link opens.
            // `link_url` was read during this render, so the next announcement moving up can't
            // change which link is opened.
            onClose();
            void openLink(link_url);
          }}
        >
          {captionOf(button_text)}
        </Button>
      ) : null}
      <CloseButton onPress={onClose}>{t("announcement.close")}</CloseButton>
    </>
  );
}

const styles = StyleSheet.create({
  title: { textAlign: "center" },
  choice: { flexDirection: "row", alignItems: "center", minHeight: 44, gap: 10 },
  box: {
    alignItems: "center",
    justifyContent: "center",
    width: 22,
    height: 22,
    borderWidth: 1.5,
    borderRadius: 6,
  },
});
