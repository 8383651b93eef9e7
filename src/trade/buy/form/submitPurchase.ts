// Creates an order at the buy service and finds the screen that pays it. Nothing is paid here. Once the request has
// been sent, the order may exist even if the response is lost, so the user is told where to look for it.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { wait } from "@/base/async/wait";
import { API_ERROR_TYPE } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { register } from "@/chain/accounts/setup/activationSteps";
import { getToviGasFee } from "@/chain/tokens/toviBalance";
import type { useToviPayment } from "@/chain/tokens/useToviPayment";
import type { SwapOwner } from "@/swap/form/createOrder";
import { notifyOrderCreated, notifyCreateTimeout } from "@/swap/form/orderToasts";
import { getSwapNvtGasFee } from "@/swap/payment/tokenPaymentRules";
import {
  TRADE_KELV_ASSET_ID,
  TRADE_ORDER_VALIDITY_SECONDS,
  TRADE_TOVI_ORDER_VALIDITY_SECONDS,
} from "@/swap/tradeTerms";
import type { UserAccount } from "@/user/accounts/account";
import { createPayOrder, type BuyOwner } from "../buyClient";
import { readOrderNow, refreshBuyOrders } from "../orderQueries";
import {
  hindrance,
  paymentOfOrder,
  type PaymentHindrance,
  type PaymentScreen,
} from "../paying/paymentOfOrder";
import { isSamePayer, isSameWay } from "../paying/payer";
import { getPayOrderErrorKey, isPayOrderPairDisabled } from "../payOrderErrors";
import { matchesToviPaymentAsset } from "../tovi/toviOrder";
import { useToviBuyPaymentStore } from "../tovi/useToviBuyPaymentStore";
import { toviBalanceError, type BuyPaymentOption } from "./purchase";

export type Purchase = {
  payer: SwapOwner;
  buyer: BuyOwner;
  account: UserAccount;
  assetId: string;
  currency: BuyPaymentOption;
  currencyCode: string;
  /** In the currency's smallest unit. */
  payRaw: bigint;
  /**
   * Whether the network fee is paid in the token. If undefined, the token is only used if the wallet has too little of
   * the chain's coin.
   */
  feeInToken: boolean | undefined;
  /** The network fee in the token, as the form showed it. */
  tokenFee: string | undefined;
};

type FormContext = {
  /** Whether the user still sees the form. */
  isInFront: () => boolean;
  tovi: ReturnType<typeof useToviPayment>;
  /**
   * Finds the address that gets the bonus promised by the form. Resolves to null if there's none, or to "" if the user
   * has already been told and buys without the bonus.
   */
  findBonusAddress: (() => Promise<string | null>) | undefined;
};

export type BuySubmitOutcome =
  | { outcome: "ready"; screen: PaymentScreen }
  /** The order exists, but has to be paid from the list of orders. */
  | ({ outcome: "created" } & PaymentHindrance)
  /** The order may exist. */
  | { outcome: "uncertain" }
  | { outcome: "failed"; errorKey: ReturnType<typeof getPayOrderErrorKey>; message?: string }
  | { outcome: "pairDisabled" | "blocked" | "noBonusAddress" }
  /** The user has left the form. Any message has already been shown. */
  | { outcome: "left" };

const isFormCurrent = ({ payer }: Purchase, { isInFront }: FormContext) =>
  isSamePayer(payer) && isInFront();

/** Whether purchases are still enabled, and the payment currency is still the one that the form showed. */
function isSameOffer({ payer, currency }: Purchase, { tovi }: FormContext): boolean {
  const { serverConfig: config } = useServerConfigStore.getState();
  const { networkMode } = payer;
  if (!config?.isKavoEnabledForDAZ) return false;
  if (currency.held) return isSameWay(payer, currency, currency.held);
  const { nvt, identifier } = tovi;
  return (
    config.isNVTEnabled === true &&
    matchesToviPaymentAsset(currency, nvt, identifier, networkMode, config)
  );
}

/** Whether the current balances cover the purchase, at the fee that the form showed. */
async function isToviCovered(purchase: Purchase, { tovi }: FormContext): Promise<boolean> {
  const { payRaw, payer, currency, feeInToken: gasless = false, tokenFee } = purchase;
  const { networkMode } = payer;
  const [token, kelv] = await Promise.all([
    tovi.nvtQuery.refetch(),
    gasless ? undefined : tovi.kelvQuery.refetch(),
  ]);
  const { serverConfig: config } = useServerConfigStore.getState();
  const fee = getSwapNvtGasFee(config, networkMode, tovi.identifier);
  const item = token.data ?? undefined;
  const funds = { token: item, status: kelv?.data, gasFee: getToviGasFee(config), gasless };
  return (
    !token.isError &&
    !kelv?.isError &&
    (!gasless || fee === tokenFee) &&
    matchesToviPaymentAsset(currency, item, tovi.identifier, networkMode, config) &&
    !toviBalanceError(payRaw, { ...funds, tokenFee })
  );
}

/** The service may need a moment before a new order can be paid. */
const READ_DELAYS_MS = [0, 500, 1500, 3500];

async function findPayment(
  orderId: number,
  purchase: Purchase,
  form: FormContext,
): Promise<BuySubmitOutcome> {
  const { payer, buyer, currency, feeInToken } = purchase;
  const params = { payer, currency, tovi: form.tovi, feeInToken };
  const isWanted = () => isFormCurrent(purchase, form) && isSameOffer(purchase, form);
  for (const ms of READ_DELAYS_MS) {
    await wait(ms);
    if (!isWanted()) break;
    const order = await readOrderNow(orderId, buyer).catch(() => undefined);
    const found = order && (await paymentOfOrder(order, params));
    if (!found || !isWanted()) continue;
    if (!("problem" in found)) return { outcome: "ready", screen: found };
    if (found.problem !== "changed") return { outcome: "created", ...found };
  }
  return { outcome: "created", ...hindrance("changed") };
}

function reasonOf(failure: unknown) {
  const { error } = fieldsOf(fieldsOf(failure).data);
  const message = typeof error === "string" && error ? error : undefined;
  return { errorKey: getPayOrderErrorKey(message), message };
}

function outcomeOfError(error: unknown, isTovi: boolean): BuySubmitOutcome {
  const { type, data } = fieldsOf(error);
  if (isPayOrderPairDisabled(data)) return { outcome: "pairDisabled" };
  const reason = reasonOf(error);
  // A response that can't be parsed doesn't mean that the order was refused.
  const isUnanswered =
    data instanceof Error || (type === API_ERROR_TYPE.SERVER_ERROR && !reason.message);
  // For orders paid in the payment token, only a known reason proves that there's no order.
  if (!reason.errorKey && (isTovi || isUnanswered)) return { outcome: "uncertain" };
  return { outcome: "failed", ...reason };
}

async function run(purchase: Purchase, form: FormContext): Promise<BuySubmitOutcome> {
  const { payer, buyer, account, assetId, currency, feeInToken = false } = purchase;
  const isTovi = currency.nvtIdentifier !== undefined;
  if (!isSameOffer(purchase, form)) return { outcome: "blocked" };
  if (isTovi && !(await isToviCovered(purchase, form))) return { outcome: "blocked" };
  if (assetId === TRADE_KELV_ASSET_ID && account.kelvAddress) {
    try {
      await register(account);
    } catch (error) {
      return { outcome: "failed", ...reasonOf(error) };
    }
  }
  const airdropRecipient = await form.findBonusAddress?.();
  if (!isFormCurrent(purchase, form)) return { outcome: "left" };
  if (airdropRecipient === null) return { outcome: "noBonusAddress" };
  if (!isSameOffer(purchase, form)) return { outcome: "blocked" };

  let orderId: number;
  try {
    orderId = await createPayOrder(
      {
        currencyCode: purchase.currencyCode,
        cryptoCurrencyId: currency.id,
        cryptoPayAmount: String(purchase.payRaw),
        recipient: account.shortAddress ?? "",
        validityInSeconds: isTovi
          ? TRADE_TOVI_ORDER_VALIDITY_SECONDS
          : TRADE_ORDER_VALIDITY_SECONDS,
        ...(airdropRecipient && { airdropRecipient }),
      },
      buyer,
    ).finally(() => void refreshBuyOrders());
  } catch (error) {
    console.warn("[trade:buy] creating the order failed:", error);
    return outcomeOfError(error, isTovi);
  }
  try {
    if (isTovi) {
      const { rememberGasless } = useToviBuyPaymentStore.getState();
      await rememberGasless({ ...payer, id: orderId }, feeInToken);
    }
    return await findPayment(orderId, purchase, form);
  } catch (error) {
    console.warn("[trade:buy] the new order can't be paid yet:", error);
    return { outcome: "created", ...hindrance("changed") };
  }
}

/**
 * If the user has left the form in the meantime, this shows any message itself and resolves to "left", so that no
 * screen opens.
 */
export async function submitPurchase(
  purchase: Purchase,
  form: FormContext,
): Promise<BuySubmitOutcome> {
  const result = await run(purchase, form);
  if (isFormCurrent(purchase, form)) return result;
  if (isSamePayer(purchase.payer)) {
    if (result.outcome === "ready" || result.outcome === "created") notifyOrderCreated();
    if (result.outcome === "uncertain") notifyCreateTimeout();
  }
  return { outcome: "left" };
}
