// Shops that take the card, all on one page, and the confirmations that the issuer requests from the user.
import { randomInt, randomUUID } from "node:crypto";
import type { ServiceContext } from "../service";
import { escapeHtml, parseForm, seeOther, webPage } from "../webPage";
import {
  type CardState,
  type Card,
  type CardStates,
  centsOf,
  iso,
  money,
  networks,
  type Purchase,
  type User,
} from "./state";
import { newAuthorization, cardName, refreshKnownBalance, newTransaction } from "./cards";
import { type CardAuth, reject } from "./auth";

/**
 * Simulates shops that charge a card and the confirmations a cardholder may have to give. A
 * purchase starts as waiting in buy, and charge turns it into paid or declined, either at once or
 * after a code on the shop page or an answer through the 3ds routes. Purchases, messages and
 * transactions live on the user in the shared card state, which is changed in place, so the shop's
 * POST routes save the network afterwards. Paid purchases first appear as authorizations, and a
 * later advanceSpending settles them and declines the prompts that ran out.
 */
const SHOP = "/net/card-shop";
const PROMPT_MS = 5 * 60_000;
/** This many declined purchases in a row freeze a card. */
const MAX_DECLINES = 3;

/**
 * Both conditions matter: an expired purchase keeps the state "waiting" until advanceSpending
 * declines it, and a paid or declined one must not be charged again although its time isn't up.
 */
const isOpen = ({ state, expiresAt }: Purchase) => state === "waiting" && expiresAt > Date.now();

export function addMessage(user: User, type: 1 | 2, title: string, content: string): void {
  const created_at = iso(Date.now());
  user.messages.unshift({ id: randomUUID(), type, title, content, created_at });
}

/**
 * Records a failed purchase without touching the balance. Only charge calls it, so prompts that
 * the user refuses or lets expire add no transaction and don't count towards the freeze.
 */
function decline(user: User, card: Card, purchase: Purchase, why: string, remark: string): void {
  Object.assign(purchase, { state: "declined", why });
  user.transactions.unshift(
    newTransaction(card, "external_purchase", -purchase.amount, {
      status: "failed",
      status_code: 6,
      provider_subtype: "failed",
      remark,
      details: { external: { merchant_name: purchase.merchant } },
    }),
  );
  card.declines += 1;
  // With two declines in a row on an active card, the next one raises the count to 3 and freezes
  // it. The status check keeps a pending or closed card from being turned into a frozen one.
  if (card.status === "ACTIVE" && card.declines >= MAX_DECLINES) {
    Object.assign(card, { status: "FROZEN", frozenBy: "user", freezeReason: "failed_auths" });
  }
}

/** Charges the card, or declines the purchase and says why. */
function charge(user: User, purchase: Purchase): void {
  const card = user.cards.find(({ id }) => id === purchase.cardId)!;
  if (card.status !== "ACTIVE") {
    decline(user, card, purchase, "The card isn't active.", "CARD_NOT_ACTIVE");
  } else if (card.balance < purchase.amount) {
    // A purchase may use up the balance exactly: 500 cents on the card cover a price of 500 and
    // leave 0.
    decline(user, card, purchase, "The card's balance is too low.", "INSUFFICIENT_FUNDS");
  } else {
    // The money leaves the card at authorization, so settling later changes only the transaction
    // entry.
    card.balance -= purchase.amount;
    // A successful payment ends the streak, so only consecutive declines add up to a freeze.
    card.declines = 0;
    refreshKnownBalance(card);
    purchase.state = "paid";
    const { amount, merchant, id } = purchase;
    user.transactions.unshift(newAuthorization(card, amount, merchant, id));
  }
}

/** Settles approved purchases, and declines those that the user didn't confirm in time. */
export function advanceSpending(user: User): boolean {
  // Every authorization present at this step is cleared, however recent. An entry changes its
  // subtype here, so the next step doesn't pick it up again.
  const taken = user.transactions.filter((entry) => entry.provider_subtype === "authorization");
  for (const entry of taken) {
    const cleared = { provider_subtype: "clearing", status: "completed", status_code: 4 };
    Object.assign(entry, { ...cleared, status_updated_at: iso(Date.now()) });
  }
  const lapsed = user.purchases.filter(
    (purchase) => purchase.state === "waiting" && !isOpen(purchase),
  );
  for (const purchase of lapsed) {
    Object.assign(purchase, { state: "declined", why: "The purchase wasn't confirmed in time." });
  }
  // True if anything changed, which tells the caller that the state needs saving.
  return taken.length + lapsed.length > 0;
}

/**
 * Creates the purchase and leaves saving to the caller. The result may already be paid or declined
 * when it's returned.
 */
export function buy(
  user: User,
  card: Card,
  order: Pick<Purchase, "merchant" | "amount" | "proof">,
): Purchase {
  const now = Date.now();
  const purchase: Purchase = {
    ...order,
    id: randomUUID(),
    cardId: card.id,
    code: String(randomInt(1_000_000)).padStart(6, "0"),
    createdAt: now,
    expiresAt: now + PROMPT_MS,
    state: "waiting",
  };
  user.purchases.push(purchase);
  // An inactive card goes straight to charge, which declines it, so the user isn't asked to
  // confirm a purchase that can't succeed. With "approve", nothing happens here: the purchase
  // waits until the app lists it and responds.
  if (order.proof === "none" || card.status !== "ACTIVE") charge(user, purchase);
  else if (order.proof === "otp") {
    addMessage(user, 1, `Your code for ${order.merchant}`, purchase.code);
  }
  return purchase;
}

export function spendingRoutes(
  { route }: ServiceContext,
  states: CardStates,
  { userRoute }: CardAuth,
) {
  userRoute("GET /visa/3ds", ({ user }) =>
    user.purchases.filter(isOpen).map((purchase) => ({
      auth_id: purchase.id,
      prompt_type: purchase.proof,
      display_value: purchase.proof === "otp" ? purchase.code : undefined,
      merchant_name: purchase.merchant,
      amount: money(purchase.amount),
      currency: "USD",
      masked_card_number: cardName(user.cards.find(({ id }) => id === purchase.cardId)!),
      created_at: iso(purchase.createdAt),
      expires_at: iso(purchase.expiresAt),
    })),
  );
  userRoute("POST /visa/3ds/:id/respond", ({ user }, { params, body }) => {
    const id = decodeURIComponent(params.id ?? "");
    const purchase = user.purchases.find((one) => one.id === id);
    // Also stops a second response to the same prompt, since the first one ended the waiting
    // state.
    if (!purchase || !isOpen(purchase)) return reject(409, "The request has expired.");
    // Only the boolean true approves. A missing value or the string "true" declines the purchase.
    // An approved one can still be declined by charge, for example if the balance dropped in the
    // meantime.
    if ((body as { approve?: unknown }).approve === true) charge(user, purchase);
    else Object.assign(purchase, { state: "declined", why: "The cardholder didn't approve it." });
    return {};
  });

  const allUsers = () =>
    networks.flatMap((network) =>
      Object.values(states.of(network).users).map((user) => ({ network, user })),
    );
  // The shop pages have no signed-in user, so this searches the users of both networks. It returns
  // the network too, because the caller needs it to save the right state.
  const findPurchase = (id: string) => {
    for (const { network, user } of allUsers()) {
      const purchase = user.purchases.find((one) => one.id === id);
      if (purchase) return { network, user, purchase };
    }
    return undefined;
  };

  route(`GET ${SHOP}`, () => {
    const options = allUsers().flatMap(({ user }) =>
      user.cards.map(
        (card) =>
          `<option value="${escapeHtml(card.id)}">${escapeHtml(cardName(card))} (${escapeHtml(user.email)})</option>`,
      ),
    );
    return webPage({
      title: "Card shop",
      body:
        options.length === 0
          ? "<p>There are no cards yet. Apply for one in the wallet.</p>"
          : `<form method="post"><label>Card <select name="card">${options.join("")}</select></label>
<label>Shop <input name="merchant" value="Corner Shop" required></label>
<label>Amount in USD <input name="amount" inputmode="decimal" value="5.00" required></label>
<label>The issuer asks for <select name="proof"><option value="none">nothing</option>
<option value="otp">a code</option><option value="approve">an approval in the app</option></select></label>
<button>Buy</button></form>`,
    });
  });
  route(`POST ${SHOP}`, (call) => {
    const { card: id, merchant = "", amount, proof } = parseForm(call);
    const owner = allUsers().find(({ user }) => user.cards.some((card) => card.id === id));
    const cents = centsOf(amount);
    // Zero is refused along with unreadable amounts: "5.00" gives 500 cents, "0.004" rounds to 0,
    // and "-5" gives undefined.
    if (!owner || !cents) return reject(400, "Pick a card and an amount.");
    const card = owner.user.cards.find((one) => one.id === id)!;
    const asked = proof === "otp" || proof === "approve" ? proof : "none";
    const purchase = buy(owner.user, card, { merchant, amount: cents, proof: asked });
    states.save(owner.network);
    return seeOther(`${SHOP}/${purchase.id}`);
  });
  const TITLES = { waiting: "Almost done", paid: "Thank you!", declined: "Declined" };
  route(`GET ${SHOP}/:id`, ({ params, query }) => {
    const { purchase } = findPurchase(params.id ?? "") ?? reject(404, "There is no such purchase.");
    const { state, proof, why, merchant, amount } = purchase;
    // While a code is asked for, the page doesn't reload itself, which would discard what the user
    // is typing. For an approval it reloads every 2 seconds to show the outcome.
    const asksCode = state === "waiting" && proof === "otp";
    return webPage({
      title: TITLES[state],
      reloadAfter: state === "waiting" && !asksCode ? 2 : undefined,
      body: `<p>${escapeHtml(merchant)}: ${money(amount)} USD. ${escapeHtml(why)}</p>
${asksCode ? `<form method="post"><label>Code from the app <input name="code" inputmode="numeric" autofocus></label>${query.has("wrong") ? "<p>Wrong code. Try again.</p>" : ""}<button>Pay</button></form>` : ""}
${state === "waiting" && proof === "approve" ? "<p>Approve the purchase in the app.</p>" : ""}
<p><a href="${SHOP}">Buy something else</a></p>`,
    });
  });
  route(`POST ${SHOP}/:id`, (call) => {
    const { network, user, purchase } =
      findPurchase(call.params.id ?? "") ?? reject(404, "There is no such purchase.");
    const isCorrect = parseForm(call).code?.trim() === purchase.code;
    // A wrong code leaves the purchase waiting, so the user can try again until it expires. A
    // correct code for a finished purchase changes nothing.
    if (isOpen(purchase) && purchase.proof === "otp" && isCorrect) charge(user, purchase);
    states.save(network);
    return seeOther(`${SHOP}/${purchase.id}${isCorrect ? "" : "?wrong"}`);
  });
}

/**
 * Ends the time of all waiting prompts at once. They stay "waiting" but no longer count as open,
 * and the next advanceSpending declines them. The caller has to save.
 */
export const expirePrompts = ({ users }: CardState): void => {
  for (const purchase of Object.values(users).flatMap((user) => user.purchases)) {
    if (purchase.state === "waiting") purchase.expiresAt = 0;
  }
};
