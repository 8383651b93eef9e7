import { useEffect, useState } from "react";
import { getNvtRecipientErrorKey } from "@/base/addresses/recipient";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isFirstLoad } from "@/base/query/useApiState";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import { classifyKelvGasShortfall, GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import type { KeyedText } from "@/i18n/keys";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { refreshBalances } from "@/otherassets/balances/refreshBalances";
import { useIsBalanceKnown } from "@/otherassets/balances/useAreBalancesKnown";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { hasSwapNvtBalance, maxTokenPayment, swapKelvFee } from "../payment/tokenPaymentRules";
import { useSwapNvtGas } from "../payment/useSwapNvtGas";
import type { SwapDirection } from "../relay/order";
import {
  useIsNvtSupportedForSwap,
  useSwapConfig,
  useSwapSupportedNvts,
  useSwapSupportedOtherAssets,
} from "../relay/orderQueries";
import {
  findSwapAssetId,
  findSwapAssetOption,
  formatSwapPairLabel,
  swapChainNativeAsset,
  swapChainToNetwork,
  type SwapChain,
  type SwapToken,
} from "../relay/swapChains";
import {
  getAcceptedTradeAmountInput,
  getTradeAmountInputDecimals,
  NOTHING_TYPED,
  rawOf,
} from "./amountInput";
import {
  brokenLimit,
  maxSwapAmount,
  quoteSwap,
  resolveSwapFee,
  resolveSwapLimitsRaw,
  shownSwapFee,
} from "./swapAmounts";
import { knownPairs } from "./knownPairs";
import { useDepositFee } from "./useDepositFee";
import { depositFeeText, kelvBalancesOf } from "./useSwapGasPrecondition";

export type OtherAssetsSwapParams = {
  /** If set, the form swaps only this user token. */
  lockedNvtIdentifier?: string;
  lockedNvtSymbol?: string;
  initialDirection?: SwapDirection;
  initialChain?: SwapChain;
  initialToken?: SwapToken;
};

export type SwapNvtOption = { identifier: string; symbol: string; decimals?: number };

/** One side of the form. */
type SwapSide = {
  symbol: string;
  decimals: number | undefined;
  /** How many decimals the user can type. */
  inputDecimals: number;
  /** In base units. */
  balance: bigint | undefined;
};

const SOURCE_OF_SIDE = { from: "pay", to: "receive" } as const;

/** The state of the swap form: what the user wants to swap, what it costs, and what they receive. */
export function useOtherAssetsSwapForm(params: OtherAssetsSwapParams) {
  const account = useCurrentAccount();
  const accountName = account?.name ?? "";
  const accountAddress = account?.shortAddress ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const serverConfig = useServerConfigStore((state) => state.serverConfig);
  const wallets = useOtherAssetsAccount(accountName)?.networks;
  const hasWallets = wallets !== undefined;
  const section = serverConfig?.otherAssets;
  useEffect(() => {
    // The balances may be old if the user didn't come from the home screen of these assets.
    if (hasWallets && section) void refreshBalances({ accountName, networkMode });
  }, [accountName, networkMode, hasWallets, section]);
  const config = useSwapConfig(networkMode);

  const { lockedNvtIdentifier: locked, lockedNvtSymbol = "DOLV" } = params;
  const [direction, setDirection] = useState<SwapDirection>(
    (!locked && params.initialDirection) || "buy_nvt",
  );
  const isSell = direction === "sell_nvt";

  // The user token
  const supported = useSwapSupportedNvts(networkMode);
  const listed = (supported.data ?? []).map((nvt): SwapNvtOption => ({
    ...nvt,
    decimals: nvt.decimals && nvt.decimals > 0 ? nvt.decimals : undefined,
  }));
  const options = locked
    ? [
        listed.find(({ identifier }) => identifier === locked) ?? {
          identifier: locked,
          symbol: lockedNvtSymbol,
        },
      ]
    : listed;
  const [chosenNvt, setNvt] = useState<string>();
  const nvt = options.find(({ identifier }) => identifier === chosenNvt) ?? options[0];
  const detail = useNVTDetail(nvt?.identifier ?? "", nvt !== undefined).data ?? undefined;
  const support = useIsNvtSupportedForSwap(networkMode, locked);
  const isUnsupported = !!locked && isSell && !support.isUnknown && !support.isSupported;

  // The stablecoin
  const { data: assets = [] } = useSwapSupportedOtherAssets(networkMode);
  const pairs = knownPairs(assets, networkMode, section);
  const [chosenPair, setPair] = useState({
    chain: params.initialChain ?? "bsc",
    token: params.initialToken ?? "usdt",
  });
  const onChain = pairs.filter(({ chain }) => chain === chosenPair.chain);
  const pair = onChain.find(({ token }) => token === chosenPair.token) ?? onChain[0] ?? pairs[0];
  const { chain, token } = pair ?? chosenPair;
  const network = swapChainToNetwork(chain);
  const wallet = network && wallets?.[network];
  const walletAddress = wallet?.address ?? "";
  const isBalanceKnown = useIsBalanceKnown({ accountName, networkMode });
  /** In base units. Undefined if the balance hasn't been read yet. */
  const balanceOf = (id: OtherAssetsAssetId | undefined) =>
    id && isBalanceKnown(id) ? unsignedAmount(wallet?.assets[id]?.balance ?? "0") : undefined;

  const sideOf = (
    symbol: string,
    decimals: number | undefined,
    balance: bigint | undefined,
  ): SwapSide => ({
    symbol,
    decimals,
    inputDecimals: getTradeAmountInputDecimals(symbol, decimals ?? 0),
    balance,
  });
  const stablecoin = sideOf(
    token.toUpperCase(),
    pair?.asset.decimals ?? findSwapAssetOption(chain, token)?.decimals,
    balanceOf(findSwapAssetId(chain, token)),
  );
  const nvtSide = sideOf(
    nvt?.symbol ?? "",
    decimalsFromUnitScale(detail?.unitScale) ?? nvt?.decimals,
    unsignedAmount(detail?.totalBalance),
  );
  const [from, to] = isSell ? [nvtSide, stablecoin] : [stablecoin, nvtSide];
  const spendable = isSell ? unsignedAmount(detail?.txMaxSpendable) : stablecoin.balance;

  // Fee and limits
  const identifier = nvt?.identifier ?? "";
  const fee = resolveSwapFee(config.data, direction, identifier, chain);
  const { feeType } = fee;
  const feeValue = shownSwapFee(fee, from.decimals);
  const limits = resolveSwapLimitsRaw(config.data, direction, identifier, chain, from.decimals);
  const nvtGas = useSwapNvtGas(identifier, isSell && identifier !== "");

  // Amounts: the user types one, and the other is calculated from it.
  const [typed, setTyped] = useState(NOTHING_TYPED);
  const quote = quoteSwap(typed, {
    feeType,
    feeValue,
    payDecimals: from.decimals,
    receiveDecimals: to.decimals,
    payInputDecimals: from.inputDecimals,
  });
  // Without a fee from the relay, the other amount stays empty.
  const derived = (text: string) => (feeValue !== undefined && text ? bn(text).toFixed() : "");
  const isPayTyped = typed.source === "pay";
  const fromAmount = isPayTyped ? typed.value : derived(quote.amount);
  const toAmount = isPayTyped ? derived(quote.estimatedReceiveValue) : typed.value;
  const fromRaw = rawOf(fromAmount, from.decimals);

  const gaslessFee = nvtGas.gasless ? (nvtGas.fee ?? "0") : "0";
  const available = maxTokenPayment(spendable, nvtGas);
  const maxText =
    available === undefined || from.decimals === undefined
      ? undefined
      : maxSwapAmount(available, limits.maxAmountRaw, from.decimals, from.inputDecimals);

  // A newly chosen pair may have a lower balance or limit, so the amount may have to be reduced.
  const pairKey = isSell ? identifier : `${chain}:${token}`;
  const [fittedPair, setFittedPair] = useState(pairKey);
  if (fittedPair !== pairKey && available !== undefined && maxText !== undefined) {
    setFittedPair(pairKey);
    const isTooMuch =
      fromRaw !== undefined && (fromRaw > available || brokenLimit(fromRaw, limits) === "aboveMax");
    if (isTooMuch) setTyped({ source: "pay", value: maxText });
  }

  // The network fee
  const deposit = useDepositFee(
    {
      networkMode,
      chain,
      token,
      contract: pair?.asset.address,
      from: walletAddress,
      to: undefined,
      amount: fromRaw,
    },
    { isActive: !isSell, toleratesUnknownEnergy: true },
  );
  const { data: status } = useCurrentStatus(isSell);
  const native = swapChainNativeAsset(chain);
  const nativeBalance = balanceOf(native?.id);

  const tokenFeeText = () => {
    const { decimals = 0, symbol } = nvtSide;
    return `${amountFormatted(fromBaseUnits(BigInt(gaslessFee), decimals), decimals, "floor")} ${symbol}`;
  };
  const gasText = isSell
    ? nvtGas.gasless
      ? tokenFeeText()
      : `${serverConfig?.defaultGasFee ?? GAS_FEE_DEFAULT} KELV`
    : depositFeeText(deposit.fee, chain);
  const gasProblem = (): KeyedText | undefined => {
    if (!isSell) {
      const isShort =
        deposit.fee !== undefined && nativeBalance !== undefined && nativeBalance < deposit.fee;
      return isShort
        ? {
            key: "otherAssets:swap.errors.insufficientNativeForGas",
            values: { symbol: native?.symbol ?? "" },
          }
        : undefined;
    }
    const balances = kelvBalancesOf(status);
    if (nvtGas.gasless || !balances) return undefined;
    const shortfall = classifyKelvGasShortfall({
      ...balances,
      required: swapKelvFee(serverConfig),
    });
    return shortfall ? { key: GAS_SHORTFALL_TEXT[shortfall] } : undefined;
  };

  const paidCaption = isSell ? from.symbol : formatSwapPairLabel(token, chain);
  const coversFee = () =>
    hasSwapNvtBalance(String(spendable ?? ""), String(fromRaw ?? ""), gaslessFee);
  const limitText = (raw: bigint | undefined) => fromBaseUnits(raw, from.decimals);
  const amountProblem = (): KeyedText | undefined => {
    // Legacy and shielded accounts can't receive or send the token at all.
    const addressErrorKey = getNvtRecipientErrorKey(accountAddress);
    if (addressErrorKey) return { key: addressErrorKey };
    if (fromAmount === "") return undefined;
    if (from.decimals === undefined) return { key: "common:loading" };
    if (fromRaw === undefined) return { key: "common:payOrderError.invalidCryptoPayAmount" };
    if (isSell && nvtGas.gasless && !coversFee()) {
      return { key: "otherAssets:swap.nvtGas.errors.insufficient" };
    }
    if (spendable !== undefined && fromRaw > spendable) {
      return {
        key: "otherAssets:swap.errors.insufficientTokenBalance",
        values: { token: paidCaption },
      };
    }
    const broken = brokenLimit(fromRaw, limits);
    if (broken === "belowMin") {
      const values = { min: limitText(limits.minAmountRaw) };
      return { key: "otherAssets:swap.errors.amountBelowMin", values };
    }
    const values = { max: limitText(limits.maxAmountRaw) };
    return broken && { key: "otherAssets:swap.errors.amountAboveMax", values };
  };

  const feeText = (): string | undefined => {
    if (feeValue === undefined) return undefined;
    const symbol = isSell ? nvt?.symbol || "DOLV" : from.symbol;
    if (feeType !== "percent") return `${feeValue} ${symbol}`;
    const amount = quote.percentFeeAbsolute;
    return amount ? `${amount} ${symbol} (${feeValue}%)` : `${feeValue}%`;
  };

  return {
    owner: { accountName, accountAddress, networkMode },
    direction,
    isSell,
    turn: () => {
      setDirection(isSell ? "buy_nvt" : "sell_nvt");
      setTyped(NOTHING_TYPED);
    },
    from,
    to,
    fromAmount,
    toAmount,
    fromRaw,
    type: (side: "from" | "to", text: string) => {
      const { inputDecimals } = side === "from" ? from : to;
      const before = side === "from" ? fromAmount : toAmount;
      const accepted = getAcceptedTradeAmountInput(before, text, inputDecimals);
      if (accepted === before && accepted !== text) return false;
      setTyped({ source: SOURCE_OF_SIDE[side], value: accepted });
      return true;
    },
    /** The most that the user can pay. Undefined if it's 0 or not known yet. */
    maxText: maxText !== undefined && bn(maxText).gt(0) ? maxText : undefined,
    nvt,
    nvtDetail: detail,
    nvtOptions: options,
    isNvtLocked: !!locked,
    areNvtsLoading: supported.data === undefined,
    setNvt,
    isUnsupported,
    lockedNvtSymbol,
    chain,
    token,
    pair,
    pairs,
    setPair: (next: { chain: SwapChain; token: SwapToken }) => setPair(next),
    walletAddress,
    isConfigLoading: isFirstLoad(config),
    feeText: feeText(),
    nvtGas,
    gaslessFee,
    coversFee,
    gasText,
    isGasLoading:
      !isSell &&
      deposit.fee === undefined &&
      (deposit.isLoading || (chain === "tron" && walletAddress === "")),
    isGasUnknown: !isSell && deposit.fee === undefined,
    gasProblem: gasProblem(),
    amountProblem: amountProblem(),
  };
}

export type SwapForm = ReturnType<typeof useOtherAssetsSwapForm>;
