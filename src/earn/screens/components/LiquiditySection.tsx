import { StyleSheet, View } from "react-native";
import { formatPoolTokenAmount } from "../../liquidity/pool";
import type { BridgeLiquidityPosition } from "../../liquidity/positions";
import type { useBridgeLiquidityPosition } from "../../liquidity/useBridgeLiquidity";
import { useClaimBridgeRewards } from "../../liquidity/useClaimBridgeRewards";
import { useTranslation } from "@/i18n/useTranslation";
import { Badge, Card, ValueRow } from "./Card";
import { useTradeTheme } from "./tradeTheme";
import { EndLink, TradeButton } from "./TradeButton";
import { TradeText } from "./TradeText";

type Props = {
  liquidity: ReturnType<typeof useBridgeLiquidityPosition>;
  manageCaption: string;
  onManage: () => void;
};

/**
 * The liquidity that the wallet has provided to the bridge, with buttons to claim its rewards. Empty if there's none.
 */
export function LiquiditySection({ liquidity, manageCaption, onManage }: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const { claim, isClaiming } = useClaimBridgeRewards();
  const { positions, totalPendingWei, totalClaimedWei, mayClaim } = liquidity;
  if (positions.length === 0) return null;
  return (
    <Card
      title={t("bridgeLiquidity.title")}
      aside={<EndLink onPress={onManage}>{manageCaption}</EndLink>}
    >
      <ValueRow
        label={t("bridgeLiquidity.pendingRewards")}
        value={`${formatPoolTokenAmount(totalPendingWei, 18)} ZIRED`}
      />
      <ValueRow
        label={t("bridgeLiquidity.totalClaimed")}
        value={`${formatPoolTokenAmount(totalClaimedWei, 18)} ZIRED`}
      />
      {positions.map((position) => (
        <Row
          key={position.pool.id}
          {...position}
          canClaim={mayClaim(position.pool.id, position.rewards.pending)}
          isClaiming={isClaiming(position.pool.id)}
          onClaim={() => void claim(position.pool, position.rewards.pending)}
        />
      ))}
    </Card>
  );
}

type RowProps = BridgeLiquidityPosition & {
  canClaim: boolean;
  isClaiming: boolean;
  onClaim: () => void;
};

function Row({ pool, position, rewards, canClaim, isClaiming, onClaim }: RowProps) {
  const { t } = useTranslation("tradeAndEarn");
  const { borderColor } = useTradeTheme();
  const amount = formatPoolTokenAmount(position.amount, pool.lptokenDecimals);
  return (
    <View style={[styles.row, { borderTopColor: borderColor }]}>
      <View style={styles.texts}>
        <View style={styles.title}>
          <Badge>{pool.chainName}</Badge>
          <TradeText variant="strong" numberOfLines={1} style={styles.name}>
            {pool.title}
          </TradeText>
        </View>
        <TradeText variant="caption" tone="grey">
          {`${amount} ${pool.lptokenSymbol}  ·  `}
          <TradeText variant="caption" tone={rewards.pending > 0n ? "primary" : "grey"}>
            {`${formatPoolTokenAmount(rewards.pending, 18)} ZIRED`}
          </TradeText>
        </TradeText>
      </View>
      <TradeButton isSmall disabled={!canClaim} loading={isClaiming} onPress={onClaim}>
        {t("bridgeLiquidity.claim")}
      </TradeButton>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1, gap: 4 },
  title: { flexDirection: "row", alignItems: "center", gap: 8 },
  name: { flexShrink: 1 },
});
