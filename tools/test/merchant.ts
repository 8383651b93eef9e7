import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { parsePaymentDeepLink } from "@/contacts/scanning/paymentLink";
import { capturePcQrContext } from "@/payments/pcQr/context";
import { usePcQrPaymentStore } from "@/payments/pcQr/journal";
import { pcQrPaymentKey } from "@/payments/pcQr/record";
import { validatePcQrPayment } from "@/payments/pcQr/validation";
import type { UserAccount } from "@/user/accounts/account";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import type { LocalNetwork } from "../../localnet/network";
import { makeCurrent, createTestAccount } from "./accounts";

/** Makes an account with test coins the current one, and loads the remote configuration, which names the merchant. */
export async function createShopper(account?: UserAccount) {
  const payer = account ?? (await createTestAccount());
  makeCurrent(payer);
  await useAppSettingsStore.persist.whenLoaded();
  await ensureCurrentServerConfig();
  await usePcQrPaymentStore.hydrate();
  return payer;
}

/** The payment request and its context, as they are after the user has opened the merchant's link. */
export function requestFromLink(link: string) {
  const request = parsePaymentDeepLink(link);
  if (!request) throw new Error("The merchant's link isn't a payment link.");
  return { request, context: capturePcQrContext() };
}

/** An order whose payment may have been sent, but hasn't been reported to the merchant yet. */
export async function beginPayment(merchant: LocalNetwork["control"]["merchant"], txid: string) {
  const { id, link } = merchant.order();
  const { request, context } = requestFromLink(link);
  const record = await validatePcQrPayment(request, context);
  const key = pcQrPaymentKey(record);
  await usePcQrPaymentStore.beginBroadcast(key, txid);
  return {
    id,
    key,
    record,
    notice: () => usePcQrPaymentStore.getState().records[key]?.notification,
    reportedOutcomes: () => merchant.look({ id }).notices.map(({ outcome }) => outcome),
  };
}
