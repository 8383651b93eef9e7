/*
 * Connects an order to the confirm screen: it supplies the fee, checks the order and the balances
 * again, and keeps the payment's record. The checks compare freshly fetched data with the `terms`
 * and `asset` that the screen shows, and throw on a difference instead of adjusting the payment.
 * `save` repeats the order check, then records the payment and keeps the undo function in `undos`,
 * where `settle` finds it if the payment was never sent. A successful comparison also stores the
 * order's expiry in `expiresAt`, so `mayResend` is false before that.
 */
import { onlineManager } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { toSubUnits } from "@/base/amounts/kelv";
import { withTimeout } from "@/base/async/withTimeout";
import { API_TIMEOUT } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { PaymentPlugin, PaymentTerms } from "@/chain/payment/confirm/plugin";
import type { OrderedPayment } from "@/chain/payment/confirm/orderPlugin";
import { isPaidElsewhere } from "@/chain/tokens/paidElsewhere";
import { getToviBalanceError, getToviGasFee } from "@/chain/tokens/toviBalance";
import { getToviNvtGasBalanceError } from "@/chain/tokens/toviPaymentRules";
import { useToviPayment } from "@/chain/tokens/useToviPayment";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { getSwapNvtGasFee } from "@/swap/payment/tokenPaymentRules";
import { currentBuyOwner } from "../buyClient";
import { buyServiceNow } from "../buyClock";
import { readOrderNow, refreshBuyOrders, usePurchaseOptions } from "../orderQueries";
import { createdAtOf, expiresAtOf } from "../payOrder";
import {
  buildToviPaymentSummary,
  isCurrentToviAccount,
  isToviPaymentPending,
  matchesToviPaymentAsset,
  type ToviBuyOrderRef,
} from "./toviOrder";
import { recordToviArrival } from "./toviPaymentFinding";
import { toviPaymentKey, useToviBuyPaymentStore } from "./useToviBuyPaymentStore";

/**
 * Shown if the account, settings, connection, balance or fee don't allow the payment. `CHANGED` is
 * for an order that no longer asks for this payment, or that seems to be paid already.
 */
const UNAVAILABLE: TextKey = "trade:form.errors.toviPaymentUnavailable";
const CHANGED: TextKey = "trade:detail.paymentChanged";

/** Pays an order of the buy service in the payment token, only once, and only the amount that's still due. */
export function useToviOrderPlugin(order: ToviBuyOrderRef, payment: OrderedPayment): PaymentPlugin {
  const { t } = useTranslation();
  const { id, accountAddress, networkMode } = order;
  const { asset, terms } = payment;
  // An unknown fee counts as one in KELV.
  const gasless = terms.fee !== "unknown" && terms.fee.isInToken;
  const config = useServerConfigStore((state) => state.serverConfig);
  const { identifier, nvt, gasFee, nvtQuery, kelvQuery } = useToviPayment(true);
  const { data: options } = usePurchaseOptions();
  const currency = options?.paymentCurrencies.find((entry) => entry.id === order.paymentCurrencyId);

  const { recipient } = terms;
  // A fee in the token also requires this kind of recipient address. With a fee in KELV, the
  // address isn't tested here.
  const isSponsored = !gasless || isDAZPseudonymCTAddress(recipient);
  const tokenFee = getSwapNvtGasFee(config, networkMode, identifier);
  // `gasFee` is in KELV, but the terms need sub-units. The token's fee is used as it is.
  const kelvFee = gasFee && toSubUnits(gasFee);
  const subUnits = gasless ? tokenFee : kelvFee;
  const fee: PaymentTerms["fee"] = subUnits ? { subUnits, isInToken: gasless } : "unknown";

  /** Functions that undo the records of payments signed here, by transaction ID. */
  const [undos] = useState(() => new Map<string, () => Promise<void>>());
  // A ref, because `mayResend` needs the latest value when it's called, and changing it needn't
  // render anything. At 0, resending is refused.
  const expiresAt = useRef(0);

  const makeError = (key: TextKey) => new Error(t(key));
  // Takes the config from the store, not from the render, since the checks continue after awaits,
  // when `config` may be outdated. Returns it so that the caller goes on with the same config that
  // was checked.
  const requireConfig = () => {
    const { serverConfig } = useServerConfigStore.getState();
    const isSame =
      isCurrentToviAccount(order) &&
      serverConfig?.isKavoEnabledForDAZ === true &&
      serverConfig.isNVTEnabled === true &&
      matchesToviPaymentAsset(currency, nvt, identifier, networkMode, serverConfig);
    if (!isSame) throw makeError(UNAVAILABLE);
    return serverConfig;
  };

  /** Fetches the order again, and throws unless it still asks for exactly this payment. */
  const assertSameOrder = async (isSending: boolean) => {
    // Checked before the request, to fail early, and again after it, because the account or the
    // config may have changed while waiting.
    requireConfig();
    const fresh = await readOrderNow(id, currentBuyOwner()).catch(() => {
      throw makeError(UNAVAILABLE);
    });
    const serverConfig = requireConfig();
    const context = { currency, token: nvt, identifier, accountAddress, networkMode };
    const summary = buildToviPaymentSummary(
      fresh,
      { ...context, config: serverConfig },
      { gasless },
    );
    const { persist, getState } = useToviBuyPaymentStore;
    // Until the store has loaded, an earlier payment's record could be missed. The filled amount
    // must be unchanged: if the service counts 200 of 500 while the screen is open, the shown
    // payment is outdated. When sending, a pending record is left to `record`, which refuses a
    // different transaction but accepts the same one again.
    const isSame =
      persist.hasLoaded() &&
      summary !== undefined &&
      asset !== "KELV" &&
      summary.identifier === asset.identifier &&
      summary.unitScale === asset.unitScale &&
      summary.recipient === recipient &&
      summary.amountSubUnit === terms.amount &&
      summary.order.filledAmountSubUnit === order.filledAmountSubUnit &&
      (isSending || !isToviPaymentPending(getState().payments[toviPaymentKey(order)], fresh));
    if (!isSame) throw makeError(CHANGED);
    // Set only once the order has matched. Without a known expiry, it's 0, which rules out
    // resending.
    expiresAt.current = expiresAtOf(fresh) ?? 0;
    // If the service has already counted a partial payment, a transfer of the same amount on the chain may be that
    // payment, so it doesn't prove that the rest is paid.
    if (isSending || order.filledAmountSubUnit !== "0") return;
    const isPaid = await isPaidElsewhere({
      identifier,
      amount: terms.amount,
      recipient,
      createdAt: createdAtOf(fresh),
      ownRecords: useToviBuyPaymentStore,
    });
    // The lookup took time as well, so the account and the config are checked once more.
    requireConfig();
    if (isPaid) throw makeError(CHANGED);
  };

  /** Throws unless the current balances cover the payment, at the fee that the user has agreed to. */
  const assertBalance = async (agreed: PaymentTerms["fee"]) => {
    // Without a connection, the queries would wait for it, and the payment would be made whenever it returns.
    if (!onlineManager.isOnline()) throw makeError(UNAVAILABLE);
    // The KELV balance matters only if it pays the fee. Otherwise `undefined` holds its place, and
    // the checks on `kelv` below let it pass.
    const refetching = Promise.all([nvtQuery.refetch(), gasless ? undefined : kelvQuery.refetch()]);
    const [token, kelv] = await withTimeout(API_TIMEOUT, refetching, "No response").catch(() => {
      throw makeError(UNAVAILABLE);
    });
    const serverConfig = requireConfig();
    const fresh = token.data;
    const isSameToken =
      !token.isError &&
      !kelv?.isError &&
      asset !== "KELV" &&
      fresh?.identifier === asset.identifier &&
      Number(fresh.unitScale) === asset.unitScale;
    const freshGasFee = getToviGasFee(serverConfig);
    const freshTokenFee = getSwapNvtGasFee(serverConfig, networkMode, identifier);
    const freshFee = gasless ? freshTokenFee : freshGasFee && toSubUnits(freshGasFee);
    const problem = gasless
      ? getToviNvtGasBalanceError(terms.amount, fresh?.txMaxSpendable, freshTokenFee)
      : getToviBalanceError(terms.amount, fresh, kelv?.data?.txMaxSpendable, freshGasFee);
    // The fee must be exactly the agreed one. A lower one is refused as well, since the user
    // hasn't seen it.
    const isAgreed = agreed !== "unknown" && agreed.subUnits === freshFee;
    if (!isSameToken || !isAgreed || !isSponsored || problem) throw makeError(UNAVAILABLE);
  };

  // `isBlocked` also covers the time until the token, the purchase options and the fee are known.
  return {
    terms: { fee },
    problem: isSponsored ? undefined : { text: t("otherAssets:swap.nvtGas.errors.unavailable") },
    isBlocked: !nvt || !options || !subUnits || !isCurrentToviAccount(order),
    checks: {
      // The order comes first, so the balances aren't fetched for a payment that's no longer
      // wanted.
      verified: async (agreed) => {
        await assertSameOrder(false);
        await assertBalance(agreed.fee);
      },
    },
    recorder: {
      save: async ({ txid }) => {
        await assertSameOrder(true);
        const undo = await useToviBuyPaymentStore.getState().record(order, txid, terms.amount);
        // Kept before the last check, so that `settle` can still undo the record if that check
        // throws.
        undos.set(txid, undo);
        requireConfig();
      },
      // Once the order has expired, the service doesn't count payments anymore.
      mayResend: () => buyServiceNow(networkMode) < expiresAt.current,
      // Other outcomes keep the record, which goes on blocking a different payment for this order
      // until the service has counted this one. If no undo function was kept for the transaction,
      // nothing is undone.
      settle: async (txid, outcome) => {
        if (outcome === "never sent") await undos.get(txid)?.();
        if (outcome === "submitted") recordToviArrival(order, txid);
      },
    },
    onPaid: refreshBuyOrders,
  };
}
