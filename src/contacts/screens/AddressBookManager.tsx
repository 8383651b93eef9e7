/*
 * Draws the address book as one flat list. `addressBookRows` turns the stored books, the network,
 * the search text and the expansion state into rows: chain headings, contacts, and a placeholder
 * for an empty chain. Pressing a heading or typing in the search field changes state here, which
 * leads to new rows, while pressing a contact opens its detail screen. A chain and its contacts
 * look like one card, but no element surrounds them; the rows' borders and corners create that
 * look.
 */
import { useNavigation } from "@react-navigation/native";
import { useCallback, useLayoutEffect, useMemo, useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { CopyButton } from "@/ui/copy/CopyButton";
import { TextField } from "@/ui/fields/TextField";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LongList } from "@/ui/lists/LongList";
import { PAGE_COLUMN, RADIUS, SCREEN_PADDING } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { addressBookRows, type AddressBookRow, type Expansion } from "../addressBookRows";
import { ChainAvatar } from "../ChainAvatar";
import { useAddressBookStore } from "../useAddressBookStore";

/** All contacts of the current network, grouped by chain. */
export function AddressBookManager() {
  const { t } = useTranslation("addressBook");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  const { bottom } = useSafeAreaInsets();
  const networkMode = useCurrentAccountNetworkMode();
  // Subscribed, so that contacts added, edited or deleted on other screens show up here.
  const books = useAddressBookStore((state) => state.books);
  const [search, setSearch] = useState("");
  // Has entries only for chains whose heading was pressed. For the others, `addressBookRows`
  // decides whether they're expanded.
  const [expansion, setExpansion] = useState<Expansion>({});
  const rows = useMemo(
    () => addressBookRows(books, networkMode, search, expansion),
    [books, networkMode, search, expansion],
  );

  // The header is drawn by the navigator, so the button is handed over as an option. A layout
  // effect does this before the screen is painted, so the header doesn't first appear without its
  // button.
  useLayoutEffect(() => {
    navigation.setOptions({
      headerRight: ({ tintColor = "" }) => (
        <IconTouch
          aria-label={t("add")}
          onPress={() => navigation.navigate("editAddressBook", { mode: "add" })}
        >
          <LineIcon name="plus" size={24} color={tintColor} />
        </IconTouch>
      ),
    });
  }, [navigation, t]);

  // Stays the same function while the user types, as `search` isn't a dependency. A new function
  // on every letter could make the list render all its visible rows again.
  const renderRow = useCallback(
    ({ item }: { item: AddressBookRow }) => {
      if (item.kind === "chain") {
        const { chain, isExpanded } = item;
        // Stores the opposite of what the row shows, not of the stored value, which may be
        // missing. For example, the first press on a chain that's expanded without an entry stores
        // `false`.
        const toggle = () => setExpansion((all) => ({ ...all, [chain.chainType]: !isExpanded }));
        return <ChainRow {...item} onPress={toggle} />;
      }
      if (item.kind === "empty") return <EmptyRow />;
      const { contact, chain } = item;
      // Passes a reference instead of the contact, so the detail screen looks up the current data
      // itself.
      const open = () =>
        navigation.navigate("contactDetail", {
          contactId: contact.id,
          chainType: chain.chainType,
          networkMode,
        });
      return <ContactRow {...item} onPress={open} />;
    },
    [navigation, networkMode],
  );

  // Without rows, the notice appears below the search field, which stays usable. The bottom
  // padding comes after `page`, so it replaces that side of its `padding`. With "handled", the
  // first tap on a row works even while the keyboard is open.
  return (
    <LongList
      data={rows ?? []}
      rowHeight={ROW_HEIGHT}
      keyExtractor={keyOf}
      renderItem={renderRow}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={[styles.page, { paddingBottom: bottom + 24 }]}
      ListHeaderComponent={
        <TextField
          value={search}
          onChangeText={setSearch}
          placeholder={t("searchPlaceholder")}
          aria-label={t("searchPlaceholder")}
          autoCapitalize="none"
          autoCorrect={false}
        />
      }
      ListEmptyComponent={
        <View role="status" style={styles.nothing}>
          <LineIcon name="search" size={40} color={colorScheme.grayPrimary} />
          <Text variant="body">{t("noSearchResults")}</Text>
        </View>
      }
    />
  );
}

/**
 * The list is given one height for all rows, so they have to match it. A heading does so with a
 * minimum height of 52 and a margin of 12 above it, which together make 64. Change these numbers
 * together.
 */
const ROW_HEIGHT = 64;

/**
 * The kind is part of the key because a heading and the placeholder below it share the chain type:
 * "chain KELV" and "empty KELV" stay distinct.
 */
const keyOf = (row: AddressBookRow): string =>
  `${row.kind} ${row.kind === "contact" ? row.contact.id : row.chain.chainType}`;

/**
 * The colors shared by all rows of a card. It calls a hook, so a row must call it on every render,
 * never under a condition.
 */
function useFrame() {
  const { colorScheme } = useColorMode();
  return { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider };
}

type ChainRowProps = Extract<AddressBookRow, { kind: "chain" }> & { onPress: () => void };

/**
 * A collapsed heading is the whole card, so it gets the rounded bottom corners too. When it's
 * expanded, the last row below has them. The pressed color comes last in the list of styles to
 * override the frame's background.
 */
function ChainRow({ chain, count, isExpanded, onPress }: ChainRowProps) {
  const { colorScheme } = useColorMode();
  const frame = useFrame();
  const strong = { color: colorScheme.lightestGray };
  return (
    <Pressable
      role="button"
      aria-expanded={isExpanded}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        styles.chain,
        frame,
        !isExpanded && styles.last,
        pressed && { backgroundColor: colorScheme.darkerGray },
      ]}
    >
      <ChainAvatar chain={chain} size={20} />
      <Text style={[styles.chainName, strong]}>{chain.displayName}</Text>
      <Text variant="caption">{count}</Text>
      <LineIcon
        name={isExpanded ? "chevronDown" : "chevronRight"}
        size={18}
        color={colorScheme.grayPrimary}
      />
    </Pressable>
  );
}

/**
 * Stands where a chain's contacts would be and closes the card itself, so its bottom corners are
 * always rounded.
 */
function EmptyRow() {
  const { t } = useTranslation("addressBook");
  return (
    <View style={[styles.row, styles.last, useFrame()]}>
      <Text variant="body">{t("emptyChain")}</Text>
    </View>
  );
}

type ContactRowProps = Extract<AddressBookRow, { kind: "contact" }> & { onPress: () => void };

/**
 * The texts and the arrow ignore touches, which therefore reach the button behind them; the copy
 * button takes its own. The address is shortened only for display: the label and the copy button
 * have it in full.
 */
function ContactRow({ contact, isLast, onPress }: ContactRowProps) {
  const { colorScheme } = useColorMode();
  const { nickname, address } = contact;
  return (
    <View style={[styles.row, useFrame(), isLast && styles.last]}>
      {/* The button is behind the texts, not around them, since buttons can't be nested. */}
      <Pressable
        role="button"
        aria-label={`${nickname}, ${address}`}
        onPress={onPress}
        style={({ pressed }) => [
          StyleSheet.absoluteFill,
          pressed && { backgroundColor: colorScheme.darkerGray },
        ]}
      />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.nickname, { color: colorScheme.lightestGray }]}>
          {nickname}
        </Text>
        <FittedText style={styles.address}>
          {truncateWalletAddress(address, 8, 6, "…", 16)}
        </FittedText>
      </View>
      <CopyButton value={address} size={18} color={colorScheme.grayPrimary} />
      <View style={styles.untouchable}>
        <LineIcon name="chevronRight" size={18} color={colorScheme.grayPrimary} />
      </View>
    </View>
  );
}

/**
 * Rows have no top border, since the row above already draws that line; only the heading adds one.
 * `overflow` clips the pressed background to the rounded corners.
 */
const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, padding: SCREEN_PADDING },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: ROW_HEIGHT,
    paddingHorizontal: 16,
    overflow: "hidden",
    borderWidth: 1,
    borderTopWidth: 0,
  },
  chain: {
    minHeight: 52,
    marginTop: 12,
    borderTopWidth: 1,
    borderTopLeftRadius: RADIUS.card,
    borderTopRightRadius: RADIUS.card,
  },
  last: { borderBottomLeftRadius: RADIUS.card, borderBottomRightRadius: RADIUS.card },
  chainName: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 15, lineHeight: 20 },
  texts: { flex: 1, minWidth: 0, gap: 2, pointerEvents: "none" },
  nickname: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  address: { fontFamily: "IBMPlexMono", fontSize: 12, lineHeight: 18 },
  untouchable: { pointerEvents: "none" },
  nothing: { alignItems: "center", gap: 12, paddingTop: 64 },
});
