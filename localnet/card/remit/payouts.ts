// Payouts to recipients abroad, and the information that compliance requests first.
import { randomInt, randomUUID } from "node:crypto";
import { z } from "zod";
import { iso, money } from "../state";
import { reject } from "../auth";
import { readUpload } from "../uploads";
import type { Payout, RemitIntent, RemitUser, InfoRequest } from "./state";
import { assertNoProblems, fieldJson } from "./fields";
import type { Field } from "./corridors";
import type { RemitContext } from "./remittance";

/**
 * A payout needs this many calls of advancePayouts to reach its end: `left` goes from 3 to 2 to 1
 * to 0, and the third call settles it.
 */
const STEPS = 3;
const MAX_BYTES = 2 * 1024 * 1024;
export const STATUSES = [
  "pending",
  "awaiting_documents",
  "completed",
  "failed",
  "unknown",
  "vendor_failed",
];

/** Final statuses other than "completed", by the recipient's last name. */
const OUTCOMES: Partial<Record<string, string>> = {
  fail: "failed",
  unknown: "unknown",
  review: "vendor_failed",
};

/**
 * Unknown keys are refused at both levels, unlike in the schema for a new intent.
 */
const answersSchema = z.strictObject({
  items: z.array(z.strictObject({ rfi_id: z.string(), value: z.string() })),
});

/**
 * The given members are spread last and override the defaults. The empty `on` keeps such a
 * question out of every form that fieldsOf puts together.
 */
const questionField = (members: Partial<Field>): Field => ({
  field_name: "answer",
  field_type: "input",
  field_user_type: "sender",
  required: true,
  on: [],
  ...members,
});

/**
 * The number is padded to nine digits, so 42 with the start "RM" gives "RM000000042".
 */
const newReference = (start: string) => `${start}${String(randomInt(1e9)).padStart(9, "0")}`;

/**
 * "pending_check" means that the request still waits for the user. An answer changes it to
 * "pending", and "approved" follows when the payout is settled.
 */
export const newRequest = (reason: string, party: string, field?: Field): InfoRequest => ({
  // The wallet shows the ID as the question's title if the request has no field.
  id: newReference("Q-"),
  status: "pending_check",
  reason,
  party,
  field,
});

/**
 * This is a function so that each payout gets its own objects, because answers are written
 * straight into them. The requests cover the different kinds: a file, a text with a minimum
 * length, a fixed sentence, and a question without a field.
 */
const documentRequests = (): InfoRequest[] => [
  newRequest(
    "Please send a photo of your document.",
    "sender",
    questionField({ field_name: "document", field_title: "Document", field_type: "file" }),
  ),
  newRequest(
    "Where does the money come from?",
    "sender",
    questionField({ field_name: "source", field_title: "Source of the money", min_len: 4 }),
  ),
  newRequest(
    "",
    "receiver",
    questionField({ field_name: "consent", field_title: "Consent", fixed_value: " I agree " }),
  ),
  newRequest("How do you know the recipient?", "receiver"),
];

type Paid = Pick<RemitIntent, "corridor" | "fields" | "receiverGets" | "tokens" | "fee" | "rate">;

export function newPayout(intent: Paid): Payout {
  // The recipient's last name picks the course in any case of letters: "Fail" ends as failed,
  // "Documents" brings up the requests and then completes, and a name like "Santos" simply
  // completes.
  const course = (intent.fields.receiverLastName ?? "").toLowerCase();
  const now = Date.now();
  // The outcome is decided now but kept in `end`. The status stays "pending" until advancePayouts
  // has counted `left` down.
  return {
    id: randomUUID(),
    status: "pending",
    end: OUTCOMES[course] ?? "completed",
    left: STEPS,
    currency: intent.corridor.split("/")[0] ?? "",
    receiverGets: intent.receiverGets,
    tokens: intent.tokens,
    fee: intent.fee,
    rate: intent.rate,
    reference: newReference("RM"),
    providerReference: "",
    bySupport: false,
    createdAt: now,
    updatedAt: now,
    requests: course === "documents" ? documentRequests() : [],
  };
}

/**
 * "unknown" and "vendor_failed" don't count as over, so payoutJson keeps showing such a payout as
 * locked even though advancePayouts no longer moves it.
 */
const isOver = (status: string) => status === "completed" || status === "failed";

/**
 * There's no separate time for a decision by support, so `resolved_at` shows the last update, and
 * only if support made the decision.
 */
export const payoutJson = (payout: Payout) => ({
  id: payout.id,
  status: payout.status,
  payout_currency: payout.currency,
  receiver_gets: payout.receiverGets,
  entered_tovi: money(payout.tokens),
  fee_tovi: money(payout.fee),
  exchange_rate: String(payout.rate),
  reference: payout.reference,
  provider_reference: payout.providerReference,
  locked: !isOver(payout.status),
  resolved_by_support: payout.bySupport,
  resolved_at: payout.bySupport ? iso(payout.updatedAt) : "",
  created_at: iso(payout.createdAt),
  updated_at: iso(payout.updatedAt),
  rfi_infos: payout.requests.map(({ id, status, reason, party, field }) => ({
    rfi_id: id,
    status,
    reason,
    customer_type: party,
    field: field && fieldJson(field),
  })),
});

const isPending = ({ status }: InfoRequest) => status === "pending_check";

function problemWith({ field }: InfoRequest, value: string, files: string[]): string | undefined {
  const fixed = field?.fixed_value?.trim();
  if (!value) return "The answer is missing";
  // The answer to a file question is an ID that the upload route has given to this person, not the
  // file itself.
  if (field?.field_type === "file") return files.includes(value) ? undefined : "No such document";
  if (fixed) return value === fixed ? undefined : "This is not what was asked for";
  // A request without a field has no minimum, so any answer that isn't blank will do.
  return value.length < (field?.min_len ?? 0) ? "Please tell more" : undefined;
}

export function payoutRoutes({ userRoute }: RemitContext) {
  const payoutOf = ({ payouts: all }: RemitUser, id = "") =>
    all.find((payout) => payout.id === decodeURIComponent(id)) ??
    reject(404, "There is no such payout.");

  userRoute("GET /remit/payouts", ({ person }, { query }) => {
    const status = query.get("status");
    const [page, size] = [Number(query.get("page") ?? 1), Number(query.get("page_size") ?? 20)];
    const found = person.payouts.filter((payout) => !status || payout.status === status);
    // Pages count from 1. With 41 payouts and a size of 20, page 2 covers indexes 20 to 39 and
    // there are 3 pages. An empty list has 0 pages.
    return {
      items: found.slice((page - 1) * size, page * size).map(payoutJson),
      page,
      total_pages: Math.ceil(found.length / size),
    };
  });
  userRoute("GET /remit/payouts/:id", ({ person }, { params }) =>
    payoutJson(payoutOf(person, params.id)),
  );
  userRoute("POST /remit/payouts/:id/rfi/files", async ({ person }, call) => {
    // The result isn't needed. The call makes an unknown payout fail with a 404 before the upload
    // is read.
    payoutOf(person, call.params.id);
    await (await readUpload(call, MAX_BYTES)).photo("file");
    // Only a new ID is kept, and it belongs to the person rather than to this payout. The user
    // sends it back as the answer to a file question.
    const fileId = randomUUID();
    person.files.push(fileId);
    return { file_id: fileId };
  });
  userRoute("POST /remit/payouts/:id/rfi", ({ person }, { params, body }) => {
    const payout = payoutOf(person, params.id);
    const { items } = answersSchema.parse(body);
    // A request that was already answered isn't in this list, so answering it in a later call
    // gives a 404.
    const pending = payout.requests.filter(isPending);
    const answered = items.map(({ rfi_id: id, value }) => ({
      request: pending.find((request) => request.id === id) ?? reject(404, "Nobody asks for that."),
      value: value.trim(),
    }));
    // All answers are judged before any is written, so one bad answer leaves every request as it
    // was. Problems are listed under the request's ID, not the field's name.
    assertNoProblems(
      answered.flatMap(({ request, value }) => {
        const reason = problemWith(request, value, person.files);
        return reason ? [{ field: request.id, reason }] : [];
      }),
    );
    for (const { request, value } of answered) {
      Object.assign(request, { answer: value, status: "pending" });
    }
    // The user may answer in several calls. The payout only moves on when the last open request
    // has its answer.
    if (!payout.requests.some(isPending)) payout.status = "pending";
    payout.updatedAt = Date.now();
    return payoutJson(payout);
  });
}

/** Moves each pending payout ahead by one step. */
export function advancePayouts(person: RemitUser): boolean {
  let hasChanged = false;
  for (const payout of person.payouts) {
    // A payout that waits for documents stands still here until the answers set it back to
    // "pending".
    if (payout.status !== "pending") continue;
    hasChanged = true;
    payout.updatedAt = Date.now();
    payout.left -= 1;
    // The reference is assigned at the first step and kept through the later ones.
    payout.providerReference ||= newReference("P-");
    if (payout.left > 0) continue;
    // Requests hold a payout back only after its steps are used up. `left` is 0 by then, so once
    // they're answered the next call takes it to -1 and goes straight on to the end.
    if (payout.requests.some(isPending)) {
      payout.status = "awaiting_documents";
      continue;
    }
    for (const request of payout.requests) request.status = "approved";
    payout.status = payout.end;
    // The whole amount goes back, including the fee, because `tokens` contains both. The other
    // outcomes return nothing.
    if (payout.end === "failed") person.balance += payout.tokens;
  }
  return hasChanged;
}
