import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { CopyButton } from "../../copy/CopyButton";
import { FittedText } from "../../text/FittedText";
import { Text } from "../../text/Text";

type Props = {
  type: "from" | "to";
  /** Undefined stands for an unknown address. */
  addresses: readonly (string | undefined)[];
};

/** The senders or recipients of a transaction. */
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
      {rows.map((address, index) => (
        <View key={index} style={styles.row}>
          <FittedText style={[styles.address, { color: colorScheme.lightestGray }]}>
            {address ? truncateWalletAddress(address, 20, 8) : "-"}
          </FittedText>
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
  address: { fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
});
