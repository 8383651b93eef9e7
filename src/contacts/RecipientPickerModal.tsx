/*
 * Lets the user pick one of their own accounts or saved contacts on a chain, and passes its
 * nickname and address to the caller. The outer component draws the sheet and creates the scroll
 * link between sheet and list; the inner one holds the search text. On each render, the recipients
 * and the search become one flat list in which titles and entries are mixed, and each row's shape
 * decides how it's drawn. Choosing an entry reports it first and closes the sheet second.
 */
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LongList } from "@/ui/lists/LongList";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useSheetScroll } from "@/ui/sheets/useSheetScroll";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import { searchContacts } from "./addressBook";
import type { AddressBookChainType } from "./chains";
import { useRecipientOptions, type QuickRecipient } from "./useRecipientOptions";

/**
 * Only these two fields leave the picker. The `key` and `source` of a `QuickRecipient` serve the
 * list alone.
 */
type Recipient = Pick<QuickRecipient, "nickname" | "address">;

type Props = {
  visible: boolean;
  chainType: AddressBookChainType;
  onClose: () => void;
  onSelect: (recipient: Recipient) => void;
};

/** The sheet for choosing the recipient of a send form. */
export function RecipientPickerModal({ visible, onClose, ...picker }: Props) {
  const { t } = useTranslation("wallet");
  // Both halves must come from the same call: the sheet gets the first as its scroll offset ref,
  // and the list spreads the second into its props.
  const [scrolled, listScroll] = useSheetScroll();
  const title = t("sendChooseAddressBook.addressBook");
  return (
    <BottomSheetDrawer
      visible={visible}
      label={title}
      onClose={onClose}
      snapPoints={["72%"]}
      enableDynamicSizing={false}
      keyboardBehavior="interactive"
      contentScrollOffsetRef={scrolled}
    >
      <BottomSheetModalHeader
        title={title}
        actionLabel={t("common:cancel")}
        onPressActionButton={onClose}
      />
      <Picker {...picker} onClose={onClose} listScroll={listScroll} />
    </BottomSheetDrawer>
  );
}

/**
 * The order here is the order on screen. Each `source` must equal the `source` of the recipients
 * below that title, because `rowsOf` drops recipients that match no section.
 */
const SECTIONS = [
  { source: "account", title: "sendChooseAddressBook.yourAccounts" },
  { source: "contact", title: "sendChooseAddressBook.contacts" },
] as const;

/**
 * Titles have no `key` property, and that is how `keyOf` and `renderItem` tell them from
 * recipients. A section with a `key` would be drawn as a recipient.
 */
type Row = QuickRecipient | (typeof SECTIONS)[number];

/**
 * A title can use its `source` as the key because each section appears at most once in the list.
 */
const keyOf = (row: Row): string => ("key" in row ? row.key : row.source);

/** The sections with their titles. Sections without matches are left out. */
function rowsOf(recipients: readonly QuickRecipient[], search: string): Row[] {
  // An empty search keeps everyone, since every string includes "". With the account Ada and the
  // contacts Bob and Cy, the search "bo" gives the contacts title and Bob, provided that no
  // address contains "bo".
  const found = searchContacts(recipients, search);
  return SECTIONS.flatMap((section): Row[] => {
    const entries = found.filter(({ source }) => source === section.source);
    return entries.length > 0 ? [section, ...entries] : [];
  });
}

/**
 * The type of `listScroll` is taken from the hook's result, so it follows any change there.
 */
type PickerProps = Omit<Props, "visible"> & { listScroll: ReturnType<typeof useSheetScroll>[1] };

/** Mounted with the sheet, so that the search is empty each time it opens. */
function Picker({ chainType, onClose, onSelect, listScroll }: PickerProps) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const { bottom } = useSafeAreaInsets();
  const recipients = useRecipientOptions(chainType);
  const [search, setSearch] = useState("");
  // `item` is a whole `QuickRecipient` at runtime, and the type alone wouldn't remove its other
  // fields. Building a new object does.
  const pick = ({ nickname, address }: Recipient) => {
    onSelect({ nickname, address });
    onClose();
  };
  const searchText = t("sendChooseAddressBook.searchForSavedNickname");
  // Each keystroke sets `search`, which renders again and filters the rows. With "handled", a tap
  // on a row counts even while the keyboard is open, instead of only closing it. The bottom
  // padding adds the safe area inset, so an inset of 34 gives 50.
  return (
    <LongList
      data={rowsOf(recipients, search)}
      rowHeight={ROW_HEIGHT}
      keyExtractor={keyOf}
      renderItem={({ item }) =>
        "key" in item ? (
          <RecipientRow recipient={item} onPress={() => pick(item)} />
        ) : (
          <Text role="heading" variant="caption" style={styles.caption}>
            {t(item.title)}
          </Text>
        )
      }
      {...listScroll}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.content, { paddingBottom: bottom + 16 }]}
      ListHeaderComponent={
        <TextField
          value={search}
          onChangeText={setSearch}
          placeholder={searchText}
          aria-label={searchText}
          autoCapitalize="none"
          autoCorrect={false}
        />
      }
      ListEmptyComponent={
        <View role="status" style={styles.nobody}>
          <LineIcon name="accounts" size={40} color={colorScheme.grayPrimary} />
          <Text variant="body">
            {t(
              search === ""
                ? "sendChooseAddressBook.noContacts"
                : "sendChooseAddressBook.noMatchesFound",
            )}
          </Text>
        </View>
      }
    />
  );
}

/**
 * Used both as the list's `rowHeight` and as the minimum height of a recipient row, so the two
 * stay equal. It must stay above `styles`, which reads it while the module loads; `Picker` reads
 * it only when it renders.
 */
const ROW_HEIGHT = 60;

function RecipientRow({ recipient, onPress }: { recipient: Recipient; onPress: () => void }) {
  const { colorScheme } = useColorMode();
  const { nickname, address } = recipient;
  // The label has the full address, while the visible text is shortened. `Array.from` splits the
  // nickname by code points, so an emoji at the start isn't cut in half. An empty nickname gives
  // undefined, which draws no letter.
  return (
    <Pressable
      role="button"
      aria-label={`${nickname}, ${address}`}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.avatar}>
        <Text style={[styles.letter, { color: colorScheme.lightBlue }]}>
          {Array.from(nickname)[0]?.toUpperCase()}
        </Text>
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.nickname, { color: colorScheme.lightestGray }]}>
          {nickname}
        </Text>
        <FittedText style={styles.address}>{truncateWalletAddress(address)}</FittedText>
      </View>
      <LineIcon name="chevronRight" size={18} color={colorScheme.grayPrimary} />
    </Pressable>
  );
}

/**
 * `minWidth: 0` lets the text column shrink below the width of its content, so that a long
 * nickname is cut off and the chevron keeps its place.
 */
const styles = StyleSheet.create({
  content: { flexGrow: 1, padding: SCREEN_PADDING },
  caption: { marginTop: 16, marginBottom: 4, letterSpacing: 0.5, textTransform: "uppercase" },
  row: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: ROW_HEIGHT },
  pressed: { opacity: 0.6 },
  avatar: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 12,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  letter: { fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 22 },
  texts: { flex: 1, minWidth: 0 },
  nickname: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  address: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 18 },
  nobody: { alignItems: "center", gap: 12, paddingTop: 48 },
});
