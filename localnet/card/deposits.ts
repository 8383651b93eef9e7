// Payments for cards and top-ups. Each intent has its own address, and only the ledger says what was paid.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { type CardState, centsOf, type Intent, iso, money, type User } from "./state";
import {
  createApplication,
  hasRoom,
  priceOf,
  requiredTokens,
  TOPUP,
  newTransaction,
} from "./cards";
import type { CardChain } from "./chain";
import { isChecked } from "./identity";
import { type CardAuth, reject } from "./auth";

/**
 * After this time an unpaid intent expires, but its address is watched for longer, so that a late
 * deposit can be sent back.
 */
const INTENT_LIFETIME_MS = 30 * 60_000;
/** How long an intent's address is watched. Later deposits are neither credited nor sent back. */
const WATCHED_MS = 24 * 60 * 60_000;
/**
 * An intent starts as OPEN, and the other values are final. Clients get these numbers and also
 * filter the lists by them.
 */
const OPEN = 1;
const DONE = 2;
const EXPIRED = 3;
const SUPERSEDED = 4;
const FAILED = 5;
const REFUNDED = 6;

const applySchema = z.object({ refund_address: z.string(), deposit_usd: z.unknown().optional() });
const topupSchema = z.object({
  card_id: z.string(),
  amount: z.unknown(),
  refund_address: z.string(),
});

/**
 * These routes create and list intents but credit nothing. A client gets an address to pay to, and
 * advanceDeposits later compares what arrived there with the intent and creates the application or
 * credits the card.
 */
export function depositRoutes(
  { userRoute }: CardAuth,
  chainOf: (network: Network) => CardChain,
  advanceNow: (network: Network) => void,
) {
  const createIntent = (
    user: User,
    network: Network,
    intent: Pick<Intent, "kind" | "cardId" | "tokens" | "depositUsd" | "refundTo">,
  ): Intent => {
    const chain = chainOf(network);
    // Checked before older intents are touched, so a bad address doesn't cost the user an open
    // intent. It also means that later refunds have an address that can be paid.
    if (!chain.isAddress(intent.refundTo)) reject(400, "The refund address is none.");
    for (const other of user.intents) {
      // Apply intents have no cardId, so they all match each other. Top-ups match only for the
      // same card.
      const isSame = other.kind === intent.kind && other.cardId === intent.cardId;
      // A new intent must not replace one that was already paid.
      if (isSame && other.status === OPEN && chain.depositsTo(other.address).length === 0) {
        other.status = SUPERSEDED;
      }
    }
    const now = Date.now();
    const made: Intent = {
      ...intent,
      id: randomUUID(),
      address: chain.newAddress(),
      status: OPEN,
      isDetected: false,
      createdAt: now,
      expiresAt: now + INTENT_LIFETIME_MS,
      settled: [],
    };
    user.intents.push(made);
    return made;
  };
  // Top-ups are listed for one card, apply intents for the whole user. Without a status in the
  // query nothing is returned.
  const listed = (user: User, kind: Intent["kind"], query: URLSearchParams) =>
    user.intents.filter(
      (intent) =>
        intent.kind === kind &&
        (kind === "apply" || intent.cardId === query.get("card_id")) &&
        query.getAll("status").includes(String(intent.status)),
    );
  const time = (at: number | undefined) => (at === undefined ? undefined : iso(at));

  const applyJson = (intent: Intent) => ({
    id: intent.id,
    status: intent.status,
    deposit_usd: money(intent.depositUsd),
    required_tovi: money(intent.tokens),
    deposit_detected: intent.isDetected,
    funded_at: time(intent.fundedAt),
    expires_at: iso(intent.expiresAt),
  });
  userRoute("POST /visa/apply-intents", ({ state, user, network }, { body }) => {
    const form = applySchema.parse(body);
    const { fee, deposit } = priceOf(state, user);
    if (!isChecked(user)) reject(403, "The identity check has not been passed.");
    if (!hasRoom(state, user)) reject(409, "There is no room for another card.");
    // If the provider asks for no deposit, the amount in the form is ignored. Otherwise an amount
    // that can't be read falls back to the minimum, and a smaller one is rejected: with a deposit
    // of 2000 cents, 1500 gets 400.
    const depositUsd = deposit > 0 ? (centsOf(form.deposit_usd) ?? deposit) : 0;
    if (depositUsd < deposit) reject(400, "The initial top-up is below the minimum.");
    const intent = createIntent(user, network, {
      kind: "apply",
      tokens: requiredTokens(state, depositUsd + fee),
      depositUsd,
      refundTo: form.refund_address,
    });
    return { ...applyJson(intent), deposit_address: intent.address };
  });
  userRoute("GET /visa/apply-intents", ({ user }, { query }) =>
    listed(user, "apply", query).map(applyJson),
  );

  userRoute("POST /visa/topup-intents", ({ state, user, network }, { body }) => {
    const form = topupSchema.parse(body);
    const card = user.cards.find(({ id }) => id === form.card_id);
    if (card?.status !== "ACTIVE") reject(422, "The card is not active.");
    const tokens = centsOf(form.amount) ?? reject(400, "This is no amount.");
    // The minimum applies to what is left after the fee: 1000 token cents at 2 percent leave 980,
    // which is too little if the least top-up is 1000.
    if (tokens - feeOf(state, tokens) < state.settings.leastTopup) {
      reject(400, "The top-up is below the minimum.");
    }
    const intent = createIntent(user, network, {
      kind: "topup",
      cardId: form.card_id,
      tokens,
      depositUsd: 0,
      refundTo: form.refund_address,
    });
    return { id: intent.id, deposit_address: intent.address };
  });
  userRoute("GET /visa/topup-intents", ({ user }, { query }) =>
    listed(user, "topup", query).map((intent) => ({
      id: intent.id,
      status: intent.status,
      funded_at: time(intent.fundedAt),
      display_amount: money(intent.tokens),
      fail_reason: intent.failReason,
      created_at: iso(intent.createdAt),
    })),
  );

  for (const kind of ["apply", "topup"] as const) {
    userRoute(`POST /visa/${kind}-intents/:id/funded`, ({ user }, { params }) => {
      const intent = user.intents.find(({ id }) => id === decodeURIComponent(params.id ?? ""));
      // Both kinds share one list, so an ID of the other kind has to be refused here like an
      // unknown one.
      if (intent?.kind !== kind) return reject(404, "There is no such intent.");
      // This only records the user's claim. Whether the deposit arrived is up to the ledger.
      intent.fundedAt ??= Date.now();
      return {};
    });
  }
  userRoute("POST /deposits/refresh", ({ network }) => advanceNow(network));
}

/**
 * The fee is a percentage, rounded up to a whole cent: 1050 at 1.5 percent is 15.75 and becomes
 * 16. Subtracting a tiny amount first keeps a floating-point excess over a whole number from
 * costing another cent.
 */
const feeOf = ({ settings }: CardState, tokens: number) =>
  Math.ceil((tokens * settings.topupFee) / 100 - 1e-6);

function creditTopup(state: CardState, user: User, intent: Intent, txid: string): void {
  const card = user.cards.find(({ id }) => id === intent.cardId);
  const fee = feeOf(state, intent.tokens);
  // Uses the fee and rate in force when the deposit is credited, not those from when the intent
  // was made. With 1000 token cents, a fee of 2 percent and a rate of 1.2, 980 * 1.2 credits 1176
  // cents.
  const credited = Math.floor((intent.tokens - fee) * state.settings.rate + 1e-6);
  if (!card) return;
  card.balance += credited;
  const topup = {
    entered_amount: money(intent.tokens - fee),
    fee_amount: money(fee),
    fee_type: "percentage",
    fee_value: String(state.settings.topupFee),
    requested_usd: money(credited),
    reference: txid,
  };
  user.transactions.unshift(
    newTransaction(card, "topup", credited, { status_code: TOPUP, details: { topup } }),
  );
}

/** Moves each intent ahead by one step. */
export function advanceDeposits(state: CardState, user: User, chain: CardChain): boolean {
  let hasChanged = false;
  const now = Date.now();
  for (const intent of user.intents) {
    // Intents in a final state are still examined until then, because deposits that reach them
    // late have to go back.
    if (now - intent.createdAt > WATCHED_MS) continue;
    const arrived = chain.depositsTo(intent.address);
    // Only apply intents set isDetected, so no check of the kind is needed. Detection and
    // completion take separate calls, which lets a client see the detected deposit before the
    // application exists.
    if (intent.isDetected && intent.status === OPEN) {
      // The deposit was detected in an earlier step.
      intent.status = DONE;
      hasChanged = true;
      createApplication(user, intent.depositUsd);
    } else if (intent.status === OPEN && arrived.length === 0 && now >= intent.expiresAt) {
      intent.status = EXPIRED;
      hasChanged = true;
    }
    for (const { txid, amount, isInBlock } of arrived) {
      // Deposits outside a block wait for a later call. The settled list makes sure that each
      // transaction is credited or sent back once, although the ledger reports it on every call.
      if (!isInBlock || intent.settled.includes(txid)) continue;
      intent.settled.push(txid);
      hasChanged = true;
      // Worked out anew for each deposit, since the one before may have closed the intent. If 1000
      // is expected and two deposits of 1000 arrive, the first is credited and the second is sent
      // back.
      const isExpected = intent.status === OPEN && !intent.isDetected;
      // Only the deposit that an open top-up is waiting for can use up a planned failure. Stray
      // ones take the refund path below and leave the counter alone.
      const mustFail = intent.kind === "topup" && state.failing.topup > 0;
      if (isExpected && mustFail) {
        state.failing.topup -= 1;
        Object.assign(intent, { status: FAILED, failReason: "The issuer refused the top-up." });
        chain.pay(intent.refundTo, amount);
      } else if (isExpected && amount === intent.tokens) {
        intent.reference = txid;
        if (intent.kind === "apply") {
          intent.isDetected = true;
        } else {
          intent.status = DONE;
          creditTopup(state, user, intent, txid);
        }
      } else {
        // Reached by wrong amounts, second payments, and deposits to closed intents. The full
        // amount is returned.
        chain.pay(intent.refundTo, amount);
        // A top-up ends with the first wrong amount. An apply intent stays open, so the user can
        // still send the right amount to the same address.
        if (isExpected && intent.kind === "topup") {
          const failReason = "Another amount than requested arrived. It was sent back.";
          Object.assign(intent, { status: REFUNDED, failReason });
        }
      }
    }
  }
  return hasChanged;
}
