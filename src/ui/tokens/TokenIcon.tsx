import { memo } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { Text } from "../text/Text";
import { CoinFace } from "./CoinFace";
import { NvtLogo } from "./NvtLogo";
import { CHAIN_BADGE, getTokenIconEntry, resolveTokenChain } from "./tokenIcons";

type Props = {
  symbol?: string;
  /** The identifier of a user token. It decides the icon, whatever the symbol says. */
  nvtIdentifier?: string;
  /** The name, token standard, or ID of the chain shown in the badge. */
  chain?: string | number;
  size?: number;
  showChainBadge?: boolean;
  /** The color of the surface behind the icon, if it isn't the page's. */
  badgeBorderColor?: string;
  style?: StyleProp<ViewStyle>;
};

/** The icon of any coin or token. Unknown ones show the first letter of their symbol. */
export const TokenIcon = memo(function TokenIcon({
  symbol,
  nvtIdentifier,
  chain,
  size = 40,
  showChainBadge = false,
  badgeBorderColor,
  style,
}: Props) {
  const coin = getTokenIconEntry(symbol);
  return (
    <View style={[styles.frame, { width: size, height: size }, style]}>
      {nvtIdentifier ? (
        <NvtLogo identifier={nvtIdentifier} size={size} />
      ) : coin ? (
        <CoinFace coin={coin} size={size} />
      ) : (
        <LetterChip letter={symbol === undefined ? "?" : symbol.trim().slice(0, 1)} size={size} />
      )}
      {showChainBadge && <ChainBadge chain={chain} size={size} borderColor={badgeBorderColor} />}
    </View>
  );
});

const LetterChip = ({ letter, size }: { letter: string; size: number }) => (
  <View aria-hidden style={[styles.chip, { width: size, height: size, borderRadius: size / 2 }]}>
    <Text style={[styles.letter, { fontSize: Math.round(size * 0.4) }]}>
      {letter.toUpperCase()}
    </Text>
  </View>
);

type BadgeProps = { chain: Props["chain"]; size: number; borderColor: string | undefined };

function ChainBadge({ chain, size, borderColor }: BadgeProps) {
  const { colorMode } = useColorMode();
  // The configuration belongs to the current account's network mode.
  const key = useServerConfigStore(({ serverConfig, context }) =>
    resolveTokenChain(chain, context?.networkMode ?? "", serverConfig),
  );
  const badge = key && CHAIN_BADGE[key];
  if (!badge) return null;
  const page = colorMode === "light" ? AppColorsLight.background : AppColors.bgContent;
  const diameter = Math.round(size * 0.5);
  return (
    <View
      testID={`chain-badge-${key}`}
      style={[styles.badge, { borderRadius: diameter, backgroundColor: borderColor ?? page }]}
    >
      <CoinFace coin={badge} size={diameter - 2 * BADGE_BORDER} />
    </View>
  );
}

const BADGE_BORDER = 0.5;

const styles = StyleSheet.create({
  frame: { alignItems: "center", justifyContent: "center" },
  chip: {
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: AppColors.contentTertiary,
  },
  letter: { fontFamily: "SpaceGrotesk_600", color: AppColors.white },
  badge: { position: "absolute", right: -3, bottom: -3, padding: BADGE_BORDER },
});
