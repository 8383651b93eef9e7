// What tests order of the remittances.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Network, network } from "../../mainOrTest";
import { money } from "../book";
import { EXPIRED, type RemitBook, type RemitBooks, remitUser, SUPERSEDED } from "./book";
import type { Corridor, Field } from "./offers";
import { newPayout, newRequest, STATUSES } from "./payouts";

const email = z.string().transform((text) => text.toLowerCase());
const of = z.strictObject({ network, email });

const changeOrder = z.strictObject({
  network,
  isEnabled: z.boolean().optional(),
  isDown: z.boolean().optional(),
  life: z.number().optional(),
  corridors: z.array(z.custom<Corridor>()).optional(),
  fields: z.array(z.custom<Field>()).optional(),
});
const rateOrder = z.strictObject({ network, currency: z.string(), rate: z.number().positive() });
const senderOrder = of.extend({
  fields: z.record(z.string(), z.string()).default({}),
  idExpiresAt: z.string().optional(),
});
const payeeOrder = of.extend({ label: z.string(), fields: z.record(z.string(), z.string()) });
const intentOrder = of.extend({
  become: z.enum(["expired", "superseded"]).optional(),
  /** In ms, from now. */
  life: z.number().optional(),
});
const payoutOrder = of.extend({
  status: z.string().optional(),
  bySupport: z.boolean().optional(),
  request: z.strictObject({ reason: z.string(), party: z.string().default("sender") }).optional(),
});
const pastOrder = of.extend({ payouts: z.int().positive() });

export function remitControl(books: RemitBooks) {
  const change = <T>(name: Network, act: (book: RemitBook) => T): T => {
    const result = act(books.of(name));
    books.save(name);
    return result;
  };
  type Of = { network: Network; email: string };
  const withUser = <T>({ network: name, email: who }: Of, act: (user: User) => T): T =>
    change(name, (book) => act(remitUser(book, who)));
  type User = ReturnType<typeof remitUser>;

  return {
    /** Switches remittances off, or takes other corridors and fields. */
    remitChange(given: z.input<typeof changeOrder>) {
      const { network: name, ...members } = changeOrder.parse(given);
      change(name, (book) => Object.assign(book, members));
      return {};
    },
    remitRate(given: z.input<typeof rateOrder>) {
      const order = rateOrder.parse(given);
      change(order.network, ({ corridors }) => {
        for (const corridor of corridors) {
          if (corridor.payout_currency === order.currency) corridor.rate = order.rate;
        }
      });
    },
    /** Gives a user his sender details, whatever the service would say to them. */
    remitSender(given: z.input<typeof senderOrder>) {
      const { fields, idExpiresAt, ...who } = senderOrder.parse(given);
      withUser(who, (user) => {
        user.sender = { fields, idExpiresAt, updatedAt: Date.now() };
      });
    },
    remitPayee(given: z.input<typeof payeeOrder>) {
      const { label, fields, ...who } = payeeOrder.parse(given);
      return withUser(who, ({ payees }) => {
        const id = randomUUID();
        payees.push({ id, label, fields, updatedAt: Date.now() });
        return { id };
      });
    },
    /** Ends the user's last request, or says when it is going to expire. */
    remitIntent(given: z.input<typeof intentOrder>) {
      const { become, life, ...who } = intentOrder.parse(given);
      withUser(who, ({ intents: [last] }) => {
        if (become && last) last.status = become === "expired" ? EXPIRED : SUPERSEDED;
        if (life !== undefined && last) last.expiresAt = Date.now() + life;
      });
    },
    /** Changes the user's last payout, or asks something about it. */
    remitPayout(given: z.input<typeof payoutOrder>) {
      const { status, bySupport, request, ...who } = payoutOrder.parse(given);
      withUser(who, ({ payouts: [last] }) => {
        if (!last) return;
        if (request) {
          last.requests.push(newRequest(request.reason, request.party));
          last.status = "awaiting_documents";
        }
        Object.assign(last, { ...(status && { status }), ...(bySupport && { bySupport }) });
        last.updatedAt = Date.now();
      });
    },
    /** So many old payouts, a day apart, in all states. */
    remitPast(given: z.input<typeof pastOrder>) {
      const { payouts, ...who } = pastOrder.parse(given);
      withUser(who, (user) => {
        for (let at = 1; at <= payouts; at += 1) {
          const past = newPayout({
            corridor: "PHP/1/bank",
            receiverGets: String(500 + at),
            tokens: 1000 + at,
            fee: 110,
            rate: 58.25,
            fields: {},
          });
          const status = STATUSES[(at + 1) % STATUSES.length] ?? "";
          const time = Date.now() - at * 86_400_000;
          // What is under way would go on by itself.
          const still = status === "pending" ? "completed" : status;
          user.payouts.push({ ...past, status: still, createdAt: time, updatedAt: time });
        }
      });
    },
    /** All that the service holds of a user. */
    remitRecords: (given: z.input<typeof of>) =>
      withUser(of.parse(given), (user) => ({
        sender: user.sender?.fields,
        payees: user.payees.map(({ label, fields }) => ({ label, fields })),
        balance: money(user.balance),
        intents: user.intents.map((intent) => ({
          id: intent.id,
          status: intent.status,
          corridor: intent.corridor,
          address: intent.address,
          fields: intent.fields,
          receiverGets: intent.receiverGets,
          tokens: money(intent.tokens),
          deposits: intent.deposits,
          isReported: intent.fundedAt !== undefined,
        })),
        payouts: user.payouts.map(({ id, status, receiverGets, requests }) => ({
          id,
          status,
          receiverGets,
          answers: requests.map(({ answer }) => answer),
        })),
      })),
  };
}
