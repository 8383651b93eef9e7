// The merchant's web pages: order something, scan its QR code or follow its link, and watch the order's state.
import encodeQR from "qr";
import { z } from "zod";
import { type ServiceContext, Reply } from "../service";
import { escapeHtml, parseForm, seeOther, webPage } from "../webPage";
import { linkOf } from "./api";
import { assetOf, isPayable, type MerchantOrderStore, type Order, type State } from "./orders";

const HOME = "/net/merchant";

/**
 * Typed by `State`, so a new state won't compile until it has a text here.
 */
const STATES: Record<State, string> = {
  awaiting_payment: "Waiting for your payment",
  confirming: "Payment detected. Waiting for the next block.",
  completed: "Paid. Thank you!",
  expired: "The quote has expired",
  review_required: "Something is wrong with this payment. Don't pay again.",
};

/**
 * The pattern allows no sign, exponent or bare dot. It does let through zero and too many
 * decimals, which depend on the currency and are left to `isPayable`.
 */
const orderSchema = z.object({
  network: z.enum(["main", "test"]),
  currency: z.enum(["KELV", "TOVI"]),
  amount: z.string().regex(/^\d+(\.\d+)?$/),
  kind: z.enum(["order", "link"]),
});

/**
 * The doubled backslashes become single ones in the HTML. The browser's pattern allows seven
 * decimals for either currency, so 1.234 TOVI passes it and is refused by the server with 400.
 */
const FORM = `<p>A shop on the local network. The coins here are worth nothing.</p>
<form method="post" action="${HOME}">
<label>Network<select name="network"><option value="main">Mainnet<option value="test">Testnet2</select></label>
<label>Currency<select name="currency"><option>KELV<option>TOVI</select></label>
<label>Amount<input name="amount" value="1.5" inputmode="decimal" required pattern="\\d+(\\.\\d{1,7})?"></label>
<label>Type<select name="kind"><option value="order">An order that the shop tracks<option value="link">A plain payment link</select></label>
<button>Order</button></form>`;

/**
 * Inserts `path` as it is, so a caller must escape it first if it holds outside input. `link` is
 * escaped here.
 */
const codeHtml = (path: string, link: string) => `
<img src="${path}" width="280" height="280" style="image-rendering: pixelated" alt="QR code">
<p><a download="order.gif" href="${path}">Save the image</a> and select it in the wallet's scanner,
or paste this link into the address bar of the wallet's window:</p>
<label>Link<textarea readonly rows="5" style="font: 13px ui-monospace, monospace">${escapeHtml(link)}</textarea></label>
<p>If the wallet is closed, <a href="${escapeHtml(link)}">open it with this payment</a>.</p>`;

const qrCodeReply = (link: string) =>
  new Reply(200, Buffer.from(encodeQR(link, "gif", { ecc: "medium", border: 4, scale: 6 })), {
    "content-type": "image/gif",
  });

/** A link in the hash also reaches a wallet that's already running. */
const walletLink = (origin: string, link: string) => `${origin}/#link=${encodeURIComponent(link)}`;

export function merchantPages(
  { route, outside, outsideOrigin }: Pick<ServiceContext, "route" | "outside" | "outsideOrigin">,
  orders: MerchantOrderStore,
): void {
  // Throws the 404 page instead of returning it, so routes can use the result without a check of
  // their own.
  const findOrder = (id: string | undefined): Order => {
    const order = orders.find((known) => known.id === id);
    if (!order) throw webPage({ title: "There is no such order", body: "", status: 404 });
    return order;
  };
  const linkTo = (order: Order) => linkOf(order, orders.addressOn(order.network), outsideOrigin());

  route(`GET ${HOME}`, () => webPage({ title: "Merchant", body: FORM }));
  route(`POST ${HOME}`, (call) => {
    const parsed = orderSchema.safeParse(parseForm(call));
    // The order of the checks matters: `isPayable` converts the amount to base units and needs one
    // that has passed the pattern.
    if (!parsed.success || !isPayable(parsed.data)) {
      return webPage({ title: "This order isn't valid", body: FORM, status: 400 });
    }
    // Taking `kind` out leaves just the network, currency and amount, which fit both the link's
    // query and a new order.
    const { kind, ...order } = parsed.data;
    // Nothing is stored for a plain link; its query carries all its data. Both redirects also keep
    // a page reload from sending the form again.
    if (kind === "link") return seeOther(`${HOME}/link?${new URLSearchParams(order)}`);
    return seeOther(`${HOME}/orders/${orders.add({ ...order, way: "pcQr" }).id}`);
  });

  route(`GET ${HOME}/orders/:id`, ({ params, origin }) => {
    const order = findOrder(params.id);
    // The image's address ends in the number of codes, so it changes from `?1` to `?2` after a
    // renewal and the browser doesn't show the old image again.
    const path = `${HOME}/orders/${order.id}`;
    const link = walletLink(origin, linkTo(order));
    return webPage({
      title: `${order.amount} ${order.currency}`,
      body: `<p>${escapeHtml(order.memo)}</p>
<iframe src="${outsideOrigin()}${path}/state" title="Order status" style="width: 100%; height: 5.5rem; border: 0"></iframe>
${codeHtml(`${path}/code.gif?${order.codes.length}`, link)}
<form method="post" action="${path}/code"><button>Create a new QR code</button></form>
<p><a href="${HOME}">Order something else</a></p>`,
    });
  });
  // Served by `outside`, since pages of the wallet's origin can't be shown in a frame.
  outside(`GET ${HOME}/orders/:id/state`, ({ params }) =>
    webPage({
      title: STATES[orders.statusOf(findOrder(params.id)).state],
      body: "<style>body { margin: 0; padding: 0 } h1 { font-size: 1.25rem }</style>",
      reloadAfter: 2,
    }),
  );
  // The image holds the bare `norvane:` link for a scanner, while the text box on the page wraps
  // the same link in the wallet's web address.
  route(`GET ${HOME}/orders/:id/code.gif`, ({ params }) =>
    qrCodeReply(linkTo(findOrder(params.id))),
  );
  route(`POST ${HOME}/orders/:id/code`, ({ params }) => {
    const order = findOrder(params.id);
    // Adds a code and leaves the earlier ones, so a payment made while an older quote was valid is
    // still accepted.
    orders.renew(order);
    return seeOther(`${HOME}/orders/${order.id}`);
  });

  // Checks the query again, because anyone can edit this address without going through the form.
  const plainLink = (query: URLSearchParams) => {
    const parsed = orderSchema.omit({ kind: true }).safeParse(Object.fromEntries(query));
    if (!parsed.success) throw webPage({ title: "This link isn't valid", body: "", status: 404 });
    const { network, currency, amount } = parsed.data;
    // Spreading `false` adds nothing, so a KELV link has only the address, amount and memo. The
    // memo is the same for all plain links and matches no order's "Order M-…", so such a payment
    // never counts towards an order.
    return `norvane://send?${new URLSearchParams({
      to: orders.addressOn(network),
      amount,
      memo: "A plain payment",
      ...(currency === "TOVI" && { tokenName: currency, identifier: assetOf(parsed.data).asset }),
    })}`;
  };
  // The page and its image each build the link from the same query, so they agree. The query is
  // escaped since its `&` characters land in an HTML attribute.
  route(`GET ${HOME}/link`, ({ query, origin }) =>
    webPage({
      title: "A plain payment link",
      body: `<p>The shop doesn't track this payment.</p>
${codeHtml(escapeHtml(`${HOME}/link.gif?${query}`), walletLink(origin, plainLink(query)))}
<p><a href="${HOME}">Order something</a></p>`,
    }),
  );
  route(`GET ${HOME}/link.gif`, ({ query }) => qrCodeReply(plainLink(query)));
}
