/** What identifies an order at its shop. */
type ProcessingOrder = {
  merchantOrigin: string;
  provider: "kelv" | "tovi";
  orderId: string;
  paymentId: string;
};

/**
 * Whether the URL is that of the page that shows this order's payment. The function runs in the app, and its source
 * code is also inserted into the shop's page. So it must use nothing but its parameters and standard globals, and
 * contain no named functions.
 */
export function isProcessingPage(pageUrl: string, order: ProcessingOrder): boolean {
  // Tells Hermes, the JavaScript engine on phones, to keep the function's source code.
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
