import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import {
  type BridgeLiquidityPool,
  formatDepositDate,
  formatPoolTokenAmount,
} from "../../liquidity/pool";
import type { BridgeLiquidityPosition } from "../../liquidity/positions";
import {
  useBridgeLiquidityPools,
  useBridgeLiquidityPosition,
} from "../../liquidity/useBridgeLiquidity";
import { useClaimBridgeRewards } from "../../liquidity/useClaimBridgeRewards";
import { useAddBridgeLiquidity, useRemoveBridgeLiquidity } from "../../liquidity/useLiquidityFlow";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "../components/Card";
import { Choices } from "../components/Choices";
import { ListQueryBoundary } from "../components/ListQueryBoundary";
import { useTradeTheme } from "../components/tradeTheme";
import { EmptyState } from "../components/EmptyState";
import { TradeButton } from "../components/TradeButton";
import { TradePage } from "../components/TradePage";
import { TradeText } from "../components/TradeText";
import { AmountModal } from "./AmountModal";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";

/** Lets users add liquidity to the bridge, remove it, and claim its rewards. */
export function BridgeLiquidityScreen() {
  const { networkMode, address } = useVexaWallet();
  return <Liquidity key={`${networkMode}${address}`} />;
}

function Liquidity() {
  const { t } = useTranslation("tradeAndEarn");
  const theme = useTradeTheme();
  const { isConnected } = useVexaWallet();
  const pools = useBridgeLiquidityPools();
  const liquidity = useBridgeLiquidityPosition(pools.data);
  const { positions, totalPendingWei, totalClaimedWei, mayClaim } = liquidity;
  const { claim, isClaiming } = useClaimBridgeRewards();
  const [tab, setTab] = useState<"pools" | "positions">("pools");
  const [adding, setAdding] = useState<BridgeLiquidityPool>();
  const [redeeming, setRedeeming] = useState<BridgeLiquidityPosition>();

  const list = tab === "pools" ? pools : liquidity.query;
  // Positions are never fetched if there are no pools.
  const shouldFetch = tab === "pools" || pools.data?.length !== 0;
  const isEmpty = tab === "pools" ? pools.data?.length === 0 : positions.length === 0;
  return (
    <TradePage
      missing={!isConnected && t("bridgeLiquidity.connectWallet")}
      header={
        <Choices
          isBar
          label={t("bridgeLiquidity.title")}
          choices={[
            { id: "pools", caption: t("bridgeLiquidity.tab_pools") },
            {
              id: "positions",
              caption: `${t("bridgeLiquidity.tab_positions")}${positions.length > 0 ? ` (${positions.length})` : ""}`,
            },
          ]}
          chosen={tab}
          onChoose={setTab}
        />
      }
    >
      <View>
        <TradeText role="heading" variant="title">
          {t("bridgeLiquidity.title")}
        </TradeText>
        <TradeText tone="grey">{t("bridgeLiquidity.subtitle")}</TradeText>
      </View>
      {tab === "positions" && (totalPendingWei > 0n || totalClaimedWei > 0n) && (
        <Card title={t("bridgeLiquidity.myRewards")}>
          <ValueRow
            label={t("bridgeLiquidity.pendingRewards")}
            value={`${formatPoolTokenAmount(totalPendingWei, 18)} ZIRED`}
            tone="success"
          />
          <ValueRow
            label={t("bridgeLiquidity.totalClaimed")}
            value={`${formatPoolTokenAmount(totalClaimedWei, 18)} ZIRED`}
          />
        </Card>
      )}
      <ListQueryBoundary
        needs={shouldFetch ? [pools, list] : [pools]}
        loading={
          <View style={styles.loading}>
            <LoadingIndicator size="small" color={theme.primary} />
            <TradeText tone="grey">
              {t(
                tab === "pools"
                  ? "bridgeLiquidity.loadingPools"
                  : "bridgeLiquidity.loadingPositions",
              )}
            </TradeText>
          </View>
        }
        isEmpty={isEmpty}
        empty={
          <>
            <EmptyState
              title={t(tab === "pools" ? "bridgeLiquidity.noPools" : "bridgeLiquidity.noPositions")}
            />
            {tab === "positions" && (
              <TradeButton kind="link" onPress={() => setTab("pools")}>
                {t("bridgeLiquidity.goToPools")}
              </TradeButton>
            )}
          </>
        }
      >
        {tab === "pools"
          ? pools.data?.map((pool) => (
              <PoolCard key={pool.id} pool={pool} onAddLiquidity={() => setAdding(pool)} />
            ))
          : positions.map((one) => (
              <PositionCard
                key={one.pool.id}
                {...one}
                canClaim={mayClaim(one.pool.id, one.rewards.pending)}
                isClaiming={isClaiming(one.pool.id)}
                onClaim={() => void claim(one.pool, one.rewards.pending)}
                onRedeem={() => setRedeeming(one)}
              />
            ))}
      </ListQueryBoundary>
      {adding && <AddLiquidityModal pool={adding} onClose={() => setAdding(undefined)} />}
      {redeeming && (
        <RedeemModal
          pool={redeeming.pool}
          lpAmount={redeeming.position.amount}
          onClose={() => setRedeeming(undefined)}
        />
      )}
    </TradePage>
  );
}

type ModalProps = { pool: BridgeLiquidityPool; onClose: () => void };

function AddLiquidityModal({ pool, onClose }: ModalProps) {
  const { t } = useTranslation("tradeAndEarn");
  const { addLiquidity, underlying, hasLoadFailed, ...lending } = useAddBridgeLiquidity(pool);
  return (
    <AmountModal
      pool={pool}
      title={t("bridgeLiquidity.addLiquidity")}
      available={
        underlying && {
          caption: t("bridgeLiquidity.availableBalance"),
          units: underlying.balance,
          decimals: underlying.decimals,
          symbol: underlying.symbol,
        }
      }
      hasLoadFailed={hasLoadFailed}
      lending={lending}
      working={t("bridgeLiquidity.depositing")}
      onConfirm={addLiquidity}
      onClose={onClose}
    />
  );
}

/** `lpAmount`: the wallet's liquidity in the pool when the dialog was opened. */
function RedeemModal({ pool, lpAmount, onClose }: ModalProps & { lpAmount: bigint }) {
  const { t } = useTranslation("tradeAndEarn");
  const { removeLiquidity, ...lending } = useRemoveBridgeLiquidity(pool);
  return (
    <AmountModal
      pool={pool}
      title={t("bridgeLiquidity.redeem")}
      available={{
        caption: t("bridgeLiquidity.staked"),
        units: lpAmount,
        decimals: pool.lptokenDecimals,
        symbol: pool.lptokenSymbol,
      }}
      lending={lending}
      working={t("bridgeLiquidity.removing")}
      onConfirm={removeLiquidity}
      onClose={onClose}
    />
  );
}

const PoolBadges = ({ chainName, apr }: BridgeLiquidityPool) => (
  <View style={styles.badges}>
    <Badge>{chainName}</Badge>
    <Badge color="#67A421">{`${apr} APR`}</Badge>
  </View>
);

function PoolCard({
  pool,
  onAddLiquidity,
}: {
  pool: BridgeLiquidityPool;
  onAddLiquidity: () => void;
}) {
  const { t } = useTranslation("tradeAndEarn");
  return (
    <Card title={pool.title}>
      <PoolBadges {...pool} />
      {!!pool.description && (
        <TradeText tone="grey" numberOfLines={2}>
          {pool.description}
        </TradeText>
      )}
      <TradeText variant="caption" tone="grey">
        {`${pool.lptokenSymbol} · ${pool.lptokenName}`}
      </TradeText>
      <TradeButton onPress={onAddLiquidity}>{t("bridgeLiquidity.addLiquidity")}</TradeButton>
    </Card>
  );
}

type PositionProps = BridgeLiquidityPosition & {
  canClaim: boolean;
  isClaiming: boolean;
  onClaim: () => void;
  onRedeem: () => void;
};

function PositionCard(props: PositionProps) {
  const { pool, position, rewards, canClaim, isClaiming, onClaim, onRedeem } = props;
  const { t } = useTranslation("tradeAndEarn");
  const amount = formatPoolTokenAmount(position.amount, pool.lptokenDecimals);
  return (
    <Card title={pool.title}>
      <PoolBadges {...pool} />
      <ValueRow label={t("bridgeLiquidity.staked")} value={`${amount} ${pool.lptokenSymbol}`} />
      <ValueRow
        label={t("bridgeLiquidity.depositDate")}
        value={formatDepositDate(position.latestTransactionTime)}
      />
      <ValueRow
        label={t("bridgeLiquidity.pendingRewards")}
        value={`${formatPoolTokenAmount(rewards.pending, 18)} ZIRED`}
        tone={rewards.pending > 0n ? "success" : "light"}
      />
      <View style={styles.actions}>
        <TradeButton
          style={styles.wide}
          disabled={!canClaim}
          loading={isClaiming}
          onPress={onClaim}
        >
          {t("bridgeLiquidity.claim")}
        </TradeButton>
        <TradeButton
          kind="outlined"
          style={styles.wide}
          disabled={isClaiming || position.amount === 0n}
          onPress={onRedeem}
        >
          {t("bridgeLiquidity.redeem")}
        </TradeButton>
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  loading: { flexDirection: "row", justifyContent: "center", gap: 12, padding: 24 },
  badges: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  actions: { flexDirection: "row", gap: 12 },
  wide: { flexGrow: 1, flexBasis: 0 },
});
