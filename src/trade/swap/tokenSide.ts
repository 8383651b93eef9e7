// The dollar token's side of a swap. It's the same for every asset on the other side.
import { useIsFocused } from "@react-navigation/native";
import { amountFormatted, formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isPendingChangeShortfall } from "@/chain/payment/shortfall";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { hasSwapNvtBalance, maxTokenPayment } from "@/swap/payment/tokenPaymentRules";
import { useSwapNvtGas } from "@/swap/payment/useSwapNvtGas";
import { isLargeNvtAmount } from "@/swap/status/largeOrder";
import type { SwapTradeAsset } from "../tradeAsset";
import type { FieldError } from "./swapFormState";

/** Undefined if the amount or its decimals aren't known. */
export const balanceText = (
  raw: bigint | undefined,
  decimals: number | undefined,
): string | undefined =>
  raw === undefined || decimals === undefined
    ? undefined
    : formatBalanceDisplay(fromBaseUnits(raw, decimals));

type Gas = { gasless: boolean; fee: string | undefined };

/** Why the balance is too small for a sell. It also has to cover the fee if that's paid in the token. */
export function saleProblem(
  amount: bigint,
  item: NvtItem | undefined,
  { gasless, fee }: Gas,
): FieldError | undefined {
  const spendable = unsignedAmount(item?.txMaxSpendable);
  if (!item || spendable === undefined) return undefined;
  const isShort = amount > spendable;
  if (!isShort && (!gasless || hasSwapNvtBalance(String(spendable), String(amount), fee))) {
    return undefined;
  }
  const isWaiting = isPendingChangeShortfall({
    required: String(amount + (gasless ? (unsignedAmount(fee) ?? 0n) : 0n)),
    spendable: item.txMaxSpendable,
    available: item.availableBalance,
    total: item.totalBalance,
    pending: item.pendingBalance,
  });
  if (isWaiting) return "changePending";
  return isShort ? "insufficient" : "gaslessInsufficient";
}

/** `scope`: the kind of swap. The user's choice of how to pay the fee applies only to that kind. */
export function useTokenSide(asset: SwapTradeAsset, isSell: boolean, scope: string) {
  const isFocused = useIsFocused();
  const threshold = useServerConfigStore(
    (state) => state.serverConfig?.swapLargeOrderThresholdTovi,
  );
  const item = useNVTDetail(asset.id, isFocused).data ?? undefined;
  const decimals = decimalsFromUnitScale(item?.unitScale) ?? asset.decimals;
  const gas = useSwapNvtGas(asset.id, isSell && asset.id !== "", scope, isFocused);
  const { fee, gasless } = gas;
  const spendable = unsignedAmount(item?.txMaxSpendable);
  const feeText = () => {
    const units = fromBaseUnits(BigInt(fee ?? 0), decimals);
    return `${amountFormatted(units, decimals, "floor")} ${asset.symbol}`;
  };
  return {
    item,
    decimals,
    gas,
    total: unsignedAmount(item?.totalBalance),
    /** The most that one payment can spend, including any fee in the token. */
    spendable,
    /** The most that can be sold, after the fee if it's paid in the token. */
    most: maxTokenPayment(spendable, gas),
    isLarge: (amount: bigint | undefined) =>
      isSell && isLargeNvtAmount(amount, threshold, decimals),
    formState: {
      nvtGasEligible: gas.eligible,
      useNvtGas: gasless,
      setUseNvtGas: gas.setGasless,
      nvtGasFeeText: fee === undefined ? undefined : feeText(),
      spendWaitNvt: isSell ? item : undefined,
      spendWaitFeeSubUnit: gasless ? fee : undefined,
      largeOrderThreshold: threshold,
    },
  };
}
