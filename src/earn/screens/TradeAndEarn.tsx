import { useNavigation } from "@react-navigation/native";
import { Pressable, StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { groupDigits } from "@/base/amounts/formatNumber";
import { toCoins } from "@/base/amounts/kelv";
import { useColorMode } from "@/base/settings/useColorMode";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { useTranslation } from "@/i18n/useTranslation";
import { useVexaToken } from "@/layer2/useVexaToken";
import { useVexaTokenBalancesQuery } from "@/layer2/vexaQueries";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useTabHeader } from "@/ui/header/useTabHeader";
import { useIsInUse } from "@/ui/parts/screenUse";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import { type BridgeOrderRecord, isOpen, mayContinue, needsAction } from "../bridge/order";
import { useBridgeHistory } from "../bridge/useBridgeHistory";
import { useIsOrderPending } from "../bridge/useOrdersUnderWay";
import { getVexaToken, getWkelvToken } from "../contracts/swapTokens";
import {
  useBridgeLiquidityPools,
  useBridgeLiquidityPosition,
} from "../liquidity/useBridgeLiquidity";
import { useKelvStaking } from "../staking/useKelvStaking";
import { useVexaStaking } from "../staking/useVexaStaking";
import { fromUnits, localNumber } from "../units";
import { useTokenBalance } from "../wallet/useTokenBalance";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { directionText, sourceSymbol } from "./bridge/orderLook";
import { Badge, Card, ValueRow } from "./parts/Card";
import { LiquiditySection } from "./parts/LiquidityRow";
import { AMBER, LIGHT_LOOK, LookContext, TradeColors, useLook } from "./parts/look";
import { type QuickAction, QuickActions } from "./parts/QuickActions";
import { EndLink, TradeButton } from "./parts/TradeButton";
import { TradePage } from "./parts/TradePage";
import { TradeText } from "./parts/TradeText";

const ACTIONS: readonly QuickAction[] = [
  {
    id: "bridge",
    icon: "bridge",
    route: "dappBridge",
    labelKey: "dashboard.actions.conversion",
  },
  {
    id: "staking",
    icon: "lock",
    route: "dappStaking",
    labelKey: "dashboard.actions.stakingSimple",
  },
  { id: "swap", icon: "swap", route: "dappSwap", labelKey: "dashboard.actions.swapSimple" },
  { id: "earn", icon: "bank", route: "dappBridgeLiquidity", labelKey: "dashboard.actions.earn" },
];
const MOST_ORDERS = 3;

/** The tab: what waits for the user on the layer-2 chain, what he has there, and the ways to trade and earn. */
export function TradeAndEarn() {
  const { t } = useTranslation("navigation");
  const { colorMode } = useColorMode();
  useTabHeader({
    tabNavigation: useNavigation(),
    displayName: t("screenTitle.tradeAndEarn"),
    isPlain: true,
    source: "vexa",
  });
  return (
    <LookContext value={colorMode === "light" ? LIGHT_LOOK : TradeColors}>
      <Content />
    </LookContext>
  );
}

function Content() {
  const { t } = useTranslation("tradeAndEarn");
  const navigation = useNavigation();
  const staking = useKelvStaking();
  const { orders } = useBridgeHistory();
  const open = orders.filter(isOpen);
  const pools = useBridgeLiquidityPools();
  const liquidity = useBridgeLiquidityPosition(pools.data);
  const { stakeInfo, claimableRewards, contractStatus, isLoadingData, isPending } = staking;
  const { totalKelvStaked = 0n, unDistributedRewards = 0n } = contractStatus ?? {};
  const apy =
    totalKelvStaked > 0n && unDistributedRewards > 0n
      ? `~${bn(unDistributedRewards).div(bn(totalKelvStaked)).times(100).toFixed(1)}%`
      : "--";
  return (
    <TradePage>
      {open.length > 0 && (
        <Card
          title={t("dashboard.needsAttention")}
          aside={
            <EndLink onPress={() => navigation.navigate("dappBridge")}>
              {t("dashboard.actions.bridge")}
            </EndLink>
          }
        >
          {open.slice(0, MOST_ORDERS).map((order) => (
            <OpenOrder key={order.orderId} order={order} />
          ))}
        </Card>
      )}
      <Card title={t("dashboard.stakingRewards")} aside={<Badge>{`${apy} APY`}</Badge>}>
        <ValueRow
          label={t("dashboard.stakedShort")}
          value={`${stakeInfo ? localNumber(fromUnits(stakeInfo.amount), 4) : "--"} WKELV`}
        />
        <ValueRow
          label={t("dashboard.claimable")}
          value={`${localNumber(fromUnits(claimableRewards), 4)} ZIRED`}
          tone="primary"
        />
        <TradeButton
          disabled={isLoadingData || claimableRewards === 0n}
          loading={isPending}
          onPress={() => void staking.withdrawRewards(claimableRewards)}
        >
          {t("dashboard.claim")}
        </TradeButton>
      </Card>
      <Balances />
      <LiquiditySection
        liquidity={liquidity}
        manageCaption={t("dashboard.manage")}
        onManage={() => navigation.navigate("dappBridgeLiquidity")}
      />
      <QuickActions actions={ACTIONS} />
    </TradePage>
  );
}

function OpenOrder({ order }: { order: BridgeOrderRecord }) {
  const { t } = useTranslation();
  const { primary } = useLook();
  const navigation = useNavigation();
  const isUnderWay = useIsOrderPending()(order);
  const isMine = mayContinue(order, isUnderWay);
  const title = `${directionText(order.direction)}  ·  ${order.amount} ${sourceSymbol(order.direction)}`;
  const hint = isUnderWay
    ? t("wallet:send.transactionStillUnderProcessing")
    : isMine
      ? t("own:earn.depositNotSent")
      : !needsAction(order) && t("own:earn.waitingForRelay");
  return (
    <Pressable
      role="button"
      onPress={() => navigation.navigate("dappBridge", { orderId: order.orderId })}
      style={({ pressed }) => [styles.order, pressed && styles.pressed]}
    >
      <LineIcon
        name={isMine ? "alertCircle" : "clock"}
        size={22}
        color={isMine ? AMBER : primary}
      />
      <View style={styles.texts}>
        <TradeText variant="strong">{title}</TradeText>
        {hint && (
          <TradeText variant="caption" tone="grey" style={isMine && { color: AMBER }}>
            {hint}
          </TradeText>
        )}
      </View>
    </Pressable>
  );
}

/** Cut to 4 fraction digits, without zeros at its end. */
const shown = (amount: string | undefined): string =>
  amount === undefined ? "--" : groupDigits(bn(bn(amount).toFixed(4, 1)).toFixed());

function Balances() {
  const { t } = useTranslation("tradeAndEarn");
  const navigation = useNavigation();
  const isInUse = useIsInUse();
  const { networkMode, isConnected, address = "" } = useVexaWallet();
  const { data: status } = useCurrentStatus(isInUse);
  const vexa = useTokenBalance(isConnected ? getVexaToken(networkMode) : undefined);
  const wkelv = useTokenBalance(isConnected ? getWkelvToken(networkMode) : undefined);
  const { ziredBalance } = useVexaStaking();
  const tokens = useVexaTokenBalancesQuery(address, isInUse && isConnected);
  const doru = useVexaToken(tokens, "DORU", address).entry?.balance_formatted;
  const known = ({ balanceWei, balanceFloored }: typeof vexa) =>
    balanceWei === undefined ? undefined : balanceFloored;
  const rows = [
    ["KELV", status?.totalBalance && toCoins(status.totalBalance)],
    ["VEXA", known(vexa)],
    ["ZIRED", ziredBalance === undefined ? undefined : fromUnits(ziredBalance)],
    ["WKELV", known(wkelv)],
    ["DORUs", isConnected ? doru : undefined],
  ] as const;
  return (
    <Card
      title={t("dashboard.tokenBalances")}
      aside={
        <EndLink onPress={() => navigation.navigate("dappDashboard")}>
          {t("dashboard.showAll")}
        </EndLink>
      }
    >
      {rows.map(([symbol, amount]) => (
        <View key={symbol} style={styles.order}>
          <TokenIcon symbol={symbol === "DORUs" ? "DORU" : symbol} size={38} />
          <View style={styles.texts}>
            <TradeText variant="strong">{symbol}</TradeText>
            {symbol === "WKELV" && (
              <Pressable
                role="button"
                aria-label="KELV → WKELV"
                onPress={() => navigation.navigate("dappBridge")}
                style={styles.convert}
              >
                <Badge>KELV → WKELV</Badge>
              </Pressable>
            )}
          </View>
          <TradeText variant="strong" style={styles.amount}>
            {shown(amount || undefined)}
          </TradeText>
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  order: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: 44 },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 2 },
  convert: { alignSelf: "flex-start", paddingVertical: 6 },
  amount: { flexShrink: 1, textAlign: "right" },
});
