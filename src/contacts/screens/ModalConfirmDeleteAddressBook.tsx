/*
 * Asks the user to confirm the deletion of one contact, showing its nickname and shortened
 * address. The dialog neither deletes anything nor hides itself: it reports the choice through two
 * callbacks, and the parent controls its visibility. Going back, the X and the cancel button all
 * lead to `onCancel`, while deletion has a single button.
 */
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { Dialog } from "@/ui/layer/Dialog";
import { RADIUS } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import type { AddressBookContact } from "../addressBook";

type Props = {
  /**
   * Passed straight to `Dialog`. The parent has to set it to false after either callback, as no
   * state here does so.
   */
  isShowDeleteModal: boolean;
  /**
   * A single contact, not a whole book.
   */
  addressBook: AddressBookContact;
  onCancel: () => void;
  /**
   * Called without arguments, so the parent must know which contact is being shown.
   */
  onDeleteAddressBook: () => void;
};

export function ModalConfirmDeleteAddressBook({
  isShowDeleteModal,
  addressBook,
  onCancel,
  onDeleteAddressBook,
}: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  // Used twice: as the label of the dialog and as its visible heading.
  const title = t("sendChooseAddressBook.deletingYourContact");
  return (
    <Dialog
      visible={isShowDeleteModal}
      label={title}
      onBack={onCancel}
      buttons={
        <>
          <Button color="danger" onPress={onDeleteAddressBook}>
            {t("common:delete")}
          </Button>
          <Button color="ghost" onPress={onCancel}>
            {t("common:cancel")}
          </Button>
        </>
      }
    >
      <View style={styles.top}>
        <View style={styles.picture}>
          <LineIcon name="trash" size={28} color={colorScheme.redPrimary} />
        </View>
        <IconTouch
          aria-label={t("common:announcement.close")}
          onPress={onCancel}
          style={styles.close}
        >
          <LineIcon name="close" size={20} color={colorScheme.grayPrimary} />
        </IconTouch>
      </View>
      <Text role="heading" variant="h3" style={strong}>
        {title}
      </Text>
      <View style={[styles.contact, { backgroundColor: colorScheme.darkerGray }]}>
        <LineIcon name="addressBook" size={24} color={colorScheme.primary} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={[styles.nickname, strong]}>
            {addressBook.nickname}
          </Text>
          <FittedText style={styles.address}>
            {truncateWalletAddress(addressBook.address)}
          </FittedText>
        </View>
      </View>
      <Text variant="body">{t("sendChooseAddressBook.textConfirmDeleteAddressBook")}</Text>
    </Dialog>
  );
}

/**
 * The picture's radius of 28 is half of its 56 width and height, which makes it a circle. In
 * `texts`, `flex: 1` takes the width left beside the icon, and `minWidth: 0` lets the column be
 * narrower than its text, so a long nickname is cut to one line instead of widening the row.
 */
const styles = StyleSheet.create({
  top: { flexDirection: "row", alignItems: "flex-start", justifyContent: "space-between" },
  // Aligns the X with the edge, rather than its larger touch area.
  close: { marginTop: -12, marginRight: -12 },
  picture: {
    width: 56,
    height: 56,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 28,
    backgroundColor: "rgba(225, 25, 0, 0.14)",
  },
  contact: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    padding: 12,
    borderRadius: RADIUS.card,
  },
  texts: { flex: 1, minWidth: 0 },
  nickname: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  address: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 18 },
});
