/*
 * Draws a chain's picture, or a colored circle with its letter if there is none to show.
 */
import { StyleSheet, View } from "react-native";
import { Text } from "@/ui/text/Text";
import { CoinFace } from "@/ui/tokens/CoinFace";
import type { AddressBookChain } from "./chains";

type Props = {
  chain: AddressBookChain;
  size: number;
  /** If false, the wallet's own chains show a letter instead of their logo. */
  withLogo?: boolean;
};

export function ChainAvatar({ chain, size, withLogo = true }: Props) {
  // A logo wins over an icon. With withLogo false, a chain that has only a logo falls through to
  // its letter.
  const picture = withLogo ? (chain.logo ?? chain.icon) : chain.icon;
  if (picture) return <CoinFace coin={picture} size={size} />;
  // Scales with the size: 40 gives a radius of 20, a letter of 22 and a line height of 40.
  const circle = {
    width: size,
    height: size,
    borderRadius: size / 2,
    backgroundColor: chain.color,
  };
  return (
    <View aria-hidden style={[styles.badge, circle]}>
      <Text style={[styles.letter, { fontSize: size * 0.55, lineHeight: size }]}>
        {chain.letter}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { alignItems: "center", justifyContent: "center" },
  letter: { color: "#FFFFFF", fontFamily: "Manrope_600" },
});
