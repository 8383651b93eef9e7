// Cards, applications for them, and withdrawals from a card to the user's wallet.
import { randomInt, randomUUID } from "node:crypto";
import { z } from "zod";
import type { ServiceContext } from "../service";
import { escapeHtml, webPage } from "../webPage";
import {
  type Application,
  type CardState,
  type Card,
  type CardStates,
  type CardTransaction,
  centsOf,
  iso,
  money,
  tokensFor,
  type User,
} from "./state";
import type { CardChain } from "./chain";
import { isChecked } from "./identity";
import { networkOf, type CardAuth, reject } from "./auth";

/**
 * These four go out as the status_code of a transaction. A withdrawal's entry starts with 0
 * instead and gets WITHDRAWAL once it is paid, or 5 if it is refunded.
 */
export const TOPUP = 1;
const WITHDRAWAL = 2;
const AUTHORIZED = 3;
const CARD_CREATION = 8;

/**
 * Builds an entry without storing it; the caller adds it to user.transactions. The amount is in
 * cents and its sign shows the direction: -1250 becomes a minus sign followed by money(1250).
 * Members are spread last, so a caller can replace defaults such as the completed status or the
 * time.
 */
export const newTransaction = (
  { id }: Pick<Card, "id">,
  type: string,
  amount: number,
  members: Record<string, unknown> = {},
): CardTransaction => ({
  id: randomUUID(),
  card_id: id,
  type,
  status: "completed",
  currency: "USD",
  amount: `${amount < 0 ? "-" : ""}${money(Math.abs(amount))}`,
  occurred_at: iso(Date.now()),
  status_updated_at: iso(Date.now()),
  ...members,
});

/**
 * Keeps the first six and last four digits: 9999123456789012 becomes 999912******9012.
 */
const masked = ({ number }: Card) => `${number.slice(0, 6)}******${number.slice(-4)}`;
export const cardName = masked;

/**
 * Members override the defaults, so a caller can ask for an ACTIVE card, while a card without a
 * given status starts as PENDING and waits for advanceCards. The caller has to add the card to the
 * user.
 */
export function newCard(user: User, members: Partial<Card> = {}): Card {
  const digits = () => String(randomInt(10_000)).padStart(4, "0");
  // Set again after the spread below, so that a balance passed as undefined still ends up as 0 and
  // not as undefined.
  const balance = members.balance ?? 0;
  return {
    id: randomUUID(),
    provider: user.provider,
    status: "PENDING",
    // No real bank's card numbers start with 9999.
    number: `9999${digits()}${digits()}${digits()}`,
    cvc: String(randomInt(1000)).padStart(3, "0"),
    expiry: `12/${String(new Date().getFullYear() + 4).slice(-2)}`,
    holder: "NORVANE CARDHOLDER",
    known: balance,
    knownAt: Date.now(),
    declines: 0,
    ...members,
    balance,
  };
}

/**
 * Shows the known balance, not the real one. A top-up changes only card.balance, so the list keeps
 * the old figure until refreshKnownBalance runs.
 */
const cardJson = (card: Card) => ({
  id: card.id,
  provider: card.provider,
  status: card.status,
  masked_card_number: masked(card),
  last_known_balance: money(card.known),
  currency: "USD",
  balance_refreshed_at: iso(card.knownAt),
  freeze_reason: card.freezeReason,
  frozen_by: card.frozenBy,
});

const applicationJson = ({ id, provider, status, reason, reference }: Application) => ({
  application_id: id,
  provider,
  status,
  reason,
  reference,
});

/** Updates the balance that the list of cards shows. */
export function refreshKnownBalance(card: Card): void {
  card.known = card.balance;
  card.knownAt = Date.now();
}

/**
 * The balance, in cents, is what the card will start with once issueCard has replaced this
 * application.
 */
export function createApplication(user: User, balance: number): Application {
  const application: Application = {
    id: randomUUID(),
    provider: user.provider,
    status: "pending",
    reason: "provider reports the card application is pending",
    reference: `AP-${randomInt(1_000_000)}`,
    balance,
  };
  user.applications.push(application);
  return application;
}

/** Replaces an application with its card. */
function issueCard(user: User, { id, balance }: Application): void {
  // Filtering builds a new array, so a loop over the former list isn't disturbed.
  user.applications = user.applications.filter((other) => other.id !== id);
  const card = newCard(user, { balance });
  user.cards.push(card);
  // A card that starts empty gets no transaction. The entry goes to the front because the list is
  // kept newest first.
  if (balance > 0) {
    const details = { card_creation: { deducted_tovi: money(balance), application_id: id } };
    user.transactions.unshift(
      newTransaction(card, "card_creation", balance, { status_code: CARD_CREATION, details }),
    );
  }
}

/**
 * A negative mostCards means no limit. Otherwise the user's cards and open applications with the
 * current provider count together, whatever their status: with a limit of 2, one card and one
 * application leave no room.
 */
export const hasRoom = ({ settings }: CardState, user: User): boolean =>
  settings.mostCards < 0 ||
  [...user.cards, ...user.applications].filter(({ provider }) => provider === user.provider)
    .length < settings.mostCards;

/**
 * Both amounts are in cents. Only dezivu asks for a deposit, which becomes the first balance of
 * the card; the fee doesn't reach the card.
 */
export const priceOf = ({ settings }: CardState, { provider }: User) => ({
  fee: provider === "dezivu" ? settings.dezivuFee : settings.tevauFee,
  deposit: provider === "dezivu" ? settings.dezivuDeposit : 0,
});

/** Repeats the first response if the key was used before. A rejected request doesn't use up its key. */
function withIdempotencyKey(user: User, key: string, act: () => object): unknown {
  // The stored object is returned as it was, without running act or its checks again. Since act's
  // result is stored at once, act must be synchronous, or a promise would be kept as the answer.
  const before = user.done[key];
  if (before) return before;
  const answer = act();
  user.done[key] = answer;
  return answer;
}

const idempotentSchema = z.object({ idempotency_key: z.uuid() });
const withdrawalSchema = idempotentSchema.extend({
  amount: z.string(),
  payout_address: z.string(),
});

export function cardRoutes(
  context: ServiceContext,
  states: CardStates,
  { userRoute }: CardAuth,
  chainOf: (of: "main" | "test") => CardChain,
) {
  // Searches only this user's cards, so another user's card ID gets the same 404 as an unknown
  // one.
  const cardOf = (user: User, id: string | undefined): Card =>
    user.cards.find((card) => card.id === decodeURIComponent(id ?? "")) ??
    reject(404, "There is no such card.");

  userRoute("GET /visa/cards", ({ user }) => [
    ...user.cards.map(cardJson),
    ...user.applications.map(applicationJson),
  ]);
  userRoute("POST /visa/cards", ({ state, user }, { body }) => {
    const { idempotency_key: key } = idempotentSchema.parse(body);
    return withIdempotencyKey(user, key, () => {
      // This route only serves cards that cost nothing. If a fee or deposit is due, the answer is
      // 402, and the application is created by a paid apply intent instead. The order of the
      // checks decides which error a user with several obstacles sees.
      const { fee, deposit } = priceOf(state, user);
      if (!isChecked(user)) reject(403, "The identity check has not been passed.");
      if (fee + deposit > 0) reject(402, "The application has to be paid.");
      if (!hasRoom(state, user)) reject(409, "There is no room for another card.");
      return { application_id: createApplication(user, 0).id };
    });
  });
  userRoute("POST /visa/applications/:id/check", ({ state, user }, { params }) => {
    const application = user.applications.find(({ id }) => id === params.id);
    if (!application) return reject(404, "There is no such application.");
    // While the service is held, the application stays as it is and can be checked again later.
    // Otherwise the card is issued at once, still PENDING until the next call of advanceCards.
    if (state.settings.isHeld) reject(503, "The issuer has not answered yet.");
    issueCard(user, application);
    return {};
  });
  userRoute("GET /visa/cards/:id/balance", ({ user, network }, { params }) => {
    const card = cardOf(user, params.id);
    refreshKnownBalance(card);
    // The wrapper in userRoute doesn't save after a GET, so the refreshed balance has to be saved
    // here.
    states.save(network);
    return cardJson(card);
  });
  userRoute("GET /visa/cards/:id/secure-details", ({ user, network }, { params, origin }) => {
    const card = cardOf(user, params.id);
    // For this provider the client gets the address of a page that shows the details, and for
    // others the details themselves.
    if (card.provider === "tevau") {
      return { access_url: `${origin}/net/${network}/card/details/${card.id}` };
    }
    const { number, expiry, cvc, holder } = card;
    return { card_number: number, expire_date: expiry, cvc, cardholder_name: holder };
  });
  context.route("GET /net/:network/card/details/:id", (call) => {
    const card = Object.values(states.of(networkOf(call)).users)
      .flatMap((user) => user.cards)
      .find(({ id }) => id === call.params.id);
    // Puts a space after each group of four digits except the last, because the lookahead needs
    // another character: 9999123456789012 is shown as 9999 1234 5678 9012.
    return card
      ? webPage({
          title: "Your card",
          body: `<article><strong class="code">${escapeHtml(card.number.replace(/.{4}(?=.)/g, "$& "))}</strong>
<span>Expires ${escapeHtml(card.expiry)}</span><span>CVC ${escapeHtml(card.cvc)}</span>
<span>${escapeHtml(card.holder)}</span></article>`,
        })
      : webPage({ title: "There is no such card", body: "", status: 404 });
  });
  userRoute("POST /visa/cards/:id/freeze", ({ user }, { params }) => {
    const card = cardOf(user, params.id);
    if (card.status !== "ACTIVE") reject(422, "Only an active card can be frozen.");
    Object.assign(card, { status: "FROZEN", frozenBy: "user", freezeReason: "user_request" });
    return cardJson(card);
  });
  userRoute("POST /visa/cards/:id/unfreeze", ({ user }, { params }) => {
    const card = cardOf(user, params.id);
    if (card.status !== "FROZEN" || card.frozenBy !== "user") reject(422, "Support froze it.");
    // The undefined members are needed, since Object.assign would otherwise leave the old reason
    // and originator on the active card. The count of declines starts again from 0.
    const free = { frozenBy: undefined, freezeReason: undefined, declines: 0 };
    Object.assign(card, { status: "ACTIVE", ...free });
    return cardJson(card);
  });

  userRoute("GET /visa/transactions", ({ user }, { query }) => {
    const size = Number(query.get("page_size") ?? 20);
    const page = Number(query.get("page") ?? 1);
    // A missing or unreadable date gives a falsy bound, which the filter treats as no bound. Both
    // bounds are inclusive.
    const [from, to] = [query.get("from"), query.get("to")].map((day) => day && Date.parse(day));
    const mine = user.transactions.filter(({ card_id: card, occurred_at: at }) => {
      const time = Date.parse(at);
      return card === query.get("card_id") && (!from || time >= from) && (!to || time <= to);
    });
    // Pages count from 1. With 45 entries and a size of 20, page 3 is slice(40, 60), which holds
    // the last 5, and total_pages is 3.
    return {
      items: mine.slice((page - 1) * size, page * size),
      page,
      total_pages: Math.ceil(mine.length / size),
    };
  });

  userRoute("POST /visa/cards/:id/withdrawals", ({ state, user, network }, { params, body }) => {
    const card = cardOf(user, params.id);
    const form = withdrawalSchema.parse(body);
    // The checks inside all come before the first change, so a rejected withdrawal leaves the
    // balance as it was and its key can be used again.
    return withIdempotencyKey(user, form.idempotency_key, () => {
      const { settings } = state;
      const amount = centsOf(form.amount) ?? reject(400, "This is no amount.");
      if (card.status !== "ACTIVE") reject(422, "The card is not active.");
      if (amount < settings.leastWithdrawal) reject(400, "The amount is below the minimum.");
      if (amount > card.balance) reject(400, "The amount exceeds the card balance.");
      const net = amount - settings.withdrawalFee;
      // The rate is dollars per token, so dollars are divided by it, and the result is rounded
      // down to whole cents. With 1000 cents, a fee of 100 and a rate of 0.7, 900 / 0.7 gives
      // 1285. The tiny addition keeps a quotient that floating point puts just below a whole
      // number from losing a cent.
      const payout = Math.floor(net / settings.rate + 1e-6);
      if (payout <= 0) reject(400, "The fee leaves no payout.");
      if (!chainOf(network).isAddress(form.payout_address)) {
        reject(503, "On-chain payout is unavailable for this address.");
      }
      // The full amount leaves the card now, although the payout follows in later steps. This
      // keeps the same money from being withdrawn or spent twice, and it is why advanceCards must
      // put it back when the withdrawal fails.
      card.balance -= amount;
      refreshKnownBalance(card);
      const details = {
        withdrawal: {
          debited_usd: money(amount),
          fee_amount: money(settings.withdrawalFee),
          credited_tovi: money(payout),
        },
      };
      const entry = newTransaction(card, "withdrawal", -amount, {
        status: "pending",
        status_code: 0,
        details,
      });
      user.transactions.unshift(entry);
      const id = randomUUID();
      // The transaction ID links the withdrawal to its entry, so that advanceCards can close that
      // entry later. Status 1 is new, 2 is in progress, 3 is paid and 4 is failed.
      user.withdrawals.push({
        id,
        cardId: card.id,
        transactionId: entry.id,
        amount,
        payout,
        to: form.payout_address,
        status: 1,
      });
      return { id };
    });
  });
  // The status parameter can be repeated to ask for several. Without any status the list is empty.
  userRoute("GET /visa/withdraw-intents", ({ user }, { query }) =>
    user.withdrawals
      .filter(
        ({ cardId, status }) =>
          cardId === query.get("card_id") && query.getAll("status").includes(String(status)),
      )
      .map(({ id, status, payout, failReason }) => ({
        id,
        status,
        payout_tovi: money(payout),
        fail_reason: failReason,
      })),
  );
}

/** Moves each withdrawal, application, and new card ahead by one step. */
export function advanceCards(state: CardState, user: User, chain: CardChain): boolean {
  // A new withdrawal needs two calls to be paid: the first moves it from 1 to 2, the second pays
  // and sets 3. Those at 3 or 4 are finished and are left alone.
  const unfinished = user.withdrawals.filter(({ status }) => status < 3);
  for (const withdrawal of unfinished) {
    const entry = user.transactions.find(({ id }) => id === withdrawal.transactionId);
    // Does nothing if the entry is gone, so the withdrawal itself can still finish.
    const closeEntry = (members: object) =>
      entry && Object.assign(entry, { status_updated_at: iso(Date.now()), ...members });
    // The counter belongs to the network, not to a user, and each refusal uses up one. It is
    // looked at before the payment, so a withdrawal at step 1 or 2 can fail, but one that was paid
    // can't be refunded as well.
    if (state.failing.withdrawal > 0) {
      state.failing.withdrawal -= 1;
      const card = user.cards.find(({ id }) => id === withdrawal.cardId);
      if (card) card.balance += withdrawal.amount;
      Object.assign(withdrawal, { status: 4, failReason: "The issuer refused the debit." });
      closeEntry({ status: "refunded", status_code: 5 });
    } else if (withdrawal.status === 1) {
      withdrawal.status = 2;
    } else {
      // Paying comes before the status change: if the payment throws, the withdrawal stays at 2.
      withdrawal.txid = chain.pay(withdrawal.to, withdrawal.payout);
      withdrawal.status = 3;
      const details = entry?.details as { withdrawal: object } | undefined;
      // The entry's details are replaced as a whole, so the amounts recorded at the start are
      // copied in next to the new reference.
      closeEntry({
        status: "completed",
        status_code: WITHDRAWAL,
        details: { withdrawal: { ...details?.withdrawal, reference: withdrawal.txid } },
      });
    }
  }
  // Cards are activated before applications are turned into cards. A card issued in this call
  // therefore stays PENDING until the next one; in the opposite order it would skip that state.
  const waiting = user.cards.filter(({ status }) => status === "PENDING");
  for (const card of waiting) card.status = "ACTIVE";
  const applications = [...user.applications];
  for (const application of applications) issueCard(user, application);
  // True if there was anything to move. The counts come from the lists taken earlier, because
  // user.applications is empty by now.
  return unfinished.length + waiting.length + applications.length > 0;
}

/** A purchase that the issuer approved, before the shop collects the money. */
export const newAuthorization = (card: Card, amount: number, merchant: string, reference: string) =>
  newTransaction(card, "external_purchase", -amount, {
    status: "pending",
    status_code: AUTHORIZED,
    provider_subtype: "authorization",
    details: { external: { merchant_name: merchant, provider_transaction_id: reference } },
  });

/**
 * Amounts go out through money, whereas the rate and the percentage are plain numbers turned into
 * strings: a topupFee of 1.5 is sent as "1.5".
 */
export const settingsJson = ({ settings }: CardState) => ({
  tovi_symbol: "TOVI",
  tovi_decimals: settings.decimals,
  tovi_to_usd_rate: String(settings.rate),
  min_topup_tovi: money(settings.leastTopup),
  fee_type: "percentage",
  fee_value: String(settings.topupFee),
  max_visa_cards_per_user: settings.mostCards,
  min_withdraw_usd: money(settings.leastWithdrawal),
  withdraw_fee_type: "fixed",
  withdraw_fee_value: money(settings.withdrawalFee),
});

export const requiredTokens = (state: CardState, usd: number) => tokensFor(usd, state.settings);
