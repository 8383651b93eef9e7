import { StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { isAddedNetwork } from "@/base/config/networkModes";
import { useTranslation } from "@/i18n/useTranslation";
import { useLacksVexa } from "@/layer2/useLacksVexa";
import { type BridgeFields, roundToSixDecimals } from "../../bridge/newOrder";
import type { BridgeOrderRecord } from "../../bridge/order";
import type { useBridgeHistory } from "../../bridge/useBridgeHistory";
import { useNewOrder } from "../../bridge/useNewOrder";
import type { VexaBridge } from "../../bridge/useVexaBridgeV2";
import { getBridgeV2Addresses } from "../../contracts/addresses";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import { Badge, Card, ValueRow } from "../components/Card";
import { Choices } from "../components/Choices";
import { FramedInput } from "../components/FramedInput";
import { Problem } from "../components/Problem";
import { TokenInput } from "../components/TokenInput";
import { TradeButton } from "../components/TradeButton";
import { TradeText } from "../components/TradeText";
import { BridgeFlow } from "./BridgeFlow";
import { AddressRow } from "./AddressRow";
import { directionText, shorten } from "./orderDisplay";
import { useBridgeLinks } from "./useBridgeLinks";

type Props = {
  fields: BridgeFields;
  onChange: (fields: BridgeFields) => void;
  bridge: VexaBridge;
  addOrder: ReturnType<typeof useBridgeHistory>["addOrder"];
  onCreated: (order: BridgeOrderRecord) => void;
};

const KELV_DECIMALS = 7;
const CHAINS = { KELV: "Norvane · KELV", WKELV: "Vexa · WKELV" } as const;

export function BridgeForm({ fields, onChange, bridge, addOrder, onCreated }: Props) {
  const { t } = useTranslation("tradeAndEarn");
  const { showWhole, explore } = useBridgeLinks();
  const { address, networkMode } = useVexaWallet();
  const { bridgeContract } = getBridgeV2Addresses(networkMode);
  const { direction, amount, destination } = fields;
  const isKelv = direction === "KELV_TO_WKELV";
  const [symbol, target] = isKelv ? (["KELV", "WKELV"] as const) : (["WKELV", "KELV"] as const);
  const draft = useNewOrder(fields, { bridge, addOrder, onCreated });
  const { most, available, wkelvBalance } = draft;
  const lacksVexa = useLacksVexa();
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
      <Card title={t("bridge.fromLabel")} aside={<Badge>{CHAINS[symbol]}</Badge>}>
        <TokenInput
          label={t("bridge.v2.amount")}
          value={amount}
          onChange={(next) => onChange({ direction, amount: next, destination })}
          decimals={isKelv ? KELV_DECIMALS : 18}
          disabled={bridge.isPending}
          maxCaption={t("bridge.v2.max")}
          onMaxPress={() => bn(most).gt(0) && onChange({ direction, amount: most, destination })}
        />
        <View style={styles.line}>
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.minLabel", { amount: draft.least, symbol })}
          </TradeText>
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.availLabel", {
              amount: isKelv
                ? bn(available).gt(0)
                  ? bn(available).toFixed(4)
                  : "0"
                : wkelvBalance,
              symbol,
            })}
          </TradeText>
        </View>
        {!isKelv && (
          <TradeText variant="caption" tone="grey">
            {t("bridge.v2.balanceWkelv", { amount: wkelvBalance })}
          </TradeText>
        )}
        {draft.isShort && (
          <Problem>
            {t("bridge.v2.insufficientKelv", { amount: roundToSixDecimals(available) })}
          </Problem>
        )}
        {draft.isLarge && <Problem>{t("bridge.v2.largeWarning")}</Problem>}
      </Card>
      <Card title={t("bridge.toLabel")} aside={<Badge>{CHAINS[target]}</Badge>}>
        {isKelv ? (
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
            {/* The end of the address must be visible, since that's what people compare. */}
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
        <ValueRow label={t("bridge.v2.time")} value={draft.eta} />
        <ValueRow
          label={t("bridge.v2.receive")}
          value={`${draft.amount || "0"} ${target}`}
          tone="primary"
        />
      </Card>
      <Card>
        <ValueRow
          label={t("bridge.v2.amountToConvert")}
          value={`${draft.amount || "0"} ${symbol}`}
        />
        <ValueRow label={t("bridge.v2.transactionFee")} value={`0 ${symbol}`} />
        <ValueRow
          label={t("bridge.v2.estGasFee")}
          value={isKelv ? `${draft.fee} KELV` : t("bridge.v2.vexaNetworkGas")}
        />
        <ValueRow label={t("bridge.v2.totalAmount")} value={`${draft.total} ${symbol}`} />
      </Card>
      {isKelv && isAddedNetwork(networkMode) && (
        <Problem>{t("own:addedNetwork.bridge", { network: networkMode })}</Problem>
      )}
      {lacksVexa && <Problem>{t("own:vexaMissing", { token: "WKELV" })}</Problem>}
      <BridgeFlow bridge={bridge} />
      <TradeButton
        disabled={!draft.canCreate}
        loading={bridge.isPending}
        onPress={() => void draft.create()}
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

const styles = StyleSheet.create({
  line: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: 8 },
  destination: {
    minHeight: 104,
    paddingVertical: 10,
    fontFamily: "IBMPlexMono",
    fontSize: 13,
    lineHeight: 20,
  },
});
