// What tests order of the card service.
import { z } from "zod";
import { type Network, network } from "../mainOrTest";
import { type Book, type CardBooks, centsOf, iso, money, newUser, type User } from "./book";
import { newCard, transaction } from "./cards";
import { PASSED } from "./identity";
import { expirePrompts, message } from "./spending";

const amount = z.string().transform((text, context) => {
  const cents = centsOf(text);
  if (cents === undefined) context.addIssue("This is no amount.");
  return cents ?? 0;
});
const email = z.string().transform((text) => text.toLowerCase());
const userSchema = z.strictObject({ network, email });

const accountOrder = userSchema.extend({
  /** Both issuers' checks are passed. */
  isChecked: z.boolean().default(true),
  status: z.string().optional(),
  reason: z.string().optional(),
  cards: z
    .array(
      z.strictObject({
        balance: amount.default(0),
        status: z.enum(["PENDING", "ACTIVE", "FROZEN", "CLOSED"]).default("ACTIVE"),
        frozenBy: z.string().optional(),
        freezeReason: z.string().optional(),
      }),
    )
    .default([]),
});
const changeOrder = z.strictObject({
  network,
  rate: z.number().positive().optional(),
  decimals: z.int().optional(),
  leastTopup: amount.optional(),
  topupFee: z.number().optional(),
  leastWithdrawal: amount.optional(),
  withdrawalFee: amount.optional(),
  tevauFee: amount.optional(),
  dezivuFee: amount.optional(),
  dezivuDeposit: amount.optional(),
  mostCards: z.int().optional(),
  pause: z.number().optional(),
  isHeld: z.boolean().optional(),
});
const expireOrder = z.strictObject({
  network,
  what: z.enum(["accessTokens", "refreshTokens", "scans", "intents", "prompts"]),
});
const countOrder = z.strictObject({ network, times: z.int().positive().default(1) });
const failOrder = countOrder.extend({ what: z.enum(["topup", "withdrawal"]) });
const messageOrder = userSchema.extend({ title: z.string(), content: z.string() });
const pastOrder = userSchema.extend({ transactions: z.int().positive() });

export function cardControl(books: CardBooks) {
  const change = <T>(name: Network, act: (book: Book) => T): T => {
    const result = act(books.of(name));
    books.save(name);
    return result;
  };
  const withUser = <T>(order: { network: Network; email: string }, act: (user: User) => T): T =>
    change(order.network, ({ users }) => act((users[order.email] ??= newUser(order.email))));

  return {
    /** An account as a test wants it; whoever signs in with the address finds it so. Gives the cards' ids. */
    account(given: z.input<typeof accountOrder>) {
      const order = accountOrder.parse(given);
      return withUser(order, (user) => {
        user.hasCardholder = order.isChecked || order.status !== undefined;
        if (order.isChecked) {
          user.checks = { tevau: { status: PASSED.tevau }, dezivu: { status: PASSED.dezivu } };
        }
        const { status, reason } = order;
        if (status !== undefined) user.checks[user.provider] = { status, reason };
        user.cards = order.cards.map((card) => newCard(user, card));
        return { cards: user.cards.map(({ id }) => id) };
      });
    },
    /** Prices, limits, the pause between two steps; and whether anything goes on at all. */
    change(given: z.input<typeof changeOrder>) {
      const { network: name, ...settings } = changeOrder.parse(given);
      change(name, (book) => {
        book.settings = { ...book.settings, ...settings };
      });
    },
    expire(given: z.input<typeof expireOrder>) {
      const { network: name, what } = expireOrder.parse(given);
      change(name, (book) => {
        const users = Object.values(book.users);
        if (what === "accessTokens" || what === "refreshTokens") {
          for (const ticket of Object.values(book[what])) ticket.until = 0;
        } else if (what === "prompts") {
          expirePrompts(book);
        } else if (what === "scans") {
          for (const { scan } of users) if (scan) scan.expiresAt = 0;
        } else {
          for (const intent of users.flatMap((user) => user.intents)) intent.expiresAt = 0;
        }
      });
    },
    /** The next submissions of papers are answered with 429. */
    beBusy(given: z.input<typeof countOrder> = {}) {
      const { network: name, times } = countOrder.parse(given);
      change(name, (book) => {
        book.busy = times;
      });
    },
    /** The next top-ups or withdrawals fail, and the money goes back. */
    fail(given: z.input<typeof failOrder>) {
      const { network: name, what, times } = failOrder.parse(given);
      change(name, ({ failing }) => {
        failing[what] = times;
      });
    },
    /** Support freezes the user's cards. */
    freeze: (given: z.input<typeof userSchema>) =>
      withUser(userSchema.parse(given), ({ cards }) => {
        for (const card of cards) Object.assign(card, { status: "FROZEN", frozenBy: "support" });
      }),
    tell(given: z.input<typeof messageOrder>) {
      const order = messageOrder.parse(given);
      withUser(order, (user) => message(user, 2, order.title, order.content));
    },
    /** Gives the first card so many old purchases, an hour apart. */
    past(given: z.input<typeof pastOrder>) {
      const order = pastOrder.parse(given);
      withUser(order, (user) => {
        const card = user.cards[0];
        if (!card) return;
        for (let at = 1; at <= order.transactions; at += 1) {
          const occurred_at = iso(Date.now() - at * 3_600_000);
          user.transactions.push(
            transaction(card, "external_purchase", -100 - at, {
              status_code: 4,
              provider_subtype: "clearing",
              occurred_at,
              status_updated_at: occurred_at,
              details: { external: { merchant_name: `Shop ${at}` } },
            }),
          );
        }
      });
    },
    /** What the service holds of a user. Amounts as text. */
    records(given: z.input<typeof userSchema>) {
      const order = userSchema.parse(given);
      return withUser(order, (user) => ({
        cards: user.cards.map(({ id, status, balance }) => ({
          id,
          status,
          balance: money(balance),
        })),
        applications: user.applications.map(({ id, status }) => ({ id, status })),
        intents: user.intents.map(({ id, kind, status, tokens, settled, fundedAt, address }) => ({
          id,
          kind,
          status,
          address,
          tokens: money(tokens),
          deposits: settled,
          isReported: fundedAt !== undefined,
        })),
        withdrawals: user.withdrawals.map(({ id, status, amount: debited, payout, txid }) => ({
          id,
          status,
          debited: money(debited),
          payout: money(payout),
          txid,
        })),
      }));
    },
  };
}
