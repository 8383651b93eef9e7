// Commands that let tests control remittances.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Network, networkSchema } from "../../mainOrTest";
import { money } from "../state";
import { EXPIRED, type RemitState, type RemitStates, remitUser, SUPERSEDED } from "./state";
import type { Corridor, Field } from "./corridors";
import { newPayout, newRequest, STATUSES } from "./payouts";

/**
 * Gives tests direct access to the stored remittance state, to set up situations that would
 * otherwise take time or outside events. Each command parses its input, picks the state of one
 * network and changes it in place through `change`, which then saves it. Commands about one user
 * go through `withUser`, which finds the record by the lower-case address.
 */
const emailSchema = z.string().transform((text) => text.toLowerCase());
/**
 * Strict, so a misspelled key throws instead of being ignored; the schemas extended from it
 * inherit this.
 */
const userSchema = z.strictObject({ network: networkSchema, email: emailSchema });

/**
 * `z.custom` without a check accepts any value, so corridors and fields go into the state
 * unexamined.
 */
const changeSchema = z.strictObject({
  network: networkSchema,
  isEnabled: z.boolean().optional(),
  isDown: z.boolean().optional(),
  life: z.number().optional(),
  corridors: z.array(z.custom<Corridor>()).optional(),
  fields: z.array(z.custom<Field>()).optional(),
});
const senderSchema = userSchema.extend({
  fields: z.record(z.string(), z.string()).default({}),
  idExpiresAt: z.string().optional(),
});
const payeeSchema = userSchema.extend({
  label: z.string(),
  fields: z.record(z.string(), z.string()),
});
const intentSchema = userSchema.extend({
  become: z.enum(["expired", "superseded"]).optional(),
  /** In ms, from now. */
  life: z.number().optional(),
});
const payoutSchema = userSchema.extend({
  status: z.string().optional(),
  bySupport: z.boolean().optional(),
  request: z.strictObject({ reason: z.string(), party: z.string().default("sender") }).optional(),
});
/**
 * Zero, negative and fractional counts are refused.
 */
const pastSchema = userSchema.extend({ payouts: z.int().positive() });

export function remitControl(states: RemitStates) {
  // `act` has to finish its work synchronously, since the save follows as soon as it returns. If
  // it throws, nothing is saved.
  const change = <T>(name: Network, act: (state: RemitState) => T): T => {
    const result = act(states.of(name));
    states.save(name);
    return result;
  };
  type UserKey = { network: Network; email: string };
  const withUser = <T>({ network: name, email: who }: UserKey, act: (user: User) => T): T =>
    change(name, (state) => act(remitUser(state, who)));
  type User = ReturnType<typeof remitUser>;

  return {
    /** Changes the service's settings, or replaces its corridors or fields. */
    remitChange(input: z.input<typeof changeSchema>) {
      const { network: name, ...members } = changeSchema.parse(input);
      // Settings left out of the input keep their values. A given list replaces the old one as a
      // whole; nothing is merged.
      change(name, (state) => Object.assign(state, members));
      return {};
    },
    /** Saves a user's sender details without validating them. */
    remitSender(input: z.input<typeof senderSchema>) {
      const { fields, idExpiresAt, ...who } = senderSchema.parse(input);
      withUser(who, (user) => {
        // Replaces the whole record: leaving out `idExpiresAt` drops an earlier one, and leaving
        // out `fields` empties them.
        user.sender = { fields, idExpiresAt, updatedAt: Date.now() };
      });
    },
    remitPayee(input: z.input<typeof payeeSchema>) {
      const { label, fields, ...who } = payeeSchema.parse(input);
      return withUser(who, ({ payees }) => {
        const id = randomUUID();
        // Adds a payee on each call, even if one with the same label exists. The returned id tells
        // them apart.
        payees.push({ id, label, fields, updatedAt: Date.now() });
        return { id };
      });
    },
    /** Ends the user's latest intent, or sets when it expires. */
    remitIntent(input: z.input<typeof intentSchema>) {
      const { become, life, ...who } = intentSchema.parse(input);
      // Takes the first entry as the latest, so the list must run from new to old. Without an
      // intent the command does nothing.
      withUser(who, ({ intents: [last] }) => {
        if (become && last) last.status = become === "expired" ? EXPIRED : SUPERSEDED;
        // The test against undefined lets 0 count. A `life` of 5000 means five seconds from now,
        // and a negative one puts the expiry in the past.
        if (life !== undefined && last) last.expiresAt = Date.now() + life;
      });
    },
    /** Changes the user's latest payout, or adds a request for information about it. */
    remitPayout(input: z.input<typeof payoutSchema>) {
      const { status, bySupport, request, ...who } = payoutSchema.parse(input);
      withUser(who, ({ payouts: [last] }) => {
        if (!last) return;
        if (request) {
          last.requests.push(newRequest(request.reason, request.party));
          last.status = "awaiting_documents";
        }
        // Comes after the request is added, so a status given along with it wins over
        // "awaiting_documents".
        Object.assign(last, { ...(status && { status }), ...(bySupport && { bySupport }) });
        last.updatedAt = Date.now();
      });
    },
    /** Adds this many old payouts, a day apart, cycling through all statuses except "pending". */
    remitPast(input: z.input<typeof pastSchema>) {
      const { payouts, ...who } = pastSchema.parse(input);
      withUser(who, (user) => {
        // The first round makes a payout of yesterday with "501" for the receiver and 1001 tokens,
        // the second one of two days ago with "502" and 1002.
        for (let index = 1; index <= payouts; index += 1) {
          const past = newPayout({
            corridor: "PHP/1/bank",
            receiverGets: String(500 + index),
            tokens: 1000 + index,
            fee: 110,
            rate: 58.25,
            fields: {},
          });
          // The remainder keeps the index within the list however many payouts are asked for.
          const status = STATUSES[(index + 1) % STATUSES.length] ?? "";
          const time = Date.now() - index * 86_400_000;
          // A pending payout would make progress on its own.
          const still = status === "pending" ? "completed" : status;
          // Each payout is older than the one before, so appending keeps the newest first,
          // provided that those already there are newer. The status and times stand after the
          // spread because they must override what `newPayout` set.
          user.payouts.push({ ...past, status: still, createdAt: time, updatedAt: time });
        }
      });
    },
    /** What the service has stored about a user's remittances. */
    remitRecords: (input: z.input<typeof userSchema>) =>
      withUser(userSchema.parse(input), (user) => ({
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
