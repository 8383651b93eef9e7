import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { formatPoolTokenAmount, type BridgeLiquidityPool } from "../../liquidity/pool";
import { fixed, toUnits } from "../../units";
import { useVexaWallet } from "../../wallet/useVexaWallet";
import type { Write } from "../../write/contractWrite";
import { useFlow } from "../../write/useFlow";
import type { EarnAccount } from "../../write/writeNote";
import { ValueRow } from "../parts/Card";
import { RED, TradeColors } from "../parts/look";
import { TokenInput } from "../parts/TokenInput";
import { TradeButton } from "../parts/TradeButton";
import { TradeText } from "../parts/TradeText";

type Props = {
  pool: BridgeLiquidityPool;
  title: string;
  /** What there is to give; nothing while it is being read. */
  available?: { caption: string; units: bigint; decimals: number; symbol: string };
  flow: { name: string; success: TextKey };
  /** While it is written. */
  working: string;
  act: (account: EarnAccount, write: Write, units: bigint) => Promise<void>;
  onClose: () => void;
};

/** Asks for an amount to lend to the bridge, or to take back. It stays until that has ended. */
export function AmountModal(props: Props) {
  const { pool, title, available, flow, working, act, onClose } = props;
  const { t } = useTranslation("tradeAndEarn");
  const { account } = useVexaWallet();
  const { run, running, isBusy, error } = useFlow();
  const [amount, setAmount] = useState("");
  const { units: most = 0n, decimals = 18 } = available ?? {};
  const units = toUnits(amount, decimals);
  const isValid = units > 0n && units <= most;
  const confirm = async () => {
    const end = await run(
      account,
      {
        name: `${flow.name}|${pool.id}`,
        success: { key: flow.success },
        isInline: true,
        bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
      },
      (write) => act(account!, write, units),
    );
    if (end.kind === "done") onClose();
  };
  return (
    <BottomSheetDrawer
      visible
      label={title}
      onClose={onClose}
      enablePanDownToClose={!isBusy}
      keyboardBehavior="interactive"
      backgroundStyle={styles.sheet}
    >
      <View style={styles.content}>
        <TradeText role="heading" variant="title">
          {title}
        </TradeText>
        <TradeText tone="grey">{pool.title}</TradeText>
        <ValueRow
          label={available?.caption ?? t("bridgeLiquidity.availableBalance")}
          value={
            available
              ? `${formatPoolTokenAmount(most, decimals)} ${available.symbol}`
              : t("common:loading")
          }
        />
        <TokenInput
          name={title}
          value={amount}
          onChange={setAmount}
          decimals={decimals}
          placeholder="0.00"
          disabled={isBusy || !available}
          maxCaption={t("bridgeLiquidity.max")}
          onMaxPress={() => setAmount(fixed(most, 4, decimals))}
        />
        {running && (
          <TradeText tone="grey">
            {`${running.step === "approve" ? t("bridgeLiquidity.approving") : working}…`}
          </TradeText>
        )}
        {error && !/rejected|denied/i.test(error) && (
          <TradeText role="alert" style={styles.error}>
            {error}
          </TradeText>
        )}
        <View style={styles.actions}>
          <TradeButton kind="outlined" style={styles.wide} disabled={isBusy} onPress={onClose}>
            {t("common.cancel")}
          </TradeButton>
          <TradeButton
            style={styles.wide}
            disabled={!isValid}
            loading={isBusy}
            onPress={() => void confirm()}
          >
            {t("bridgeLiquidity.confirm")}
          </TradeButton>
        </View>
      </View>
    </BottomSheetDrawer>
  );
}

const styles = StyleSheet.create({
  sheet: { backgroundColor: TradeColors.surface },
  content: { padding: 16, gap: 14, paddingBottom: 28 },
  error: { color: RED },
  actions: { flexDirection: "row", gap: 12 },
  wide: { flexGrow: 1, flexBasis: 0 },
});
