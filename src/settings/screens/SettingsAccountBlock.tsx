/*
 * Draws the head of the settings page: an identicon and a name that both open the account
 * switcher, a line for the address, and the network chip below. The address line is a link to the
 * address list if `onPressAddresses` is set, otherwise a copyable short address, and nothing if
 * the address is empty. The block keeps no state and leaves opening and navigating to its
 * callbacks.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyableAddress } from "@/ui/copy/CopyableAddress";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { FittedText } from "@/ui/text/FittedText";
import { Text } from "@/ui/text/Text";
import { AccountIdenticon } from "./AccountIdenticon";
import { NetworkChip } from "./NetworkChip";

type Props = {
  accountName: string;
  /** Empty if the account has none on this chain. */
  address: string;
  /**
   * Runs for a press on either the identicon or the name.
   */
  onSwitchAccount: () => void;
  /** Opens the list of addresses. If set, a link to that list is shown instead of `address`. */
  onPressAddresses?: () => void;
};

/** The current account and network. */
export function SettingsAccountBlock({
  accountName,
  address,
  onSwitchAccount,
  onPressAddresses,
}: Props) {
  const { t } = useTranslation("settings");
  const { colorScheme } = useColorMode();
  const strong = colorScheme.lightestGray;
  // The identicon's seed is the address, or the account name if the address is empty, so an
  // account without an address on this chain still gets its own picture. The copy control receives
  // the full `address`; just the text on screen is shortened. `!!address` turns an empty string
  // into `false`, because React Native can't render a bare string inside a View.
  return (
    <View style={styles.block}>
      <View style={styles.identity}>
        <Pressable
          role="button"
          aria-label={accountName}
          onPress={onSwitchAccount}
          style={({ pressed }) => pressed && styles.pressed}
        >
          <AccountIdenticon seed={address || accountName} />
        </Pressable>
        <View style={styles.texts}>
          <Pressable
            role="button"
            aria-label={`${accountName}, ${t("switchAccount")}`}
            onPress={onSwitchAccount}
            style={({ pressed }) => [styles.nameRow, pressed && styles.pressed]}
          >
            <Text numberOfLines={2} style={[styles.name, { color: strong }]}>
              {accountName}
            </Text>
            <LineIcon name="chevronDown" size={14} color={strong} />
          </Pressable>
          {onPressAddresses && (
            <Pressable
              role="button"
              onPress={onPressAddresses}
              style={({ pressed }) => [styles.link, pressed && styles.pressed]}
            >
              <Text variant="body" style={[styles.linkText, { color: colorScheme.lightBlue }]}>
                {t("receiveAddresses")}
              </Text>
              <LineIcon name="chevronRight" size={12} color={colorScheme.lightBlue} />
            </Pressable>
          )}
          {!onPressAddresses && !!address && (
            <CopyableAddress
              value={address}
              size={12}
              gap={6}
              color={colorScheme.text}
              style={styles.address}
            >
              <FittedText style={styles.addressText}>{shortenAddress(address)}</FittedText>
            </CopyableAddress>
          )}
        </View>
      </View>
      <View style={styles.chips}>
        <NetworkChip />
      </View>
    </View>
  );
}

/**
 * The name row is stretched to the touch height, so `address` has a negative top margin that moves
 * it closer to the name. `link` has a touch height of its own and isn't moved, which keeps the two
 * press areas from overlapping.
 */
const styles = StyleSheet.create({
  block: { gap: 4 },
  identity: { flexDirection: "row", alignItems: "center", gap: 14 },
  texts: { flex: 1 },
  nameRow: { flexDirection: "row", alignItems: "center", gap: 8, minHeight: TOUCH_SIZE },
  name: { flexShrink: 1, fontFamily: "SpaceGrotesk_600", fontSize: 22, lineHeight: 26 },
  link: { flexDirection: "row", alignItems: "center", gap: 4, minHeight: TOUCH_SIZE },
  linkText: { flexShrink: 1 },
  address: { alignSelf: "flex-start", maxWidth: "100%", marginTop: -8 },
  addressText: { fontFamily: "IBMPlexMono_500", fontSize: 11.5, lineHeight: 16 },
  chips: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  pressed: { opacity: 0.62 },
});
