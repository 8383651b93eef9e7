import { StyleSheet, View } from "react-native";
import { CoinActions } from "@/ui/home/CoinActions";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { CHAIN_BADGE, TOKEN_ICON_REGISTRY } from "@/ui/tokens/tokenIcons";
import { Section, Sections } from "../Section";

const ACTIONS = (
  [
    ["Send", "send"],
    ["Receive", "receive"],
    ["Burn", "flame"],
    ["Mint", "plus"],
    ["Trade", "swap"],
    ["Card", "card"],
  ] as const
).map(([label, icon]) => ({ label, icon, onPress: () => undefined, disabled: label === "Mint" }));

export const Tokens = () => (
  <Sections>
    <Section title="TokenIcon by symbol">
      <View style={styles.icons}>
        {[...Object.keys(TOKEN_ICON_REGISTRY), "XYZ", undefined].map((symbol) => (
          <View key={symbol ?? "none"} style={styles.icon}>
            <TokenIcon symbol={symbol} />
            <Text variant="caption">{symbol ?? "none"}</Text>
          </View>
        ))}
        <View style={styles.icon}>
          <TokenIcon nvtIdentifier={"ab".repeat(32)} />
          <Text variant="caption">user token</Text>
        </View>
      </View>
    </Section>
    <Section title="With a chain's badge">
      <View style={styles.icons}>
        {Object.keys(CHAIN_BADGE).map((chain) => (
          <View key={chain} style={styles.icon}>
            <TokenIcon symbol="USDT" chain={chain} showChainBadge />
            <Text variant="caption">{chain}</Text>
          </View>
        ))}
      </View>
    </Section>
    <Section title="CoinActions">
      {[2, 4, 6].map((count) => (
        <View key={count} style={styles.edges}>
          <CoinActions actions={ACTIONS.slice(0, count)} />
        </View>
      ))}
    </Section>
    <Section title="From 20 to 64">
      <View style={styles.sizes}>
        {[20, 26, 32, 44, 64].map((size) => (
          <TokenIcon key={size} symbol="ETH" chain="ethereum" size={size} showChainBadge />
        ))}
      </View>
    </Section>
  </Sections>
);

const styles = StyleSheet.create({
  edges: { marginHorizontal: -SCREEN_PADDING },
  icons: { flexDirection: "row", flexWrap: "wrap", rowGap: 16 },
  icon: { width: "25%", alignItems: "center", gap: 6 },
  sizes: { flexDirection: "row", alignItems: "center", gap: 16 },
});
