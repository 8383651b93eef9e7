import { useEffect, useState } from "react";
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import { isDOLVIdentifier } from "@/base/config/dolv";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isFirstLoad } from "@/base/query/useApiState";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { refreshBalances } from "@/otherassets/balances/refreshBalances";
import { useIsBalanceKnown } from "@/otherassets/balances/useAreBalancesKnown";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
} from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import {
  useTransferGaslessEligibility,
  useTransferSupportedOtherAssets,
} from "@/otherassets/relays/transfer/queries";
import {
  findTransferGaslessAsset,
  resolveTransferGaslessSendPath,
  transferGaslessChainForNetwork,
  transferGaslessFeeRaw,
} from "@/otherassets/relays/transfer/transferPath";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useGaslessSwapPollOnly } from "@/user/otherAssets/useOtherAssetsStore";
import { useDepositFee } from "../form/useDepositFee";
import { kelvBalancesOf } from "../form/useSwapGasPrecondition";
import { transferAssetMatchesSwapPair } from "../gasless/gasPayment";
import { swapGaslessMethodForToken } from "../gasless/payload";
import { useTronNonceWait } from "../gasless/useSwapGaslessCooldownStore";
import { isSameWallet, paysOwnAccount } from "../payment/payableOrder";
import { swapKelvFee } from "../payment/tokenPaymentRules";
import { useKnownDeposit } from "../payment/useKnownDeposit";
import { useSwapNvtPayment } from "../payment/useSwapNvtPayment";
import {
  getSwapGaslessDisplayAmounts,
  resolveSwapGaslessTokenDecimals,
  type SwapGaslessAmounts,
} from "../relay/amounts";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import { SWAP_POLL_MS, useSwapOrder, useSwapSupportedOtherAssets } from "../relay/orderQueries";
import { findSupportedAsset } from "../relay/terms";
import { useOrderSides } from "../relay/useOrderSides";
import { depositModeOf, mergedDetail, type DepositMode } from "./depositMode";
import { validateBuy, validateSell, type Verdict } from "./depositProblems";
import { useSecondsLeft } from "./useSecondsLeft";
import { useDepositPlace, useSwapWallet } from "./useSwapWallet";

export type OtherAssetsSwapProgressParams = {
  swapId: string;
  nvtIdentifier?: string;
  nvtSymbol?: string;
  /** "history" if the user came from the list of orders. */
  returnTo?: string;
  /** As reported by the relay when the order was placed. */
  gasless?: SwapGaslessDetail;
  /** The terms that the user saw on the form. The fee is in the token's base units. */
  transferGasless?: { path: "first" | "subsequent"; fee: string };
};

/** Whether the transfer relay can carry out this wallet's deposit, and for what fee. */
function useRelayTerms(
  order: SwapOrder | undefined,
  wallet: ReturnType<typeof useSwapWallet>,
  { transferGasless }: OtherAssetsSwapProgressParams,
  shouldFetch: boolean,
  /**
   * Earlier attempts to pay. After the first one, the form's terms no longer count, since that attempt may have used up
   * the free approval.
   */
  attempts: { hadOne: boolean; isOutcomeUnknown: boolean },
) {
  const { networkMode, network, accountName, payer } = wallet;
  const isRetry = attempts.hadOne && !attempts.isOutcomeUnknown;
  const opened = attempts.hadOne ? undefined : transferGasless;
  const chain = network && transferGaslessChainForNetwork(network);
  const token = swapGaslessMethodForToken(order?.token);
  const assets = useTransferSupportedOtherAssets(networkMode, { enabled: shouldFetch });
  const asset = findTransferGaslessAsset(assets.data, chain, token);
  const needsEligibility = shouldFetch && asset !== undefined && !opened;
  const eligibility = useTransferGaslessEligibility(
    networkMode,
    { chain, fromAddress: payer, token },
    { enabled: needsEligibility, errorRefetchIntervalMs: 15_000 },
  );
  const job = useTransferGaslessFlowStore((state) =>
    selectActiveTransferGaslessJob(state, accountName, network ?? "ethereum"),
  );
  const shownFee = unsignedAmount(opened?.fee);
  const fee = asset ? transferGaslessFeeRaw(asset) : shownFee;
  const amount = unsignedAmount(order?.amount_in);
  const spendAmount = amount === undefined || fee === undefined ? undefined : amount + fee;
  const path =
    opened?.path ??
    (spendAmount === undefined
      ? undefined
      : resolveTransferGaslessSendPath({
          useGasless: shouldFetch,
          transferAsset: asset,
          eligibility: eligibility.data,
          spendAmount,
        }));
  return {
    asset,
    fee,
    amount,
    path: shouldFetch ? path : undefined,
    isFromForm: opened !== undefined,
    hasFeeChanged: opened !== undefined && asset !== undefined && shownFee !== fee,
    isOtherPending: network !== undefined && job !== undefined && job.swapId !== order?.swap_id,
    isLoading:
      shouldFetch &&
      (isFirstLoad(assets) ||
        (needsEligibility && (isFirstLoad(eligibility) || (isRetry && eligibility.isFetching)))),
  };
}

const BALANCES_INTERVAL_MS = 15_000;

/**
 * Keeps the balances up to date, since a user who tops up and comes back doesn't go through the screen that normally
 * reads them.
 */
function useFreshBalances(
  { accountName, networkMode, assetId, native, hasConfig }: ReturnType<typeof useSwapWallet>,
  isWanted: boolean,
): void {
  const nativeId = native?.id;
  const shouldFetch = isWanted && hasConfig && accountName !== "";
  useEffect(() => {
    if (!shouldFetch) return undefined;
    const ids = [assetId, nativeId].filter((id) => id !== undefined);
    const read = () => void refreshBalances({ accountName, networkMode }, ids);
    read();
    const timer = setInterval(read, BALANCES_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [shouldFetch, accountName, networkMode, assetId, nativeId]);
}

/** An order that is waiting for its deposit, with everything that decides whether and how it can be paid. */
export function useSwapProgress(params: OtherAssetsSwapProgressParams, closing: boolean) {
  const { swapId } = params;
  const isLegacy = useIsLegacy();
  const config = useServerConfigStore((state) => state.serverConfig);
  const networkMode = useCurrentAccountNetworkMode();
  const query = useSwapOrder(networkMode, swapId, SWAP_POLL_MS, !closing);
  const order = query.data?.order;
  const wallet = useSwapWallet(order);
  const sides = useOrderSides(order, params);

  const hasAnswer = query.isFetchedAfterMount && query.isSuccess;
  const answeredAt = hasAnswer ? query.dataUpdatedAt : undefined;
  const secondsLeft = useSecondsLeft(order, answeredAt, !closing);
  const isExpired = secondsLeft === 0;
  const isUnpaid = order?.status === "pending" && !order.source_tx_hash;

  const mode: DepositMode | undefined = order && depositModeOf(order, params);
  const place = useDepositPlace(wallet, swapId);
  const deposit = useKnownDeposit(place);
  const [hadRelayAttempt, setHadRelayAttempt] = useState(false);
  const isRelayOutcomeUnknown = deposit.state === "unknown" && deposit.method === "relay";
  if (isRelayOutcomeUnknown && !hadRelayAttempt) setHadRelayAttempt(true);

  // Paying in the user token
  const isSell = mode === "token";
  const payment = useSwapNvtPayment(order, sides.identifier);
  const { data: status } = useCurrentStatus(isSell);

  // Paying through the transfer relay
  const attempts = { hadOne: hadRelayAttempt, isOutcomeUnknown: isRelayOutcomeUnknown };
  const relay = useRelayTerms(order, wallet, params, mode === "relay", attempts);
  const pairs = useSwapSupportedOtherAssets(networkMode);
  const pair = order && findSupportedAsset(pairs.data, order);

  // Paying through the swap relay's forwarder
  const gasless = mode === "forward" ? mergedDetail(params.gasless, order?.gasless) : undefined;
  const isTronForward = mode === "forward" && wallet.network === "tron";
  const isPairUsable =
    pair !== undefined &&
    wallet.chainId !== undefined &&
    pair.chain_id === wallet.chainId &&
    pair.decimals === 6 &&
    !!pair.address &&
    !!pair.gas_payment_methods?.includes("usdt");
  const forwarderAddress = gasless?.domain?.verifyingContract ?? gasless?.relay_address;
  const isDolv = isDOLVIdentifier(sides.identifier);
  const tron = useTronNonceWait({
    networkMode,
    walletAddress: wallet.address,
    contracts: isTronForward && forwarderAddress ? { forwarderAddress } : undefined,
    enabled: isTronForward && isDolv,
    currentSwapId: swapId,
  });
  const pollOnly = useGaslessSwapPollOnly(wallet.accountName, networkMode, swapId);

  useFreshBalances(wallet, !isSell && isUnpaid && !closing);
  const isBalanceKnown = useIsBalanceKnown(wallet);
  /** In base units. Undefined if the balance hasn't been read. */
  const balanceOf = (id: OtherAssetsAssetId | undefined) =>
    id && isBalanceKnown(id) ? unsignedAmount(wallet.wallet?.assets[id]?.balance) : undefined;

  // Paying directly from the wallet
  const coinFee = useDepositFee(
    {
      networkMode,
      chain: wallet.chain,
      token: order?.token,
      contract: wallet.contract,
      from: wallet.payer,
      to: order?.deposit_address,
      amount: relay.amount,
    },
    { isActive: mode === "native" && isUnpaid && !closing, toleratesUnknownEnergy: true },
  );

  const validate = (): Verdict => {
    if (!order || !mode || !isUnpaid) return { mayPay: true };
    const { accountAddress, address, payer } = wallet;
    const isOwnWallet = isSell || address === "" || isSameWallet(payer, address);
    if (!isOwnWallet || !paysOwnAccount(order, { accountAddress, wallet: address })) {
      return { mayPay: false, problem: { key: "trade:form.errors.assetMismatch" } };
    }
    if (isSell) {
      const sellFacts = {
        isLegacy,
        payment,
        kelv: kelvBalancesOf(status),
        kelvFee: swapKelvFee(config),
      };
      return validateSell(sellFacts);
    }
    const own = { decimals: pair?.decimals, address: wallet.contract };
    return validateBuy(order, wallet, {
      mode,
      relay: {
        ...relay,
        hasAsset: relay.asset !== undefined,
        isSameAsset: !pair || transferAssetMatchesSwapPair(own, relay.asset),
        balance: balanceOf(wallet.assetId),
      },
      tronPair: isPairUsable ? "usable" : isFirstLoad(pairs) ? "loading" : "unusable",
      fee: coinFee.fee,
      isFeeLoading: coinFee.isLoading,
      coinBalance: balanceOf(wallet.native?.id),
    });
  };

  const tokenDecimals =
    relay.asset?.decimals ??
    resolveSwapGaslessTokenDecimals({ order, gasless, supportedAssets: pairs.data }) ??
    sides.stablecoin.decimals;
  const gaslessAmounts = (): SwapGaslessAmounts | undefined => {
    if (mode === "forward") return getSwapGaslessDisplayAmounts(order, gasless, tokenDecimals);
    const { amount, fee } = relay;
    if (mode !== "relay" || amount === undefined || fee === undefined) return undefined;
    return {
      decimals: tokenDecimals,
      payment: String(amount),
      fee: String(fee),
      total: String(amount + fee),
    };
  };

  return {
    query,
    order,
    wallet,
    place,
    sides,
    mode,
    /** What this device knows about the deposit. */
    deposit,
    secondsLeft,
    isExpired,
    isUnpaid,
    payment,
    relay,
    gasless,
    pollOnly,
    isDolv,
    /** An earlier deposit by this wallet on Tron has to finish first. */
    isTronWaiting: tron.isWaiting,
    /** Set only for deposits through the forwarder on Tron. All others use the configured contract. */
    tronPair: isTronForward && isPairUsable ? pair : undefined,
    isPreparingSubsidy:
      gasless?.approval_required === true && gasless.approval_sponsorship_available === true,
    coinFee,
    kelvFee: config?.defaultGasFee,
    gaslessAmounts: gaslessAmounts(),
    verdict: validate(),
    isFeeLoading:
      (mode === "relay" && relay.isLoading) ||
      (isTronForward && isFirstLoad(pairs)) ||
      (mode === "native" && isUnpaid && coinFee.fee === undefined && coinFee.isLoading),
  };
}

export type SwapProgress = ReturnType<typeof useSwapProgress>;
