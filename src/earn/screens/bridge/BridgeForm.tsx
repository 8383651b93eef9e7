import { StyleSheet, View } from "react-native";
import { addressRegexOf } from "@/base/addresses/recipient";
import { bn, floor } from "@/base/amounts/decimal";
import { toCoins } from "@/base/amounts/kelv";
import { toast } from "@/base/toast/toast";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { BridgeDirection, BridgeOrderRecord } from "../../bridge/order";
import type { useBridgeHistory } from "../../bridge/useBridgeHistory";
import { useTreasuryAddress } from "../../bridge/useTreasuryAddress";
import type { VexaBridge } from "../../bridge/useVexaBridgeV2";
import { getBridgeV2Addresses } from "../../contracts/addresses";
import {
  LARGE_ORDER_THRESHOLD,
  MIN_BRIDGE_AMOUNT_KELV,
  MIN_BRIDGE_AMOUNT_WKELV,
} from "../../contracts/terms";
import { useTokenBalance } from "../../wallet/useTokenBalance";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "../parts/Card";
import { Choices } from "../parts/Choices";
import { FramedInput } from "../parts/FramedInput";
import { RED } from "../parts/look";
import { TokenInput } from "../parts/TokenInput";
import { TradeButton } from "../parts/TradeButton";
import { TradeText } from "../parts/TradeText";
import { AddressRow } from "./BridgeRow";
import { directionText, shorten, sourceSymbol } from "./orderLook";
import { useBridgeLinks } from "./useBridgeLinks";

export type BridgeFields = { direction: BridgeDirection; amount: string; destination: string };

type Props = {
  fields: BridgeFields;
  onChange: (fields: BridgeFields) => void;
  bridge: VexaBridge;
  addOrder: ReturnType<typeof useBridgeHistory>["addOrder"];
  onCreated: (order: BridgeOrderRecord) => void;
};

const KELV_DECIMALS = 7;
const CHAINS = { KELV: "Norvane · KELV", WKELV: "Vexa · WKELV" } as const;

/** With at most 6 fraction digits. */
const shortest = (amount: ReturnType<typeof bn>): string => bn(amount.toFixed(6)).toFixed();

/** What may be spent of the main chain's coins besides the fee; nothing while that is unknown. */
function useAvailableKelv(fee: string): string | undefined {
  const { data } = useCurrentStatus();
  if (!data) return undefined;
  const most = bn(toCoins(data.txMaxSpendable ?? data.availableBalance)).minus(fee);
  return most.gt(0) ? most.toFixed() : "0";
}

export function BridgeForm({ fields, onChange, bridge, addOrder, onCreated }: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const confirm = useConfirm();
  const { showWhole, explore } = useBridgeLinks();
  const kelvAccount = useCurrentAccount();
  const { address, networkMode, isConnected } = useVexaWallet();
  const { direction, amount, destination } = fields;
  const toWrapped = direction === "KELV_TO_WKELV";
  const [source, target] = toWrapped ? (["KELV", "WKELV"] as const) : (["WKELV", "KELV"] as const);

  const fee: string = getDefaultGasFee(kelvAccount);
  const available = useAvailableKelv(fee);
  const { bridgeContract, wkelvToken } = getBridgeV2Addresses(networkMode);
  const wkelv = useTokenBalance({
    address: wkelvToken,
    name: "Wrapped KELV",
    symbol: "WKELV",
    decimals: 18,
  });
  const treasury = useTreasuryAddress(networkMode);

  const isShort = toWrapped && available !== undefined && bn(amount).gt(available);
  const isLarge = bn(amount).gte(LARGE_ORDER_THRESHOLD);
  const least = toWrapped ? MIN_BRIDGE_AMOUNT_KELV : MIN_BRIDGE_AMOUNT_WKELV;
  const canCreate =
    isConnected &&
    bn(amount).gte(least) &&
    (!toWrapped || (available !== undefined && !isShort && !treasury.isLoading));
  const eta = t(isLarge ? "bridge.v2.etaLarge" : "bridge.v2.etaNormal");
  const refuse = (text1: string, text2?: string) =>
    toast.show({ type: "error", position: "bottom", text1, text2 });
  const isSure = (message: string) =>
    confirm({
      title: t("bridge.v2.confirmOrderTitle"),
      message,
      cancelText: t("common:cancel"),
      confirmText: t("common:confirm"),
    });

  const createFromKelv = async () => {
    const from = kelvAccount?.shortAddress;
    if (!from) return refuse(t("bridge.v2.noKelvAccount"));
    if (!address) return refuse(t("bridge.v2.noVexaWallet"));
    const { treasuryAddress: depositAddress, error, refetch } = treasury;
    if (!depositAddress) {
      refuse(error ?? t("bridge.v2.addressUnavailableRetry"));
      void refetch();
      return undefined;
    }
    if (!(await isSure(t("bridge.v2.kelvConfirmMsg", { amount, gasFee: fee, eta }))))
      return undefined;
    const orderId = `kelv-${Date.now()}`;
    const order = addOrder({ orderId, direction, amount, depositAddress, norvaneAddress: from });
    if (order) onCreated(order);
    return undefined;
  };
  const createFromWkelv = async () => {
    const norvaneAddress = destination.trim();
    if (!norvaneAddress) return;
    if (!addressRegexOf(networkMode).test(norvaneAddress)) {
      refuse(t("bridge.v2.invalidNorvaneAddress"), t("bridge.v2.checkAddressFormat"));
      return;
    }
    if (!(await isSure(t("bridge.v2.wkelvConfirmMsg", { amount, eta })))) return;
    const end = await bridge.createWKELVtoKELVOrder(amount, norvaneAddress);
    const order =
      end.kind === "done" && addOrder({ ...end.value, direction, amount, norvaneAddress });
    if (order) onCreated(order);
  };

  const most = toWrapped ? bn(floor(available, 6)).toFixed() : wkelv.balanceFloored;
  const total = toWrapped ? shortest(bn(amount).plus(fee)) : amount || "0";
  const symbol = source;
  return (
    <>
      <Choices
        isBar
        label={t("bridge.title")}
        choices={(["KELV_TO_WKELV", "WKELV_TO_KELV"] as const).map((id) => ({
          id,
          caption: directionText(id),
        }))}
        chosen={direction}
        onChoose={(next) => {
          if (next === direction) return;
          bridge.clearError();
          onChange({ direction: next, amount: "", destination });
        }}
        disabled={bridge.isPending}
      />
      <Card title={t("bridge.fromLabel")} aside={<Badge>{CHAINS[source]}</Badge>}>
        <TokenInput
          label={t("bridge.v2.amount")}
          value={amount}
          onChange={(next) => onChange({ direction, amount: next, destination })}
          decimals={toWrapped ? KELV_DECIMALS : 18}
          disabled={bridge.isPending}
          maxCaption={t("bridge.v2.max")}
          onMaxPress={() => bn(most).gt(0) && onChange({ direction, amount: most, destination })}
        />
        <View style={styles.line}>
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.minLabel", { amount: least, symbol })}
          </TradeText>
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.availLabel", {
              amount: toWrapped
                ? bn(available).gt(0)
                  ? bn(available).toFixed(4)
                  : "0"
                : wkelv.balanceFloored,
              symbol,
            })}
          </TradeText>
        </View>
        {!toWrapped && (
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.balanceWkelv", { amount: wkelv.balanceFloored })}
          </TradeText>
        )}
        {isShort && (
          <Warning>{t("bridge.v2.insufficientKelv", { amount: shortest(bn(available)) })}</Warning>
        )}
        {isLarge && <Warning>{t("bridge.v2.largeWarning")}</Warning>}
      </Card>
      <Card title={t("bridge.toLabel")} aside={<Badge>{CHAINS[target]}</Badge>}>
        {toWrapped ? (
          <>
            {address ? (
              <AddressRow
                label={t("bridge.v2.vexaRecipientLabel")}
                value={address}
                onPress={showWhole}
              />
            ) : (
              <ValueRow label={t("bridge.v2.vexaRecipientLabel")} value="—" />
            )}
            <TradeText variant="caption" tone="grey">
              {t("bridge.v2.wkelvMintHint")}
            </TradeText>
          </>
        ) : (
          <>
            <TradeText tone="grey">{t("bridge.v2.norvaneDestLabel")}</TradeText>
            {/* Its end must show: that is where addresses are compared. */}
            <FramedInput
              aria-label={t("bridge.v2.norvaneDestLabel")}
              value={destination}
              onChangeText={(next) =>
                onChange({ direction, amount, destination: next.replace(/\s/g, "") })
              }
              editable={!bridge.isPending}
              placeholder="kel1…"
              autoCapitalize="none"
              autoCorrect={false}
              spellCheck={false}
              multiline
              style={styles.destination}
            />
          </>
        )}
        <ValueRow label={t("bridge.rate")} value="1:1" />
        <ValueRow label={t("bridge.v2.time")} value={eta} />
        <ValueRow
          label={t("bridge.v2.receive")}
          value={`${amount || "0"} ${sourceSymbol(toWrapped ? "WKELV_TO_KELV" : "KELV_TO_WKELV")}`}
          tone="primary"
        />
      </Card>
      <Card>
        <ValueRow label={t("bridge.v2.amountToConvert")} value={`${amount || "0"} ${symbol}`} />
        <ValueRow label={t("bridge.v2.transactionFee")} value={`0 ${symbol}`} />
        <ValueRow
          label={t("bridge.v2.estGasFee")}
          value={toWrapped ? `${fee} KELV` : t("bridge.v2.vexaNetworkGas")}
        />
        <ValueRow label={t("bridge.v2.totalAmount")} value={`${total} ${symbol}`} />
      </Card>
      <BridgeFlow bridge={bridge} />
      <TradeButton
        disabled={!canCreate}
        loading={bridge.isPending}
        onPress={() => void (toWrapped ? createFromKelv() : createFromWkelv())}
      >
        {t("bridge.v2.createOrder")}
      </TradeButton>
      {bridgeContract && (
        <TradeButton kind="link" onPress={() => void explore("address", bridgeContract)}>
          {t("bridge.v2.contractLink", {
            address: shorten(bridgeContract),
          })}
        </TradeButton>
      )}
    </>
  );
}

const Warning = ({ children }: { children: string }) => (
  <TradeText role="alert" style={styles.warning}>
    {children}
  </TradeText>
);

const CAPTIONS: Partial<Record<string, TextKey>> = {
  createOrder: "tradeAndEarn:bridge.v2.steps.creatingOrder",
  computeDeposit: "tradeAndEarn:bridge.v2.steps.computingDeposit",
  transferWKELV: "tradeAndEarn:bridge.v2.steps.transferringWkelv",
};

/** What runs on the bridge's contract, and why it has failed. */
export function BridgeFlow({ bridge }: Pick<Props, "bridge">) {
  const { t } = useTranslation();
  const { isPending, currentStep = "", error } = bridge;
  const caption = CAPTIONS[currentStep];
  return (
    <>
      {error && <Warning>{error}</Warning>}
      {isPending && (
        <TradeText tone="grey">{t(caption ?? "tradeAndEarn:bridge.v2.steps.confirming")}</TradeText>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: 8 },
  warning: { color: RED, backgroundColor: `${RED}1A`, padding: 10, borderRadius: 10 },
  destination: {
    minHeight: 104,
    paddingVertical: 10,
    fontFamily: "IBMPlexMono",
    fontSize: 13,
    lineHeight: 20,
  },
});
