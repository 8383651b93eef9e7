// What users pay for cards and top-ups: each intent has an address of its own, and only the ledger tells what came.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { type Book, centsOf, type Intent, iso, money, type User } from "./book";
import { apply, hasRoom, priceOf, requiredTokens, TOPUP, transaction } from "./cards";
import type { CardChain } from "./chain";
import { isChecked } from "./identity";
import { type People, refuse } from "./people";

const LASTS_MS = 30 * 60_000;
/** What comes later than that for an intent stays where it is. */
const WATCHED_MS = 24 * 60 * 60_000;
const OPEN = 1;
const DONE = 2;
const EXPIRED = 3;
const SUPERSEDED = 4;
const FAILED = 5;
const REFUNDED = 6;

const applyForm = z.object({ refund_address: z.string(), deposit_usd: z.unknown().optional() });
const topupForm = z.object({
  card_id: z.string(),
  amount: z.unknown(),
  refund_address: z.string(),
});

export function deposits(
  { own }: People,
  chainOf: (network: Network) => CardChain,
  lookAtOnce: (network: Network) => void,
) {
  const open = (
    user: User,
    network: Network,
    intent: Pick<Intent, "kind" | "cardId" | "tokens" | "depositUsd" | "refundTo">,
  ): Intent => {
    const chain = chainOf(network);
    if (!chain.isAddress(intent.refundTo)) refuse(400, "The refund address is none.");
    for (const other of user.intents) {
      const isSame = other.kind === intent.kind && other.cardId === intent.cardId;
      // What has been paid is not lost to a newer one.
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
      expiresAt: now + LASTS_MS,
      settled: [],
    };
    user.intents.push(made);
    return made;
  };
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
  own("POST /visa/apply-intents", ({ book, user, network }, { body }) => {
    const form = applyForm.parse(body);
    const { fee, deposit } = priceOf(book, user);
    if (!isChecked(user)) refuse(403, "The identity check has not been passed.");
    if (!hasRoom(book, user)) refuse(409, "There is no room for another card.");
    const depositUsd = deposit > 0 ? (centsOf(form.deposit_usd) ?? deposit) : 0;
    if (depositUsd < deposit) refuse(400, "The initial top-up is below the minimum.");
    const intent = open(user, network, {
      kind: "apply",
      tokens: requiredTokens(book, depositUsd + fee),
      depositUsd,
      refundTo: form.refund_address,
    });
    return { ...applyJson(intent), deposit_address: intent.address };
  });
  own("GET /visa/apply-intents", ({ user }, { query }) =>
    listed(user, "apply", query).map(applyJson),
  );

  own("POST /visa/topup-intents", ({ book, user, network }, { body }) => {
    const form = topupForm.parse(body);
    const card = user.cards.find(({ id }) => id === form.card_id);
    if (card?.status !== "ACTIVE") refuse(422, "The card is not active.");
    const tokens = centsOf(form.amount) ?? refuse(400, "This is no amount.");
    if (tokens - feeOf(book, tokens) < book.settings.leastTopup) {
      refuse(400, "The top-up is below the minimum.");
    }
    const intent = open(user, network, {
      kind: "topup",
      cardId: form.card_id,
      tokens,
      depositUsd: 0,
      refundTo: form.refund_address,
    });
    return { id: intent.id, deposit_address: intent.address };
  });
  own("GET /visa/topup-intents", ({ user }, { query }) =>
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
    own(`POST /visa/${kind}-intents/:id/funded`, ({ user }, { params }) => {
      const intent = user.intents.find(({ id }) => id === decodeURIComponent(params.id ?? ""));
      if (intent?.kind !== kind) return refuse(404, "There is no such intent.");
      // Whether it is true is for the ledger to say.
      intent.fundedAt ??= Date.now();
      return {};
    });
  }
  own("POST /deposits/refresh", ({ network }) => lookAtOnce(network));
}

const feeOf = ({ settings }: Book, tokens: number) =>
  Math.ceil((tokens * settings.topupFee) / 100 - 1e-6);

function creditTopup(book: Book, user: User, intent: Intent, txid: string): void {
  const card = user.cards.find(({ id }) => id === intent.cardId);
  const fee = feeOf(book, intent.tokens);
  const credited = Math.floor((intent.tokens - fee) * book.settings.rate + 1e-6);
  if (!card) return;
  card.balance += credited;
  const topup = {
    entered_amount: money(intent.tokens - fee),
    fee_amount: money(fee),
    fee_type: "percentage",
    fee_value: String(book.settings.topupFee),
    requested_usd: money(credited),
    reference: txid,
  };
  user.transactions.unshift(
    transaction(card, "topup", credited, { status_code: TOPUP, details: { topup } }),
  );
}

/** One step of each intent. */
export function takeDepositsFurther(book: Book, user: User, chain: CardChain): boolean {
  let hasChanged = false;
  const now = Date.now();
  for (const intent of user.intents) {
    if (now - intent.createdAt > WATCHED_MS) continue;
    const arrived = chain.depositsTo(intent.address);
    if (intent.isDetected && intent.status === OPEN) {
      // It was seen at the step before.
      intent.status = DONE;
      hasChanged = true;
      apply(user, intent.depositUsd);
    } else if (intent.status === OPEN && arrived.length === 0 && now >= intent.expiresAt) {
      intent.status = EXPIRED;
      hasChanged = true;
    }
    for (const { txid, amount, isInBlock } of arrived) {
      if (!isInBlock || intent.settled.includes(txid)) continue;
      intent.settled.push(txid);
      hasChanged = true;
      const isWanted = intent.status === OPEN && !intent.isDetected;
      const mustFail = intent.kind === "topup" && book.failing.topup > 0;
      if (isWanted && mustFail) {
        book.failing.topup -= 1;
        Object.assign(intent, { status: FAILED, failReason: "The issuer refused the top-up." });
        chain.pay(intent.refundTo, amount);
      } else if (isWanted && amount === intent.tokens) {
        intent.reference = txid;
        if (intent.kind === "apply") {
          intent.isDetected = true;
        } else {
          intent.status = DONE;
          creditTopup(book, user, intent, txid);
        }
      } else {
        chain.pay(intent.refundTo, amount);
        if (isWanted && intent.kind === "topup") {
          const failReason = "Another amount than requested arrived. It was sent back.";
          Object.assign(intent, { status: REFUNDED, failReason });
        }
      }
    }
  }
  return hasChanged;
}
