import { useIsFocused } from "@react-navigation/native";
import { useState } from "react";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { SOLANA_DECIMALS } from "@/base/addresses/solanaAddress";
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { TradePair } from "@/otherassets/assets/tradePair";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { useAreBalancesKnown } from "@/otherassets/balances/useAreBalancesKnown";
import {
  getTradeAmountInputDecimals,
  payableRaw,
  normalizeTypedTradeAmount,
} from "@/swap/form/amountInput";
import { maxSwapAmount } from "@/swap/form/swapAmounts";
import { useKelvGas } from "@/swap/form/useSwapGasPrecondition";
import type { SwapDirection } from "@/swap/relay/order";
import { useSwapSwitches } from "@/swap/relay/orderQueries";
import {
  formatThorchainRaw,
  formatThorchainRawWithSymbol,
  thorchainTransactionFee,
} from "@/swap/thorchain/relay/thorchainAmounts";
import {
  findThorchainMaintenanceSwitch,
  getThorchainCoinMeta,
  swapClientPlatform,
} from "@/swap/thorchain/relay/thorchainCoins";
import { useThorchainCounterAssets } from "@/swap/thorchain/relay/thorchainQueries";
import { useThorchainSigner } from "@/swap/thorchain/relay/useThorchainSigner";
import { TRADE_AMOUNT_DECIMALS } from "@/swap/tradeTerms";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsBalance } from "@/user/otherAssets/useOtherAssetsStore";
import type { IsFreshOn } from "../buy/newOrder/paymentMethods";
import type { SwapTradeAsset } from "../tradeAsset";
import { selectPair } from "./pairOptions";
import { readThorchainPriceImpactWarning } from "./priceImpact";
import { awaitsPairs, type SwapFormState } from "./swapFormState";
import {
  adapterOf,
  depositError,
  depositReserve,
  isBalanceError,
  maxDeposit,
  shownDepositFee,
  swapToviAllowlist,
  thorchainPairOptions,
} from "./thorchainSwap";
import { balanceText, saleProblem, useTokenSide } from "./tokenSide";
import { useThorchainDepositFee } from "./useThorchainDepositFee";
import { useThorchainQuotes } from "./useThorchainQuotes";
import { useThorchainSubmit } from "./useThorchainSubmit";

const GAS_DIGITS = 8;
const noop = () => undefined;

/**
 * A swap of the dollar token against a coin of another chain, through Thorchain. `useSwapForm` controls the direction.
 */
export function useThorchainForm(
  asset: SwapTradeAsset,
  direction: SwapDirection,
  isFreshOn: IsFreshOn,
  initialPair?: TradePair,
): SwapFormState {
  const isFocused = useIsFocused();
  const account = useCurrentAccount();
  const accountName = account?.name ?? "";
  const accountAddress = account?.shortAddress ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const allowed = useServerConfigStore(
    (state) => state.serverConfig?.otherAssets?.enableSwapToviList,
  );
  const { signer, walletOn } = useThorchainSigner();
  const isSell = direction === "sell_nvt";
  const kind = isSell ? "tovi_sell" : "tovi_buy";

  const offered = useThorchainCounterAssets(networkMode, signer, isFocused);
  const pairOptions = thorchainPairOptions(
    offered.data,
    swapToviAllowlist(allowed),
    (chain) => walletOn(getThorchainCoinMeta(chain)?.walletNetwork)?.address ?? "",
  );
  const [chosenPair, setChosenPair] = useState<TradePair>();
  const pair = selectPair(pairOptions, chosenPair, initialPair);
  const coin = getThorchainCoinMeta(pair?.chain);
  const areBalancesFresh = isFreshOn(coin?.walletNetwork);
  const coinId = coin?.nativeAssetId ?? "eth";
  const isCoinKnown = useAreBalancesKnown({ accountName, networkMode }, coinId);
  const storedBalance = useOtherAssetsBalance(
    accountName,
    coinId,
    coin?.walletNetwork ?? "ethereum",
  );
  const coinBalance = isCoinKnown ? unsignedAmount(storedBalance) : undefined;

  const [amount, setAmount] = useState("");
  const [isMaxAmount, setIsMaxAmount] = useState(false);
  const [submitError, setSubmitError] = useState<string>();
  const pairKey = JSON.stringify([direction, pair?.chain, pair?.token]);
  const [known, setKnown] = useState({ pairKey, direction, hasPair: pair !== undefined });
  if (known.pairKey !== pairKey) {
    setKnown({ pairKey, direction, hasPair: pair !== undefined });
    // An amount typed before the pairs have loaded is kept, since it can't be meant for another pair.
    if (known.hasPair || known.direction !== direction) {
      setAmount("");
      setIsMaxAmount(false);
      setSubmitError(undefined);
    }
  }

  // The two sides
  const token = useTokenSide(asset, isSell, "thorchain");
  const { gas } = token;
  const coinSymbol = pair?.token.toUpperCase() ?? "";
  const [fromSymbol, toSymbol] = isSell ? [asset.symbol, coinSymbol] : [coinSymbol, asset.symbol];
  const [fromDecimals, toDecimals] = isSell
    ? [token.decimals, pair?.decimals]
    : [pair?.decimals, token.decimals];
  const inputDecimals = getTradeAmountInputDecimals(
    fromSymbol,
    fromDecimals ?? TRADE_AMOUNT_DECIMALS,
  );
  const amountRaw = payableRaw(amount, fromDecimals);
  const balance = isSell ? token.spendable : coinBalance;

  // The quote
  const switches = useSwapSwitches(networkMode, { enabled: isFocused });
  const showMaintenance = () => {
    useModalStore.getState().requestMaintenancePrompt();
    void switches.refetch();
  };
  const quotes = useThorchainQuotes({
    networkMode,
    signer,
    pair,
    kind,
    amount: amountRaw === undefined ? undefined : String(amountRaw),
    onDisabled: showMaintenance,
  });
  const { quote } = quotes;
  const quotedDecimals = isSell ? (quote?.coin?.decimals ?? toDecimals) : toDecimals;
  const receiveAmount = formatThorchainRaw(quote?.estimated_out, quotedDecimals ?? -1);
  const transactionFee =
    quote && thorchainTransactionFee(kind, quote.fee_lines, token.decimals, asset.id, asset.symbol);

  // The network fee
  const kelv = useKelvGas(isFocused && isSell && !gas.gasless);
  const adapter = adapterOf(pair);
  const depositParams = { networkMode, pair, amount: amountRaw };
  const {
    deposit,
    isLoading: isFeeLoading,
    isPending: isFeePending,
  } = useThorchainDepositFee(depositParams, isFocused && !isSell);
  const reserve = isSell ? undefined : depositReserve(adapter, deposit, quote);
  const most = isSell ? token.most : maxDeposit(adapter, balance, deposit, reserve);
  const maxText = () => {
    const isKnown = most !== undefined && fromDecimals !== undefined;
    if (!isKnown || (!isSell && reserve === undefined)) return "";
    return maxSwapAmount(most, undefined, fromDecimals, inputDecimals);
  };
  // The quote for the whole balance may require a larger reserve than the first estimate did.
  if (isMaxAmount && amountRaw !== undefined && most && amountRaw > most) setAmount(maxText());
  const coinFee = shownDepositFee(adapter, deposit) ?? reserve;
  const coinFeeText = () => {
    if (coinFee === undefined || fromDecimals === undefined) return undefined;
    const units = fromBaseUnits(coinFee, fromDecimals);
    return `${amountFormatted(units, GAS_DIGITS, "floor")} ${fromSymbol}`;
  };

  // What prevents the order
  const isTooMuch =
    !isSell && amountRaw !== undefined && balance !== undefined && amountRaw > balance;
  const isQuoted = !quotes.error && !quotes.isLoading;
  const coinError = isSell
    ? undefined
    : depositError({ deposit, amount: amountRaw, balance, reserve, isQuoted });
  /** No error is shown for an outdated balance. The form just can't be submitted until it's refreshed. */
  const isWaitingForBalance =
    !isSell && !areBalancesFresh && (isTooMuch || isBalanceError(coinError));
  const gasError = isSell ? kelv.error : isWaitingForBalance ? undefined : coinError;
  const isUnread = !isCoinKnown && areBalancesFresh && amountRaw !== undefined;
  const shortfall = isTooMuch && !isWaitingForBalance ? "insufficient" : undefined;
  const fieldErrorOfBuy = isSell || !isUnread ? shortfall : "balanceUnread";
  const fieldError =
    isSell && amountRaw !== undefined ? saleProblem(amountRaw, token.item, gas) : fieldErrorOfBuy;
  const isUnderMaintenance =
    pair?.available === true &&
    (quotes.isDisabled ||
      findThorchainMaintenanceSwitch(switches.data?.switches, swapClientPlatform, kind, pair) !==
        undefined);
  const isReady =
    (!isSell || gas.ready) &&
    amountRaw !== undefined &&
    balance !== undefined &&
    pair?.available === true &&
    pair.address !== "" &&
    accountAddress !== "" &&
    quotes.isFresh &&
    signer !== undefined &&
    !gasError &&
    !isFeePending &&
    !isWaitingForBalance;
  const canSubmit = isReady && !fieldError;

  const { submit, isSubmitting } = useThorchainSubmit({
    owner: { accountName, accountAddress, networkMode },
    signer,
    quotes,
    orderParams:
      canSubmit && pair
        ? {
            kind,
            coin: pair,
            coinAddress: pair.address,
            nvt: { identifier: asset.id, symbol: asset.symbol, decimals: token.decimals },
            gas,
          }
        : undefined,
    isUnderMaintenance,
    onDisabled: () => void switches.refetch(),
    onError: setSubmitError,
    onOpened: () => setAmount(""),
  });

  const [fromTotal, toTotal] = isSell ? [token.total, coinBalance] : [coinBalance, token.total];
  const { rentExemptMinimum } = deposit;
  const minimumOutDisplay = quote
    ? formatThorchainRawWithSymbol(quote.minimum_out, quotedDecimals ?? -1, toSymbol)
    : undefined;
  return {
    ...token.formState,
    isThorchain: true,
    direction,
    canFlip: true,
    onFlip: noop,
    pairOptions,
    selectedPair: pair,
    isLoadingPairs: awaitsPairs(offered, amount !== ""),
    setPair: ({ chain, token: named }) => setChosenPair({ chain, token: named }),
    amount,
    onChangeAmount: (typed) => {
      setSubmitError(undefined);
      setIsMaxAmount(false);
      setAmount(normalizeTypedTradeAmount(amount, typed, inputDecimals));
    },
    onMax: () => {
      const text = maxText();
      if (!text) return;
      setAmount(text);
      setIsMaxAmount(true);
    },
    receiveAmount,
    onChangeReceiveAmount: noop,
    isReceiveReadOnly: true,
    fromSymbol,
    toSymbol,
    fromBalanceDisplay: balanceText(fromTotal, fromDecimals),
    toBalanceDisplay: balanceText(toTotal, toDecimals),
    estimatedReceive: receiveAmount,
    estimatedReceiveValue: receiveAmount.replaceAll(",", ""),
    displayedFee: transactionFee && `${transactionFee.amount} ${transactionFee.symbol}`,
    feeType: "flat",
    minAmountDisplay: minimumOutDisplay,
    maxAmountDisplay: balanceText(most, fromDecimals),
    minimumOutDisplay,
    priceImpactWarning: quote && readThorchainPriceImpactWarning(quote, fromSymbol),
    fieldError,
    gasError,
    nativeSymbol: coinSymbol || "ETH",
    gasFeeText: isSell ? kelv.feeText : coinFeeText(),
    isGasFeeLoading: !isSell && isFeeLoading,
    solanaRentDisplay:
      rentExemptMinimum === undefined
        ? undefined
        : amountFormatted(
            bn(rentExemptMinimum).shiftedBy(-SOLANA_DECIMALS),
            SOLANA_DECIMALS,
            "floor",
          ),
    usdtGasEligible: false,
    mustUseUsdtGas: false,
    isGaslessSelected: false,
    setGasPaymentMethod: noop,
    usdtGasFeeText: undefined,
    gaslessTokenSymbol: "USDT",
    quoteError: gasError && deposit.reason ? undefined : quotes.error,
    isQuoteLoading: quotes.isLoading,
    maintenanceBlocked: isUnderMaintenance,
    submit,
    isSubmitting,
    submitError,
    submitErrorIsGasless: false,
    canSubmit,
    canPressSubmit:
      isUnderMaintenance || (isReady && (!fieldError || fieldError === "gaslessInsufficient")),
    isTronNonceBlocking: false,
    isNonceLoading: false,
    isLargeSellOrder: token.isLarge(amountRaw),
    accountName,
    kelvShortAddress: accountAddress,
    counterpartyAddress: pair?.address ?? "",
  };
}
