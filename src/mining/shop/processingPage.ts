/** What names an order at its shop. */
type ProcessingOrder = {
  merchantOrigin: string;
  provider: "kelv" | "tovi";
  orderId: string;
  paymentId: string;
};

/**
 * Whether a document shows how this very order is paid. It runs in the app and, as its own text, in the shop's page: it
 * may use nothing but its parameters, and no named function inside it.
 */
export function isProcessingPage(pageUrl: string, order: ProcessingOrder): boolean {
  // Tells the phone's engine to keep this text.
  "show source";
  try {
    const url = new URL(pageUrl);
    const query = url.searchParams;
    return (
      url.origin === order.merchantOrigin &&
      url.username === "" &&
      url.password === "" &&
      url.pathname === "/checkout/processing" &&
      query.get("provider") === order.provider &&
      query.get("order_id") === order.orderId &&
      query.get(order.provider + "_payment_id") === order.paymentId &&
      !query.has("pc_qr_session_id")
    );
  } catch {
    return false;
  }
}
