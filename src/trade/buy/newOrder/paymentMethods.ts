// With what a purchase can be paid: from the wallet's own balances on other chains, or from an outside wallet.
import { useIsFocused } from "@react-navigation/native";
import { useCallback, useEffect, useMemo, useState } from "react";
import { bn, floor } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { API_REFETCH_INTERVAL } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isOtherAssetsAccountOnNetwork } from "@/otherassets/assets/paymentMatch";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { refreshBalances } from "@/otherassets/balances/refreshBalances";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { getTradePaymentMatch, hasEnoughTradeBalance } from "../paying/paymentMatch";
import { buyOptionFor, payCategoryOf } from "../tieredQuote";
import type { BuyAsset, PaymentCurrency } from "../purchaseOptions";
import { isDORU, isNVT } from "../assetMeta";

/** "inapp": from the wallet's own balance; "qr": from an outside wallet, which reads a code. */
export type PaymentSelection = { source: "inapp" | "qr"; id: string };

export type InAppPaymentMethod = PaymentCurrency & {
  /** As shown. */
  balance: string;
  /** It covers the amount to pay. */
  sufficient: boolean;
};

type Config = ServerConfig | null | undefined;

/** "vexa": opened from the layer-2 wallet; "norvane": from the main one. */
export type BuySource = "vexa" | "norvane" | undefined;

/** Tokens are offered as the remote configuration says. */
const filterAssets = (
  assets: readonly BuyAsset[],
  nvtConfig: NonNullable<Config>["nvtConfig"],
  source: BuySource,
): BuyAsset[] =>
  assets.filter((asset) => {
    if (source === "vexa") return isDORU(asset);
    if (source === "norvane" && isDORU(asset)) return false;
    const offer = nvtConfig?.find(({ identifier }) => identifier === asset.id);
    return !isNVT(asset) || (offer?.isVisible === true && offer.allowBuy === true);
  });

export function useFilteredAssets(
  assets: readonly BuyAsset[] | undefined,
  source: BuySource,
): BuyAsset[] {
  const nvtConfig = useServerConfigStore(({ serverConfig }) => serverConfig?.nvtConfig);
  return useMemo(() => filterAssets(assets ?? [], nvtConfig, source), [assets, nvtConfig, source]);
}

/** USDT and USDC pay every dollar price; any other currency only where the price list names it. */
export const offeredCurrencies = (
  asset: BuyAsset | undefined,
  currencies: readonly PaymentCurrency[],
): PaymentCurrency[] =>
  currencies.filter((currency) => {
    if (currency.symbol === "USDT" || currency.symbol === "USDC") return true;
    const option = buyOptionFor(asset, payCategoryOf(currency), currencies);
    return option?.paymentCurrencyIds.includes(currency.id);
  });

type Prices = { usdPayAmount: string; ethPayAmount: string };

function inAppMethods(
  currencies: readonly PaymentCurrency[],
  { usdPayAmount, ethPayAmount }: Prices,
  account: OtherAssetsAccount | undefined,
  networkMode: NetworkMode,
  config: Config,
): InAppPaymentMethod[] {
  if (!isOtherAssetsAccountOnNetwork(account, networkMode)) return [];
  return currencies.flatMap((currency) => {
    const { chainId, symbol } = currency;
    const match = getTradePaymentMatch(chainId, symbol, networkMode, config);
    const held = match && account.networks[match.network]?.assets[match.asset];
    if (!held) return [];
    const decimals = held.decimals ?? currency.decimals;
    const price = payCategoryOf(currency) === "ETH" ? ethPayAmount : usdPayAmount;
    const amount = floor(bn(price).shiftedBy(decimals), 0);
    const balance = formatBalanceDisplay(fromBaseUnits(held.balance, decimals));
    const sufficient = hasEnoughTradeBalance(account, chainId, symbol, amount, networkMode, config);
    return [{ ...currency, balance, sufficient }];
  });
}

export function usePaymentMethods(
  paymentCurrencies: readonly PaymentCurrency[],
  usdPayAmount: string,
  ethPayAmount: string,
): { inApp: InAppPaymentMethod[]; external: PaymentCurrency[] } {
  const account = useOtherAssetsAccount(useCurrentAccount()?.name);
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore(({ serverConfig }) => serverConfig);
  return useMemo(() => {
    const prices = { usdPayAmount, ethPayAmount };
    return {
      inApp: inAppMethods(paymentCurrencies, prices, account, networkMode, config),
      external: paymentCurrencies.filter(({ symbol }) => symbol !== "ETH"),
    };
  }, [paymentCurrencies, usdPayAmount, ethPayAmount, account, networkMode, config]);
}

/**
 * Keeps the balances fresh from which the wallet can pay, as long as the screen is in front. `allCoins`: also those that
 * pay nothing but network fees.
 */
export function useInAppBalancesRefresh(
  paymentCurrencies: readonly PaymentCurrency[],
  { allCoins = false }: { allCoins?: boolean } = {},
): {
  refresh: () => Promise<void>;
  /** They have been read since the screen came to the front. */
  isFresh: boolean;
} {
  const isFocused = useIsFocused();
  const accountName = useCurrentAccount()?.name;
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore(({ serverConfig }) => serverConfig);
  // A new account has its wallets a moment later.
  const hasWallets = useOtherAssetsAccount(accountName) !== undefined;
  const refresh = useCallback(async () => {
    if (!accountName) return;
    const payable = paymentCurrencies.map(
      ({ chainId, symbol }) => getTradePaymentMatch(chainId, symbol, networkMode, config)?.asset,
    );
    // A Tron token needs TRX for its fee.
    const ids = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(
      ({ id, standard }) => allCoins || standard !== "" || id === "trx" || payable.includes(id),
    ).map(({ id }) => id);
    await refreshBalances({ accountName, networkMode }, ids);
  }, [accountName, networkMode, config, paymentCurrencies, allCoins]);

  const visit = isFocused && hasWallets ? `${accountName}:${networkMode}` : undefined;
  const [readFor, setReadFor] = useState<string>();
  if (readFor !== undefined && readFor !== visit) setReadFor(undefined);
  useEffect(() => {
    if (!visit) return undefined;
    let isWanted = true;
    void refresh().then(() => isWanted && setReadFor(visit));
    const timer = setInterval(() => void refresh(), API_REFETCH_INTERVAL);
    return () => {
      isWanted = false;
      clearInterval(timer);
    };
  }, [visit, refresh]);
  return { refresh, isFresh: readFor !== undefined && readFor === visit };
}
