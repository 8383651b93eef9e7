/*
 * Renders an address as a single copyable row in the colors of the current mode, with the
 * account's name as a badge in front if there is one.
 */
import { StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { CopyableAddress } from "@/ui/copy/CopyableAddress";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";

/** Shows a shortened address, and copies the full one. */
export function AddressValue({ address, accountName }: { address: string; accountName?: string }) {
  const { colorMode, colorScheme } = useColorMode();
  const { strong } = summaryColors[colorMode];
  // Without an address there's nothing to copy, so a plain dash takes the place of the copyable
  // row.
  if (!address) return <Text style={{ color: strong }}>—</Text>;
  return (
    <CopyableAddress value={address} size={13} gap={5} style={styles.row}>
      {!!accountName && (
        <View style={[styles.badge, { backgroundColor: colorScheme.darkerGray }]}>
          <Text numberOfLines={1} style={[styles.name, { color: strong }]}>
            {accountName}
          </Text>
        </View>
      )}
      <Text numberOfLines={1} style={[styles.address, { color: strong }]}>
        {shortenAddress(address)}
      </Text>
    </CopyableAddress>
  );
}

/**
 * Only the badge may shrink, and it's at most 96 wide. A long account name is therefore cut off
 * before the shortened address loses any characters, which matter more for telling addresses
 * apart.
 */
const styles = StyleSheet.create({
  row: { maxWidth: "100%", marginVertical: -12, justifyContent: "flex-end" },
  badge: { flexShrink: 1, maxWidth: 96, paddingHorizontal: 6, paddingVertical: 1, borderRadius: 6 },
  name: { fontFamily: "Manrope_600", fontSize: 11, lineHeight: 16 },
  address: { flexShrink: 0, fontFamily: "IBMPlexMono_500", fontSize: 12, lineHeight: 20 },
});
