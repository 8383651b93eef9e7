// The user's sender details and saved payees, and what a transfer costs.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { iso, money } from "../state";
import { reject } from "../auth";
import type { Payee, RemitState, RemitUser } from "./state";
import { checkValues, prefilledFields, fieldsOf, isServiceField, fieldJson } from "./fields";
import { BANK_CITIES, nameOf, type Corridor } from "./corridors";
import type { RemitContext } from "./remittance";

/**
 * Fees are in hundredths of a token, so 100 is shown as "1.00".
 */
const FLAT_FEE = 100;
const FEE_PERCENT = 1;

const valuesSchema = z.record(z.string(), z.string());
const senderSchema = z.strictObject({ fields: valuesSchema });
/**
 * The label is trimmed before its length is checked, so one made of spaces is refused.
 */
const payeeSchema = z.strictObject({
  label: z.string().trim().min(1).max(64),
  fields: valuesSchema,
});
/**
 * This isn't strict on purpose: corridorOf gets whole request bodies and queries, and their other
 * keys are simply dropped.
 */
const corridorSchema = z.object({
  payout_currency: z.string(),
  transfer_type_id: z.string(),
  payout_method_id: z.string(),
});
export const transferSchema = corridorSchema.extend({ receiver_amount: z.string() });

/**
 * The corridor is looked up by its combined name, so all three parts must match. A missing part
 * already fails in the schema, before the search.
 */
export const corridorOf = ({ corridors }: RemitState, given: unknown): Corridor => {
  const name = nameOf(corridorSchema.parse(given));
  return (
    corridors.find((corridor) => nameOf(corridor) === name) ?? reject(404, "No such destination.")
  );
};

/** Prices a transfer. Rounding errors in the division must not add a cent. */
export function priceOf(corridor: Corridor, amount: string) {
  const [whole, decimals = ""] = amount.split(".");
  const most = corridor.payout_currency === "VND" ? 0 : 2;
  // Only digits are allowed around the point, which rules out signs, spaces and exponents: "-5"
  // and "1e3" are refused. "20." passes, and ".5" doesn't. For VND, any decimals are too many.
  if (!/^\d+$/.test(whole ?? "") || !/^\d*$/.test(decimals) || decimals.length > most) {
    return reject(400, "This is no amount.");
  }
  const gets = Number(amount);
  const { min_quota: least, max_quota: maxQuota } = corridor;
  // Zero is refused even if the corridor has no minimum.
  if (gets <= 0 || gets < Number(least ?? 0)) return reject(400, "The amount is too small.");
  // A maximum that is missing or 0 means there's no upper limit.
  if (Number(maxQuota ?? 0) > 0 && gets > Number(maxQuota)) {
    return reject(400, "The amount is too large.");
  }
  // The rate says how much of the payout currency one token buys, so at a rate of 2 an amount of
  // 20 costs 1000 hundredths.
  const cents = (gets / corridor.rate) * 100;
  // Division can leave a tiny excess. 2000.0000000002 must stay 2000, while a real fraction such
  // as 2000.3 becomes 2001.
  const roundUp = (value: number) => Math.ceil(value - 1e-6);
  const percent = roundUp((cents * FEE_PERCENT) / 100);
  // The total is rounded once, over the whole sum. For 2000 it's 2000 + 20 + 100 = 2120.
  return {
    tokens: roundUp(cents + (cents * FEE_PERCENT) / 100 + FLAT_FEE),
    flat: FLAT_FEE,
    percent,
  };
}

const senderJson = ({ sender }: RemitUser) => ({
  set: sender !== undefined,
  fields: sender?.fields ?? {},
  updated_at: sender && iso(sender.updatedAt),
  id_expires_at: sender?.idExpiresAt,
});

/**
 * A payee without an account number is recognised by the last four digits of the mobile number
 * instead.
 */
const payeeJson = ({ id, label, fields, updatedAt, usedAt }: Payee) => ({
  id,
  label,
  account_last4: (fields.accountNumber ?? fields.mobile ?? "").slice(-4),
  last_used_at: usedAt === undefined ? undefined : iso(usedAt),
  fields,
  updated_at: iso(updatedAt),
});

export function profileRoutes({ userRoute }: RemitContext) {
  // The rate is left out of the list. The wallet learns it from a quote.
  userRoute("GET /remit/corridors", ({ remit }) => ({
    items: remit.corridors.map((corridor) => ({ ...corridor, rate: undefined })),
  }));
  userRoute(
    "GET /remit/corridors/:currency/:type/:method/bank-cities",
    ({ remit }, { params, query }) => {
      const part = (name: string) => decodeURIComponent(params[name] ?? "");
      // The result is dropped because the cities depend only on the state. The call is there to
      // answer 404 for an unknown corridor.
      corridorOf(remit, {
        payout_currency: part("currency"),
        transfer_type_id: part("type"),
        payout_method_id: part("method"),
      });
      return { items: BANK_CITIES[query.get("state") ?? ""] ?? [] };
    },
  );

  userRoute("GET /remit/sender", ({ person }) => senderJson(person));
  // Since the service's fields are filtered out first, checkValues treats a value for one of them
  // as not asked for.
  const userFields = (remit: RemitState, form: "sender" | "payee") =>
    fieldsOf(remit, form).filter((field) => !isServiceField(field));
  userRoute("GET /remit/sender/fields", ({ remit }) => ({
    items: userFields(remit, "sender").map(fieldJson),
  }));
  userRoute("PUT /remit/sender", ({ remit, person }, { body }) => {
    const { fields } = senderSchema.parse(body);
    checkValues(userFields(remit, "sender"), fields);
    const day = fields.idExpiryDate;
    // The ID stays valid through the whole of its last day in UTC. Without a date, no expiry is
    // stored.
    const idExpiresAt = day ? `${day}T23:59:59.000Z` : undefined;
    // The profile is replaced as a whole, so a field that isn't sent again is gone.
    person.sender = { fields, updatedAt: Date.now(), idExpiresAt };
    return senderJson(person);
  });

  const payeeOf = (person: RemitUser, id = "") =>
    person.payees.find((payee) => payee.id === decodeURIComponent(id)) ??
    reject(404, "There is no such payee.");
  userRoute("GET /remit/beneficiaries/fields", ({ remit }) => ({
    items: userFields(remit, "payee").map(fieldJson),
  }));
  userRoute("GET /remit/beneficiaries", ({ person }) => ({ items: person.payees.map(payeeJson) }));
  userRoute("GET /remit/beneficiaries/:id", ({ person }, { params }) =>
    payeeJson(payeeOf(person, params.id)),
  );
  userRoute("POST /remit/beneficiaries", ({ remit, person }, { body }) => {
    const { label, fields } = payeeSchema.parse(body);
    checkValues(userFields(remit, "payee"), fields);
    const payee: Payee = { id: randomUUID(), label, fields, updatedAt: Date.now() };
    person.payees.push(payee);
    return payeeJson(payee);
  });
  userRoute("PUT /remit/beneficiaries/:id", ({ remit, person }, { body, params }) => {
    const payee = payeeOf(person, params.id);
    const { label, fields } = payeeSchema.parse(body);
    checkValues(userFields(remit, "payee"), fields);
    // The payee is changed in place, so its ID and the time it was last used survive. This comes
    // after the checks, so refused values change nothing.
    return payeeJson(Object.assign(payee, { label, fields, updatedAt: Date.now() }));
  });
  userRoute("DELETE /remit/beneficiaries/:id", ({ person }, { params }) => {
    // Looking it up first gives a 404 for an unknown ID, where the filter alone would silently do
    // nothing.
    const gone = payeeOf(person, params.id);
    person.payees = person.payees.filter((payee) => payee !== gone);
  });

  userRoute("GET /remit/send-form", ({ remit, person }, { query }) => {
    const corridor = corridorOf(remit, Object.fromEntries(query));
    const payeeId = query.get("beneficiary_id") ?? undefined;
    // prefilledFields ignores an unknown payee, so this call is what turns a wrong ID into a 404.
    if (payeeId !== undefined) payeeOf(person, payeeId);
    return {
      items: prefilledFields(remit, person, corridor, payeeId),
      sender_profile_set: person.sender !== undefined,
      fetched_at: iso(Date.now()),
    };
  });

  userRoute("POST /remit/quote", ({ remit }, { body }) => {
    const { receiver_amount: amount } = transferSchema.parse(body);
    const corridor = corridorOf(remit, body);
    // A new intent is priced by the same function, so equal input gives an equal total as long as
    // the corridor stays the same. Nothing is reserved or stored here.
    const { tokens, flat, percent } = priceOf(corridor, amount);
    return {
      payout_currency: corridor.payout_currency,
      receiver_gets: amount,
      exchange_rate: String(corridor.rate),
      flat_fee_tovi: money(flat),
      percent_fee_tovi: money(percent),
      total_tovi: money(tokens),
      quoted_at: iso(Date.now()),
    };
  });
}
