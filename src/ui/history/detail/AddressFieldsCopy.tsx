import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "../../copy/CopyButton";
import { Text } from "../../text/Text";

type Props = {
  type: "from" | "to";
  /** Undefined for one that nobody knows. */
  addresses: readonly (string | undefined)[];
};

/** Those who paid, or were paid. */
export function AddressFieldsCopy({ type, addresses }: Props) {
  const { t } = useTranslation("wallet");
  const { colorScheme } = useColorMode();
  const rows = addresses.length > 0 ? addresses : [undefined];
  return (
    <View style={styles.list}>
      <Text role="heading" style={styles.label}>
        {t(type === "from" ? "send.from" : "send.to")}
        {rows.length > 1 && ` (${rows.length})`}
      </Text>
      {rows.map((address, at) => (
        <View key={at} style={styles.row}>
          <Text numberOfLines={1} style={[styles.address, { color: colorScheme.lightestGray }]}>
            {address ? truncateWalletAddress(address, 20, 8) : "-"}
          </Text>
          {address && <CopyButton value={address} size={14} />}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 4 },
  label: {
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 0.6,
    textTransform: "uppercase",
  },
  row: { flexDirection: "row", alignItems: "center", minHeight: 28, gap: 4 },
  address: { flexShrink: 1, fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
});
