/*
 * Shows a contact with its QR code, and lets the user copy the address, save the code as an image,
 * send, edit or delete. The route only has a reference, and the contact is looked up in the store,
 * so edits appear without new parameters. The buttons for editing and deleting are placed in the
 * navigator's header by the component that also draws the delete dialog. The button at the bottom
 * opens one of three payment forms, depending on the chain.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useLayoutEffect, useRef } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import type Svg from "react-native-svg";
import { asEvmRecipient } from "@/base/addresses/evmAddress";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { toast, type ToastRequest } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { imageExport } from "@/platform/imageExport";
import { Button } from "@/ui/buttons/Button";
import { IconButton } from "@/ui/buttons/IconButton";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { useCopied } from "@/ui/copy/useCopied";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useBottomCtaPadding } from "@/ui/layout/useBottomCtaPadding";
import { PAGE_COLUMN, RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { useOpenTarget, type NavTarget } from "@/ui/navigation/useOpenTarget";
import { pngOf } from "@/ui/qr/pngOf";
import { fitsInQr } from "@/ui/qr/qrSquares";
import { Text } from "@/ui/text/Text";
import type { AddressBookContact } from "../addressBook";
import { ChainAvatar } from "../ChainAvatar";
import { getAddressBookChain, otherAssetsNetworkForChain } from "../chains";
import { paymentCodeOf } from "../scanning/paymentCode";
import { useAddressBookStore, useContact } from "../useAddressBookStore";
import { CARD_SIZE, ContactQrCard } from "./ContactQrCard";
import { ModalConfirmDeleteAddressBook } from "./ModalConfirmDeleteAddressBook";
import type { ContactRef, ContactRoutes } from "./routes";

/** Shows nothing if the contact doesn't exist or has been deleted. */
export function ContactDetail() {
  const { params } = useRoute<RouteProp<ContactRoutes, "contactDetail">>();
  const contact = useContact(params);
  // The content is a component of its own, so its hooks run only when there's a contact and
  // needn't deal with a missing one.
  return contact ? <ContactDetailContent {...params} contact={contact} /> : null;
}

/** Keeps the saved image sharp on any screen. */
const SCALE = 4;

/** Keeps the toast clear of the button at the bottom of the screen. */
const showToast = (type: ToastRequest["type"], text1: string) =>
  toast.show({
    type,
    position: "bottom",
    text1,
    bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
  });

type Props = ContactRef & { contact: AddressBookContact };

/**
 * `place` is what remains of the props without the contact: its id, chain and network. The
 * header's actions need all of it to find the contact again.
 */
function ContactDetailContent({ contact, ...place }: Props) {
  const { t } = useTranslation("addressBook");
  const { colorScheme } = useColorMode();
  const { chainType, networkMode } = place;
  const { nickname, address, note } = contact;
  const chain = getAddressBookChain(chainType);
  // Selects the finished text instead of the config, so a config change renders this screen again
  // only if the code itself changes.
  const qrValue = useServerConfigStore(({ serverConfig }) =>
    paymentCodeOf(chainType, address, networkMode, serverConfig),
  );
  // Older versions accepted any text as an address, even one too long for a QR code. Such a contact must still open, so
  // that the user can delete it.
  const hasQr = fitsInQr(qrValue);
  // Set only while the card is shown. The button that saves the image depends on `hasQr` as well,
  // so `saveQr` can't be started without a card.
  const card = useRef<Svg>(null);
  // Copies the plain address, which can differ from the text in the QR code.
  const { isCopied, copy } = useCopied(address);
  const strong = { color: colorScheme.lightestGray };
  const box = { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider };

  // A refused permission is thrown, so that it ends in the same `catch` as a failure to draw or
  // store the image. The function therefore never rejects, and the message about success appears
  // only after the image has been saved.
  const saveQr = async () => {
    try {
      if ((await imageExport.askToSave()) !== "granted") throw new Error("Not allowed");
      // Width and height get the same factor, so the card stays square. A card of 300, for
      // example, would become an image of 1200 by 1200.
      const size = { width: CARD_SIZE * SCALE, height: CARD_SIZE * SCALE };
      await imageExport.save({ name: "contact-qr-code.png", png: await pngOf(card.current, size) });
      showToast("success", t("qrSaved"));
    } catch {
      showToast("error", t("qrPermissionDenied"));
    }
  };

  return (
    <View style={styles.screen}>
      <HeaderActions {...place} contact={contact} />
      <ScrollView contentContainerStyle={styles.content}>
        <Text role="heading" style={[styles.nickname, strong]}>
          {nickname}
        </Text>
        <View style={[styles.chain, box]}>
          <ChainAvatar chain={chain} size={18} />
          <Text style={[styles.chainName, strong]}>{chain.displayName}</Text>
        </View>
        {hasQr && <ContactQrCard ref={card} value={qrValue} />}
        <View style={[styles.box, box]}>
          <Text selectable variant="mono" style={[styles.address, strong]}>
            {address}
          </Text>
        </View>
        <View style={styles.actions}>
          <IconButton
            color="darker"
            aria-label={t("copy")}
            IconLeft={isCopied ? CopiedIcon : CopyIcon}
            onPress={copy}
            style={styles.action}
          >
            {t(isCopied ? "copied" : "copy")}
          </IconButton>
          {hasQr && (
            <IconButton
              color="darker"
              IconLeft={DownloadIcon}
              onPress={saveQr}
              style={styles.action}
            >
              {t("saveQr")}
            </IconButton>
          )}
        </View>
        <View style={styles.note}>
          <Text variant="caption">{t("note")}</Text>
          <View style={[styles.box, box]}>
            <Text variant="body" style={note ? strong : undefined}>
              {note || t("noNote")}
            </Text>
          </View>
        </View>
      </ScrollView>
      <SendButton chainType={chainType} contact={contact} />
    </View>
  );
}

/**
 * These icons are defined outside the component to stay the same between renders. If they were
 * created inside it, React would take them for new component types and mount them again every
 * time.
 */
const CopyIcon = ({ color }: { color: string }) => <LineIcon name="copy" size={18} color={color} />;
/**
 * Takes no color from the button, so the check mark is always in the color for success.
 */
const CopiedIcon = () => <LineIcon name="check" size={18} color={AppColors.successText} />;
const DownloadIcon = ({ color }: { color: string }) => (
  <LineIcon name="download" size={18} color={color} />
);

/** Opens the form that pays on the contact's chain. */
function SendButton({ chainType, contact }: Pick<Props, "chainType" | "contact">) {
  const { t } = useTranslation("addressBook");
  const bottomPadding = useBottomCtaPadding();
  const { sendRoute } = getAddressBookChain(chainType);
  const { nickname } = contact;
  const address = asEvmRecipient(contact.address);
  // The forms expect the address under different names, so there's an entry for each. `satisfies`
  // makes the compiler demand one for every possible `sendRoute` and check its parameters against
  // that route. If a chain gets a new kind of form, this won't compile until the form is added
  // here.
  const forms = {
    send: { route: "send", params: { addressBook: { nickname, address } } },
    vexaSend: { route: "vexaSend", params: { initialAddress: address } },
    otherAssetsSend: {
      route: "otherAssetsSend",
      params: { defaultAddress: address, defaultNetwork: otherAssetsNetworkForChain(chainType) },
    },
  } satisfies { [Name in typeof sendRoute]: NavTarget<Name> };
  const open = useOpenTarget();
  return (
    <View style={[styles.footer, { paddingBottom: bottomPadding }]}>
      <Button onPress={() => open(forms[sendRoute])} style={styles.send}>
        {t("send", { name: nickname })}
      </Button>
    </View>
  );
}

/**
 * Draws nothing but the delete dialog, as its buttons appear in the navigator's header. They're
 * kept together because the button in the header opens the dialog through the state held here.
 */
function HeaderActions({ contact, contactId, chainType, networkMode }: Props) {
  const { t } = useTranslation("addressBook");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const [isDeleting, { on: askToDelete, off: cancelDelete }] = useModalToggle();
  const { redPrimary } = colorScheme;

  // The navigator keeps the options it was given, so they must be set again when something the
  // buttons use changes, such as the language or the contact's reference. `edit` is created inside
  // the effect and so needn't be a dependency. `askToDelete` is one, and should stay the same
  // between renders, or the header would be set anew each time.
  useLayoutEffect(() => {
    const edit = () =>
      navigation.navigate("editAddressBook", { mode: "edit", contactId, chainType, networkMode });
    navigation.setOptions({
      headerRight: ({ tintColor = "" }) => (
        <View style={styles.header}>
          <IconTouch aria-label={t("edit")} onPress={edit}>
            <LineIcon name="edit" size={22} color={tintColor} />
          </IconTouch>
          <IconTouch aria-label={t("common:delete")} onPress={askToDelete}>
            <LineIcon name="trash" size={24} color={redPrimary} />
          </IconTouch>
        </View>
      ),
    });
  }, [navigation, t, contactId, chainType, networkMode, askToDelete, redPrimary]);

  const confirmDelete = () => {
    const { deleteContact } = useAddressBookStore.getState();
    // The dialog closes and the screen is left only if the store reports the deletion. From then
    // on, `ContactDetail` finds no contact and shows nothing, so going back has to follow right
    // away.
    if (deleteContact(contactId, chainType, networkMode) !== "deleted") return;
    cancelDelete();
    navigation.goBack();
    // Shown after going back, so the message appears over the previous screen.
    showToast("success", t("common:deleteAddressSuccessfully"));
  };
  return (
    <ModalConfirmDeleteAddressBook
      isShowDeleteModal={isDeleting}
      addressBook={contact}
      onCancel={cancelDelete}
      onDeleteAddressBook={confirmDelete}
    />
  );
}

/**
 * The send button is outside the scrolled content, so it stays in place below a long note. A basis
 * of 0 with equal growth gives the two actions the same width whatever their texts are, and the
 * copy button takes the full width if there's no QR code to save.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, ...PAGE_COLUMN },
  header: { flexDirection: "row" },
  content: { alignItems: "center", gap: 16, padding: SCREEN_PADDING },
  nickname: { fontFamily: "SpaceGrotesk_600", fontSize: 24, lineHeight: 32, textAlign: "center" },
  chain: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingVertical: 6,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 16,
  },
  chainName: { fontFamily: "Manrope_500", fontSize: 13, lineHeight: 18 },
  box: { width: "100%", padding: 12, borderWidth: 1, borderRadius: RADIUS.card },
  // Without spaces, an address wouldn't wrap by itself.
  address: { fontSize: 13, textAlign: "center", wordBreak: "break-all" } as object,
  actions: { flexDirection: "row", gap: 12, width: "100%" },
  action: { flexGrow: 1, flexShrink: 1, flexBasis: 0 },
  note: { width: "100%", gap: 8 },
  footer: { paddingHorizontal: SCREEN_PADDING, paddingTop: 12 },
  send: { minHeight: 48 },
});
