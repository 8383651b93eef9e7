/*
 * Shows a fixed recipient: the nickname, and the address below it. It has no state and no
 * callbacks, so the recipient can't be changed from here.
 */
import { StyleSheet, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { useColorMode } from "@/base/settings/useColorMode";
import { HighlightedAddress } from "@/ui/text/HighlightedAddress";
import { Text } from "@/ui/text/Text";

/**
 * Pass the full `address`; it's shortened here, for display only, before it reaches
 * `HighlightedAddress`.
 */
type Props = { nickname: string; address: string };

/** A recipient chosen before the form opened, shown instead of the address field. */
export function ChosenContact({ nickname, address }: Props) {
  const { colorScheme } = useColorMode();
  const strong = { color: colorScheme.lightestGray };
  return (
    <View style={styles.box}>
      <Text style={[styles.nickname, strong]}>{nickname}</Text>
      <HighlightedAddress address={truncateWalletAddress(address)} style={styles.address} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: 4 },
  nickname: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 22 },
  address: { fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
});
