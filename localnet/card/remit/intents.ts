// Remittances that are waiting for their deposit. The user can report a payment, but only the ledger counts.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { iso, money } from "../state";
import type { CardChain, Deposit } from "../chain";
import { reject } from "../auth";
import { EXPIRED, OPEN, type RemitIntent, type RemitUser, SENT, SUPERSEDED } from "./state";
import { serviceFieldProblems, checkValues, fieldsOf } from "./fields";
import { nameOf } from "./corridors";
import { newPayout, payoutJson } from "./payouts";
import { corridorOf, priceOf, transferSchema } from "./profile";
import type { RemitContext } from "./remittance";

/** How long an intent's address is watched. Later deposits are ignored. */
const WATCHED_MS = 24 * 60 * 60_000;

/**
 * The schema only makes sure that the fields map strings to strings. Which names and values are
 * allowed depends on the corridor, so checkValues decides that later.
 */
const intentSchema = transferSchema.extend({
  beneficiary_id: z.string().optional(),
  fields: z.record(z.string(), z.string()),
  refund_address: z.string(),
});

/**
 * Times and IDs that don't exist yet are sent as empty strings, while `payout` is missing from the
 * JSON until advanceIntents has linked one.
 */
const intentJson = (person: RemitUser, intent: RemitIntent) => {
  const payout = person.payouts.find(({ id }) => id === intent.payoutId);
  return {
    id: intent.id,
    status: intent.status,
    deposit_address: intent.address,
    amount_tovi: money(intent.tokens),
    expires_at: iso(intent.expiresAt),
    deposit_detected: intent.isDetected,
    funded_at: intent.fundedAt === undefined ? "" : iso(intent.fundedAt),
    beneficiary_id: intent.payeeId ?? "",
    fail_reason: intent.failReason ?? "",
    remit_transaction_id: intent.payoutId ?? "",
    payout: payout && payoutJson(payout),
  };
};

/** The first deposit of the right amount before the intent expires, mined or not. */
const matchingDeposit = ({ tokens, expiresAt }: RemitIntent, deposits: Deposit[]) =>
  deposits.find(({ amount, at }) => amount === tokens && at < expiresAt);

export function intentRoutes({ userRoute }: RemitContext) {
  // The search covers only this person's intents, so another user's ID gets the same 404 as one
  // that doesn't exist.
  const intentOf = ({ intents: all }: RemitUser, id = "") =>
    all.find((intent) => intent.id === decodeURIComponent(id)) ??
    reject(404, "There is no such remittance.");

  // Everything about the request itself is checked before the first change to the person's data,
  // so a refused form neither replaces an open intent nor marks a payee as used.
  userRoute("POST /remit/intents", ({ remit, person, chain }, { body }) => {
    if (!remit.isEnabled) reject(503, "Remittance is switched off.");
    const form = intentSchema.parse(body);
    const corridor = corridorOf(remit, form);
    const fields = fieldsOf(remit, corridor);
    const price = priceOf(corridor, form.receiver_amount);
    // checkValues doesn't report an empty file field, so this looks at the form instead: one
    // required file field in the corridor is enough to refuse.
    if (fields.some((field) => field.field_type === "file" && field.required)) {
      reject(422, "A document is missing.");
    }
    const amount = form.receiver_amount;
    // The problems with the service's own fields are handed over as `more`, so the user gets them
    // in the same reply as the rest.
    checkValues(fields, form.fields, serviceFieldProblems(fields, form.fields, corridor, amount));
    if (!chain.isAddress(form.refund_address)) reject(400, "The refund address is none.");
    const payee = person.payees.find(({ id }) => id === form.beneficiary_id);
    // Naming no payee is fine, but an ID that was given has to exist.
    if (form.beneficiary_id !== undefined && !payee) reject(404, "There is no such payee.");

    // Every other open intent is either replaced or blocks the new one, so a successful request
    // leaves exactly one open.
    for (const other of person.intents.filter(({ status }) => status === OPEN)) {
      // Any of three signs is enough: the user reported a payment, a mined deposit was detected,
      // or a matching one is on its way. The last matters because `isDetected` is only set once
      // the deposit is in a block.
      const isInProgress =
        other.fundedAt !== undefined ||
        other.isDetected ||
        matchingDeposit(other, chain.depositsTo(other.address)) !== undefined;
      if (isInProgress) reject(409, "Another remittance is being processed.");
      other.status = SUPERSEDED;
    }
    const now = Date.now();
    if (payee) payee.usedAt = now;
    // The rate, tokens and fee are stored now, and newPayout copies them later. `tokens` already
    // contains the fee: in the tests 2120 includes 120.
    const intent: RemitIntent = {
      id: randomUUID(),
      address: chain.newAddress(),
      refundTo: form.refund_address,
      corridor: nameOf(corridor),
      payeeId: payee?.id,
      fields: form.fields,
      receiverGets: amount,
      rate: corridor.rate,
      tokens: price.tokens,
      fee: price.flat + price.percent,
      status: OPEN,
      isDetected: false,
      createdAt: now,
      expiresAt: now + remit.life,
      deposits: [],
    };
    // The newest intent comes first, which also sets the order of the list the wallet gets.
    person.intents.unshift(intent);
    return intentJson(person, intent);
  });
  userRoute("GET /remit/intents", ({ person }, { query }) => {
    // The status can be given several times to ask for several at once. Without it, all intents
    // are returned.
    const statuses = query.getAll("status");
    const found = person.intents
      .filter(({ status }) => statuses.length === 0 || statuses.includes(String(status)))
      .map((intent) => intentJson(person, intent));
    // The service writes an empty list as null.
    return found.length > 0 ? found : null;
  });
  userRoute("GET /remit/intents/:id", ({ person }, { params }) =>
    intentJson(person, intentOf(person, params.id)),
  );
  userRoute("POST /remit/intents/:id/funded", ({ person }, { params }) => {
    // Only the first report sets the time. It doesn't change the status, but it does stop a new
    // intent from replacing this one.
    intentOf(person, params.id).fundedAt ??= Date.now();
  });
}

/** Moves each intent ahead by one step. */
export function advanceIntents(person: RemitUser, chain: CardChain): boolean {
  let hasChanged = false;
  const now = Date.now();
  for (const intent of person.intents) {
    // The limit runs from creation, not from expiry, and skips everything below, including the
    // payout.
    if (now - intent.createdAt > WATCHED_MS) continue;
    const deposits = chain.depositsTo(intent.address);
    // This comes before the deposits are read, so detection and payout take two calls. A deposit
    // detected in this call becomes a payout in the next.
    if (intent.status === OPEN && intent.isDetected) {
      const payout = newPayout(intent);
      person.payouts.unshift(payout);
      Object.assign(intent, { status: SENT, payoutId: payout.id, failReason: undefined });
      hasChanged = true;
    }
    for (const { txid, amount, isInBlock } of deposits) {
      // Each deposit is handled once, when it's in a block. Without the list of handled IDs, every
      // call would credit it again.
      if (!isInBlock || intent.deposits.includes(txid)) continue;
      hasChanged = true;
      intent.deposits.push(txid);
      const isOpen = intent.status === OPEN && !intent.isDetected;
      // Only the first matching deposit pays for the intent. A second one of the same amount goes
      // to the balance.
      if (isOpen && matchingDeposit(intent, deposits)?.txid === txid) {
        intent.isDetected = true;
        // Without this, the deposit would pay for the transfer and be credited to the balance as
        // well.
        continue;
      }
      // This is where a wrong amount, a late deposit or one for a replaced intent ends up. Only an
      // intent that is still open also gets a reason.
      person.balance += amount;
      if (isOpen) {
        const [came, due] = [money(amount), money(intent.tokens)];
        intent.failReason = `${came} TOVI arrived in place of ${due}. They are on your balance.`;
      }
    }
    // A matching deposit that isn't mined yet keeps the intent open past its expiry, since its own
    // time was early enough.
    const isUnpaid =
      intent.status === OPEN && !intent.isDetected && !matchingDeposit(intent, deposits);
    if (isUnpaid && now >= intent.expiresAt) {
      intent.status = EXPIRED;
      hasChanged = true;
    }
  }
  return hasChanged;
}
