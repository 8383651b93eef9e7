// The dollar token's side of a swap. It is the same whatever the token is swapped against.
import { useIsFocused } from "@react-navigation/native";
import { amountFormatted, formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isPendingChangeShortfall } from "@/chain/payment/shortfall";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { hasSwapNvtBalance, maxAfterFee } from "@/swap/payment/tokenPaymentRules";
import { useSwapNvtGas } from "@/swap/payment/useSwapNvtGas";
import { isLargeNvtAmount } from "@/swap/status/largeOrder";
import type { SwapTradeAsset } from "../tradeAsset";
import type { FieldError } from "./swapFormState";

/** Nothing while the amount or its precision isn't known. */
export const balanceText = (
  raw: bigint | undefined,
  decimals: number | undefined,
): string | undefined =>
  raw === undefined || decimals === undefined
    ? undefined
    : formatBalanceDisplay(fromBaseUnits(raw, decimals));

type Gas = { gasless: boolean; fee: string | undefined };

/** Why a sell doesn't fit into the balance, which also pays the fee when that is paid in the token. */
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

/** `scope` keeps the user's choice of the fee for one kind of swap. */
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
    /** Of a sell. */
    spendable,
    /** The most that can be sold, with room for the fee where it is paid in the token. */
    most: maxAfterFee(spendable, gas),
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
