import type { PcQrPaymentRecord, PcQrSnapshot } from "@/payments/pcQr/record";

const DAY = 86_400_000;
const uuid = (digit: string) => `0f8fad5b-d9cb-469f-a165-70867728950${digit}`;

/** An order that's ready to be paid, except for what the test overrides. */
export function sampleOrder({
  account = "kel1a",
  session = "1",
  payment = "1",
  order = "M-1",
  minutes = 10,
  snapshot = {},
  ...overrides
}: Partial<Omit<PcQrPaymentRecord, "session" | "snapshot">> & {
  account?: string;
  session?: string;
  payment?: string;
  order?: string;
  minutes?: number;
  snapshot?: Partial<PcQrSnapshot>;
} = {}): PcQrPaymentRecord {
  const expiry = Math.ceil(Date.now() / 60_000 + minutes) * 60_000;
  const isoTime = (time: number) => new Date(time).toISOString();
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
        expiresAt: isoTime(expiry),
      },
      notificationExpiresAt: isoTime(expiry + DAY),
      readExpiresAt: isoTime(expiry + 7 * DAY),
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
    ...overrides,
  };
}
