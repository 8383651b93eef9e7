import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import type { SwapDirection } from "@/swap/relay/order";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { summaryColors } from "@/ui/summary/summaryColors";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useAirdropConfig } from "../airdrop/airdropQueries";
import { airdropAmountRaw, airdropProgress, resolveAirdropRule } from "../airdrop/airdropRules";

type Props = {
  /** The user token that's being bought or sold. */
  nvtIdentifier: string;
  direction: SwapDirection;
  chain: string | undefined;
  token: string | undefined;
  /** How much of the user token is being bought or sold. */
  toviAmountValue: string | undefined;
};

const isEvmStablecoin = (chain = "", token = "") =>
  ["bsc", "ethereum"].includes(chain) && ["usdt", "usdc"].includes(token);

/** The reward for large swaps, and how close the typed amount is to earning it. */
export function AirdropRewardCard({
  nvtIdentifier,
  direction,
  chain,
  token,
  toviAmountValue,
}: Props) {
  const { t } = useTranslation("trade");
  const { colorMode } = useColorMode();
  const { ground, line, strong, text } = summaryColors[colorMode];
  const { data: config } = useAirdropConfig(useCurrentAccountNetworkMode());
  const isBuy = direction === "buy_nvt";
  const match = resolveAirdropRule(config, nvtIdentifier, isBuy, chain);
  if (!match || (!isBuy && isEvmStablecoin(chain, token))) return null;

  const { rule, symbol, decimals, thresholdRaw, maxClaims: max } = match;
  const amount = airdropAmountRaw(toviAmountValue, decimals);
  const { met, progressPct } = airdropProgress(amount, thresholdRaw);
  const values = {
    threshold: rule.threshold_tovi,
    symbol,
    reward: rule.reward_amount,
    rewardAsset: rule.reward_asset,
    max,
  };
  return (
    <View style={[styles.card, { backgroundColor: ground, borderColor: line }, met && styles.met]}>
      <View style={styles.header}>
        <View style={[styles.badge, { backgroundColor: met ? TINT : line }]}>
          <LineIcon name="gift" size={16} color={met ? AMBER : text} />
        </View>
        <Text style={[styles.title, { color: met ? AMBER_TEXT[colorMode] : strong }]}>
          {t(met ? "airdrop.estReward" : "airdrop.reward")}
        </Text>
      </View>
      <Text style={[styles.rule, { color: text }]}>
        {t(isBuy ? "airdrop.ruleBuy" : "airdrop.ruleSell", values)}
      </Text>
      {!met && (
        <View
          role="progressbar"
          aria-label={t("airdrop.reward")}
          aria-valuenow={progressPct}
          style={[styles.track, { backgroundColor: line }]}
        >
          <View style={[styles.fill, { width: `${progressPct}%` }]} />
        </View>
      )}
      <View style={styles.note}>
        <LineIcon name="info" size={13} color={text} />
        <Text style={[styles.noteText, { color: text }]}>{t("airdrop.gasNote")}</Text>
      </View>
    </View>
  );
}

const AMBER = "#F5A524";
const TINT = "rgba(245, 165, 36, 0.14)";
/** The icon's amber would be unreadable as text on white. */
const AMBER_TEXT = { dark: AMBER, light: "#8A5200" };

const styles = StyleSheet.create({
  card: { gap: 8, padding: 14, borderWidth: 1, borderRadius: RADIUS.dialog },
  met: { borderColor: AMBER, backgroundColor: TINT },
  header: { flexDirection: "row", alignItems: "center", gap: 8 },
  badge: {
    width: 28,
    height: 28,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 14,
  },
  title: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  rule: { fontFamily: "Manrope", fontSize: 12, lineHeight: 18 },
  track: { height: 4, overflow: "hidden", borderRadius: 2 },
  fill: { height: 4, borderRadius: 2, backgroundColor: AMBER },
  note: { flexDirection: "row", gap: 6 },
  noteText: { flex: 1, fontFamily: "Manrope", fontSize: 11.5, lineHeight: 16 },
});
