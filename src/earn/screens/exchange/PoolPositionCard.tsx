import { StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { getSwapTokenByAddress } from "../../contracts/swapTokens";
import { feeText, maxTickOf, type PoolPosition } from "../../exchange/poolPositions";
import { chineseOr } from "../../chineseOr";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "../components/Card";
import { TradeButton } from "../components/TradeButton";
import { TradeText } from "../components/TradeText";

type Props = {
  position: PoolPosition;
  onCollect: (tokenId: bigint) => void;
  onRemove: (position: PoolPosition) => void;
  isLoading?: boolean;
};

export function PoolPositionCard({ position, onCollect, onRemove, isLoading = false }: Props) {
  const { networkMode } = useVexaWallet();
  const { tokenId, fee, tickLower, tickUpper, liquidity } = position;
  const tokenAt = (address: string, otherwise: string) => {
    const { symbol = otherwise, decimals = 18 } = getSwapTokenByAddress(address, networkMode) ?? {};
    return { symbol, decimals };
  };
  const sides = [
    { ...tokenAt(position.token0, "Token0"), owed: position.tokensOwed0 },
    { ...tokenAt(position.token1, "Token1"), owed: position.tokensOwed1 },
  ];
  const hasFees = sides.some(({ owed }) => owed > 0n);
  const isFullRange = -tickLower === maxTickOf(3000) && tickUpper === maxTickOf(3000);
  return (
    <Card
      title={sides.map(({ symbol }) => symbol).join(" / ")}
      aside={
        <View style={styles.aside}>
          <Badge>{feeText(fee)}</Badge>
          <TradeText tone="grey">{`#${tokenId}`}</TradeText>
        </View>
      }
    >
      <ValueRow
        label={chineseOr("流动性", "tradeAndEarn:pool.liquidity")}
        value={
          liquidity > 0n
            ? chineseOr("有效", "tradeAndEarn:pool.active")
            : chineseOr("已移除", "tradeAndEarn:pool.closed")
        }
        tone={liquidity > 0n ? "light" : "grey"}
      />
      <ValueRow
        label={chineseOr("价格范围", "tradeAndEarn:pool.priceRange")}
        value={
          isFullRange
            ? chineseOr("全范围", "tradeAndEarn:pool.fullRange")
            : `${tickLower} ↔ ${tickUpper}`
        }
      />
      {hasFees && (
        <>
          <TradeText variant="strong">
            {chineseOr("待领取手续费", "tradeAndEarn:pool.pendingFees")}
          </TradeText>
          {sides.map(({ symbol, decimals, owed }) => (
            <ValueRow
              key={symbol}
              label={symbol}
              value={bn(owed).shiftedBy(-decimals).toFixed(6)}
            />
          ))}
          <TradeButton kind="outlined" disabled={isLoading} onPress={() => onCollect(tokenId)}>
            {chineseOr("领取手续费", "tradeAndEarn:pool.collectFees")}
          </TradeButton>
        </>
      )}
      {liquidity > 0n && (
        <TradeButton kind="danger" disabled={isLoading} onPress={() => onRemove(position)}>
          {chineseOr("移除流动性", "tradeAndEarn:pool.removeLiquidity")}
        </TradeButton>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  aside: { flexDirection: "row", alignItems: "center", gap: 8 },
});
