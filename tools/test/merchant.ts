import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { parsePaymentDeepLink } from "@/contacts/scanning/paymentLink";
import { capturePcQrContext } from "@/payments/pcQr/context";
import { usePcQrPaymentStore } from "@/payments/pcQr/journal";
import { pcQrPaymentKey, type PcQrPaymentRecord, type PcQrSnapshot } from "@/payments/pcQr/record";
import { validatePcQrPayment } from "@/payments/pcQr/validation";
import type { UserAccount } from "@/user/accounts/account";
import { ensureCurrentServerConfig } from "@/user/accounts/currentServerConfig";
import type { LocalNetwork } from "../../localnet/network";
import { makeCurrent, openAccount } from "./accounts";

const DAY = 86_400_000;
const uuid = (digit: string) => `0f8fad5b-d9cb-469f-a165-70867728950${digit}`;

/** An order that the merchant would take money for, with whatever a test wants otherwise. */
export function sampleOrder({
  account = "kel1a",
  session = "1",
  payment = "1",
  order = "M-1",
  minutes = 10,
  snapshot = {},
  ...members
}: Partial<Omit<PcQrPaymentRecord, "session" | "snapshot">> & {
  account?: string;
  session?: string;
  payment?: string;
  order?: string;
  minutes?: number;
  snapshot?: Partial<PcQrSnapshot>;
} = {}): PcQrPaymentRecord {
  const end = Math.ceil(Date.now() / 60_000 + minutes) * 60_000;
  const at = (time: number) => new Date(time).toISOString();
  return {
    session: { version: 1, sessionId: uuid(session), merchantOrigin: "https://shop.example" },
    context: { networkMode: "MAIN_NET", accountAddress: account, usePreviewData: false },
    snapshot: {
      success: true,
      pcQrVersion: 1,
      sessionId: uuid(session),
      orderId: order,
      paymentId: uuid(payment),
      provider: "kelv",
      quote: {
        network: "MAINNET",
        currency: "KELV",
        amount: "1.5",
        amountRaw: "15000000",
        unitScale: "10000000",
        merchantAddress: "kel1shop",
        memo: "Order 1",
        expiresAt: at(end),
      },
      notificationExpiresAt: at(end + DAY),
      readExpiresAt: at(end + 7 * DAY),
      state: "awaiting_payment",
      canPay: true,
      submission: null,
      settlement: null,
      queryError: false,
      retryAfterMs: 0,
      ...snapshot,
    },
    stage: "prepared",
    createdAt: 1,
    updatedAt: 1,
    ...members,
  };
}

/** An account that holds test coins, with the remote configuration that names the merchant. */
export async function openShopper(account?: UserAccount) {
  const payer = account ?? (await openAccount());
  makeCurrent(payer);
  await useAppSettingsStore.persist.whenLoaded();
  await ensureCurrentServerConfig();
  await usePcQrPaymentStore.hydrate();
  return payer;
}

/** What the wallet holds once the user has followed the merchant's link. */
export function requestIn(link: string) {
  const request = parsePaymentDeepLink(link);
  if (!request) throw new Error("This is no payment link.");
  return { request, context: capturePcQrContext() };
}

/** An order whose payment may have gone out; nobody has told the merchant yet. */
export async function beginPayment(merchant: LocalNetwork["control"]["merchant"], txid: string) {
  const { id, link } = merchant.order();
  const { request, context } = requestIn(link);
  const record = await validatePcQrPayment(request, context);
  const key = pcQrPaymentKey(record);
  await usePcQrPaymentStore.beginBroadcast(key, txid);
  return {
    id,
    key,
    record,
    notice: () => usePcQrPaymentStore.getState().records[key]?.notification,
    told: () => merchant.look({ id }).notices.map(({ outcome }) => outcome),
  };
}
