/*
 * Compares a payment with its order just before it goes out, and saves a note of it if they still
 * agree. The order and the purchase options are read anew; then earlier payments, the saved notes
 * and finally the payment's details are checked, and the first mismatch ends in false with nothing
 * written. The notes are shared between calls: once written, a note lets the same payment through
 * again but holds back a different one for that order.
 */
import { bn } from "@/base/amounts/decimal";
import { isSameAddress } from "@/base/addresses/evmAddress";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { parseBaseUnits, fromBaseUnits } from "@/otherassets/assets/units";
import { otherAssetsSection } from "@/otherassets/endpoints/urls";
import { scaleTokenAmountRaw } from "@/otherassets/relays/transfer/transferPath";
import type { OrderPayment } from "@/otherassets/send/confirm/orderHandler";
import { createPaidCheck } from "@/otherassets/send/confirm/paidCheck";
import { parseAmountUnits } from "@/otherassets/send/form/sendFormSchema";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import { currentAccount } from "@/user/accounts/useUserStore";
import { currentBuyOwner } from "../buyClient";
import { readOrderNow, readPurchaseOptions } from "../orderQueries";
import { createdAtOf } from "../payOrder";
import { isBeingPaid } from "./beingPaid";
import { payableOrder } from "./payableOrder";
import {
  buyPaymentNoteOf,
  isSamePayment,
  loadBuyPaymentNotes,
  useBuyPaymentNoteStore,
} from "./useBuyPaymentNoteStore";

/** Whether the order still asks for exactly this payment. Rejects if that can't be determined. */
async function isExpectedPayment(
  { buyOrderId, networkMode, name, hasPaid }: OrderPayment,
  { network, assetId, address, amount, decimals }: OtherAssetsSendSummaryParams,
): Promise<boolean> {
  const owner = currentBuyOwner();
  if (owner.networkMode !== networkMode) return false;
  const checkPaid = createPaidCheck({
    networkMode,
    network,
    from: name.address,
    to: address,
    contract: getContractAddressByAssetId(networkMode, assetId, otherAssetsSection()),
    amount: parseAmountUnits(amount, decimals),
    hasPaid,
  });
  const orderId = Number(buyOrderId);
  const order = await readOrderNow(orderId, owner);
  const { paymentCurrencies } = await readPurchaseOptions(owner);
  const currency = paymentCurrencies.find(({ id }) => id === order.paymentIntentCryptoCurrencyId);
  if (!currency) return false;
  // The filled amount is in the order currency's decimals, but the check compares in those of the
  // payment. With 6 and 18 decimals, 2500000 becomes 2500000000000000000.
  const counted = parseBaseUnits(order.paymentIntentCryptoFilledAmount);
  const isPaid = await checkPaid({
    createdAt: createdAtOf(order),
    counted: scaleTokenAmountRaw(counted, currency.decimals, decimals),
  });
  if (isPaid) return false;

  // A note that isn't loaded yet would look like no note, and an order already being paid could be
  // paid twice.
  await loadBuyPaymentNotes();
  const note = buyPaymentNoteOf(networkMode, buyOrderId);
  const accountAddress = currentAccount()?.shortAddress ?? "";
  // An existing note decides alone: it blocks if it's marked as paid or belongs to another
  // payment. This payment's own note doesn't block, so a repeated broadcast can pass.
  const payable = payableOrder(order, {
    orderId,
    currency,
    networkMode,
    config: useServerConfigStore.getState().serverConfig,
    isBeingPaid: note
      ? !!note.isPaid || !isSamePayment(note, name)
      : await isBeingPaid(order, { networkMode, accountAddress }),
  });
  // Amounts are compared as numbers, so "1.50" equals "1.5", but any real difference in what is
  // due gives false.
  return (
    payable !== undefined &&
    payable.network === network &&
    payable.asset === assetId &&
    isSameAddress(payable.recipient, address) &&
    bn(fromBaseUnits(payable.amount, currency.decimals)).eq(bn(amount))
  );
}

/**
 * Call this before each broadcast, and before each post to a relay. The payment may only be sent if this resolves to
 * true, which means that its note is saved.
 */
export async function recordOrderPayment(
  payment: OrderPayment,
  params: OtherAssetsSendSummaryParams,
): Promise<boolean> {
  if (!(await isExpectedPayment(payment, params))) return false;
  const { networkMode, buyOrderId, name } = payment;
  // Awaited before returning true, so if saving fails, the call rejects and the caller gets no
  // permission to send.
  await useBuyPaymentNoteStore.getState().write(networkMode, buyOrderId, name);
  return true;
}
