// A page that plays an external wallet, for people who try out the app. It pays for pending orders.
import { formatCoins } from "../factsPage";
import type { ServiceContext } from "../service";
import { escapeHtml, parseForm, seeOther, webPage } from "../webPage";
import type { PaymentPart } from "./control";
import type { BuyOrder } from "./orders";
import { paymentsOf, type Shops, sumOf } from "./progress";

/**
 * The page, the forms and the redirect share this path.
 */
const HOME = "/net/external-wallet";

export function externalWallet(
  { route, buyOrders }: Pick<ServiceContext, "route" | "buyOrders">,
  shops: Shops,
  payFor: (order: BuyOrder, part: PaymentPart) => Promise<unknown>,
): void {
  // Builds the form for one order. Its buttons post `part` to the route below.
  const orderHtml = async (order: BuyOrder): Promise<string> => {
    const { id, network, currency, payTo, asked, coin, amount } = order;
    const { tills, goods } = shops[network];
    const { symbol, decimals } = tills.of(currency)!;
    const { chainName = "" } = tills.json().find((one) => one.id === currency) ?? {};
    const inCurrency = (sum: bigint) => escapeHtml(formatCoins(sum, decimals, symbol));
    // Reads the chain instead of the order's `arrived`, so a payment counts here even while the
    // service doesn't see it yet. With 100 asked and 50 paid, 50 are left; that isn't more than
    // half, so only the button for the rest remains.
    const left = BigInt(asked) - sumOf(await paymentsOf(shops, order));
    const bought = escapeHtml(
      formatCoins(BigInt(amount), goods[coin].decimals, goods[coin].symbol),
    );
    const shortAddress = escapeHtml(`${payTo.slice(0, 10)}…${payTo.slice(-4)}`);
    const button = (part: PaymentPart, text: string) =>
      `<button name="part" value="${part}">${text}</button>`;
    return `<form method="post" action="${HOME}/${id}"><b>${bought} for ${inCurrency(BigInt(asked))}</b>
<small>${escapeHtml(chainName)}${network === "test" ? ", testnet" : ""}, to <span style="white-space: nowrap">${shortAddress}</span></small>
${
  left > 0n
    ? button("rest", `Pay ${inCurrency(left)}`) +
      (left > BigInt(asked) / 2n ? button("half", "Pay half of the order") : "")
    : "<span>Paid. The service will detect the payment soon.</span>"
}</form>`;
  };

  route(`GET ${HOME}`, async () => {
    // `filter` returns a new array, so reversing it in place below changes nothing else. The
    // newest orders come first.
    const waiting = buyOrders.all().filter(({ status }) => status === "pending_payment");
    // Keeps the order of the list, but if one order's payments can't be read, the whole page
    // fails.
    const entries = await Promise.all(waiting.reverse().map(orderHtml));
    return webPage({
      title: "External wallet",
      reloadAfter: 5,
      body:
        entries.join("") ||
        "<p>No orders are waiting for payment. Buy something in the wallet, and choose to pay from an external wallet.</p>",
    });
  });
  route(`POST ${HOME}/:id`, async (call) => {
    // An id that isn't a number becomes NaN, which finds no order, so the call just leads back to
    // the page.
    const order = buyOrders.find(Number(call.params.id));
    // The order may have been paid or have expired since the page was loaded, so its status is
    // checked again.
    if (order?.status === "pending_payment") {
      await payFor(order, parseForm(call).part === "half" ? "half" : "rest");
    }
    // The browser follows with a GET, so reloading the page doesn't pay a second time.
    return seeOther(HOME);
  });
}
