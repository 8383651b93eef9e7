// Commands that let tests control the card service.
import { z } from "zod";
import { type Network, networkSchema } from "../mainOrTest";
import { type CardState, type CardStates, centsOf, iso, money, newUser, type User } from "./state";
import { newCard, newTransaction } from "./cards";
import { PASSED } from "./identity";
import { expirePrompts, addMessage } from "./spending";

/**
 * A text that centsOf can't read adds an issue, which makes the whole parse fail. The 0 returned
 * after that only satisfies the type and doesn't reach a caller.
 */
const centsSchema = z.string().transform((text, context) => {
  const cents = centsOf(text);
  if (cents === undefined) context.addIssue("This isn't a valid amount.");
  return cents ?? 0;
});
/**
 * Users are stored under lower-case addresses by the sign-in routes, so the commands must look
 * them up the same way.
 */
const emailSchema = z.string().transform((text) => text.toLowerCase());
/**
 * Being strict, this schema and those extended from it refuse unknown members, so a misspelt
 * option fails the test instead of being ignored.
 */
const userSchema = z.strictObject({ network: networkSchema, email: emailSchema });

/**
 * With only an email address given, the account has passed its checks and has no cards. Cards
 * listed here are ACTIVE by default, unlike those from newCard, which start as PENDING.
 */
const accountSchema = userSchema.extend({
  /** Whether the user has passed both issuers' identity checks. */
  isChecked: z.boolean().default(true),
  status: z.string().optional(),
  reason: z.string().optional(),
  cards: z
    .array(
      z.strictObject({
        balance: centsSchema.default(0),
        status: z.enum(["PENDING", "ACTIVE", "FROZEN", "CLOSED"]).default("ACTIVE"),
        frozenBy: z.string().optional(),
        freezeReason: z.string().optional(),
      }),
    )
    .default([]),
});
const changeSchema = z.strictObject({
  network: networkSchema,
  rate: z.number().positive().optional(),
  decimals: z.int().optional(),
  leastTopup: centsSchema.optional(),
  topupFee: z.number().optional(),
  leastWithdrawal: centsSchema.optional(),
  withdrawalFee: centsSchema.optional(),
  tevauFee: centsSchema.optional(),
  dezivuFee: centsSchema.optional(),
  dezivuDeposit: centsSchema.optional(),
  mostCards: z.int().optional(),
  pause: z.number().optional(),
  isHeld: z.boolean().optional(),
});
const expireSchema = z.strictObject({
  network: networkSchema,
  what: z.enum(["accessTokens", "refreshTokens", "scans", "intents", "prompts"]),
});
const countSchema = z.strictObject({
  network: networkSchema,
  times: z.int().positive().default(1),
});
const failSchema = countSchema.extend({ what: z.enum(["topup", "withdrawal"]) });
const messageSchema = userSchema.extend({ title: z.string(), content: z.string() });
const pastSchema = userSchema.extend({ transactions: z.int().positive() });

export function cardControl(states: CardStates) {
  // Runs the action on the network's state and saves afterwards. The action has to be synchronous,
  // since the save doesn't wait for a promise, and one that throws skips the save.
  const change = <T>(name: Network, act: (state: CardState) => T): T => {
    const result = act(states.of(name));
    states.save(name);
    return result;
  };
  // Creates the user if there is none, so a test can prepare an account before its first sign-in.
  // The sign-in route then finds this user and keeps it.
  const withUser = <T>(key: { network: Network; email: string }, act: (user: User) => T): T =>
    change(key.network, ({ users }) => act((users[key.email] ??= newUser(key.email))));

  return {
    /** Sets up the account that the user gets when signing in with this email address. Returns the IDs of its cards. */
    account(input: z.input<typeof accountSchema>) {
      const params = accountSchema.parse(input);
      return withUser(params, (user) => {
        user.hasCardholder = params.isChecked || params.status !== undefined;
        if (params.isChecked) {
          // Replaces the checks of both providers. When isChecked is false, checks from an earlier
          // call stay.
          user.checks = { tevau: { status: PASSED.tevau }, dezivu: { status: PASSED.dezivu } };
        }
        const { status, reason } = params;
        // Runs after the line above on purpose: a given status replaces the passed one for the
        // user's current provider, while the other provider stays passed.
        if (status !== undefined) user.checks[user.provider] = { status, reason };
        // The list replaces the cards the user had, so calling without cards removes them.
        // Applications, intents and transactions are left alone.
        user.cards = params.cards.map((card) => newCard(user, card));
        return { cards: user.cards.map(({ id }) => id) };
      });
    },
    /** Changes prices, limits, or the pause between steps, or stops all progress. */
    change(input: z.input<typeof changeSchema>) {
      // The network only selects the state and is taken out here, so that it isn't written into
      // the settings. Settings that are left out keep their values.
      const { network: name, ...settings } = changeSchema.parse(input);
      change(name, (state) => {
        state.settings = { ...state.settings, ...settings };
      });
    },
    expire(input: z.input<typeof expireSchema>) {
      const { network: name, what } = expireSchema.parse(input);
      change(name, (state) => {
        const users = Object.values(state.users);
        if (what === "accessTokens" || what === "refreshTokens") {
          // An end time of 0 lies in the past for every check. The tickets stay in the state but
          // no longer work.
          for (const ticket of Object.values(state[what])) ticket.until = 0;
        } else if (what === "prompts") {
          expirePrompts(state);
        } else if (what === "scans") {
          for (const { scan } of users) if (scan) scan.expiresAt = 0;
        } else {
          // This alone doesn't change the status. The next call of advanceDeposits marks an open
          // intent as expired, unless a deposit has arrived at its address.
          for (const intent of users.flatMap((user) => user.intents)) intent.expiresAt = 0;
        }
      });
    },
    /** Rejects the next submissions of identity documents with 429. */
    beBusy(input: z.input<typeof countSchema> = {}) {
      const { network: name, times } = countSchema.parse(input);
      change(name, (state) => {
        // Sets the number rather than adding to it, so a second call replaces what is left of the
        // first.
        state.busy = times;
      });
    },
    /** Makes the next top-ups or withdrawals fail. The money is returned. */
    fail(input: z.input<typeof failSchema>) {
      const { network: name, what, times } = failSchema.parse(input);
      change(name, ({ failing }) => {
        // The count is shared by all users of the network: advanceCards uses it up for withdrawals
        // and advanceDeposits for top-ups. It also replaces what was left of an earlier count.
        failing[what] = times;
      });
    },
    /** Freezes the user's cards, as support would. */
    freeze: (input: z.input<typeof userSchema>) =>
      withUser(userSchema.parse(input), ({ cards }) => {
        // The originator matters, because the unfreeze route only accepts cards frozen by "user".
        // These cards therefore answer 422 there.
        for (const card of cards) Object.assign(card, { status: "FROZEN", frozenBy: "support" });
      }),
    tell(input: z.input<typeof messageSchema>) {
      const params = messageSchema.parse(input);
      withUser(params, (user) => addMessage(user, 2, params.title, params.content));
    },
    /** Adds this many old purchases to the first card, an hour apart. */
    past(input: z.input<typeof pastSchema>) {
      const params = pastSchema.parse(input);
      withUser(params, (user) => {
        const card = user.cards[0];
        if (!card) return;
        for (let index = 1; index <= params.transactions; index += 1) {
          const occurred_at = iso(Date.now() - index * 3_600_000);
          // Entries go to the end because the list is newest first and these get older with each
          // round. Index 1 is one hour old and costs 101 cents, index 3 is three hours old and
          // costs 103. The given times replace the current time that newTransaction would set.
          user.transactions.push(
            newTransaction(card, "external_purchase", -100 - index, {
              status_code: 4,
              provider_subtype: "clearing",
              occurred_at,
              status_updated_at: occurred_at,
              details: { external: { merchant_name: `Shop ${index}` } },
            }),
          );
        }
      });
    },
    /** What the service has stored about a user. Amounts are decimal strings. */
    records(input: z.input<typeof userSchema>) {
      const params = userSchema.parse(input);
      // Reads through withUser, so asking about an unknown address creates an empty user. The
      // balance is the real one, which can differ from the known balance in the app's list of
      // cards.
      return withUser(params, (user) => ({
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
