// What is paid out to somebody abroad, and what compliance wants to know before.
import { randomInt, randomUUID } from "node:crypto";
import { z } from "zod";
import { iso, money } from "../book";
import { refuse } from "../people";
import { readUpload } from "../uploads";
import type { Payout, RemitIntent, RemitUser, Request } from "./book";
import { refuseFields, shown } from "./forms";
import type { Field } from "./offers";
import type { RemitDesk } from "./remittance";

const STEPS = 3;
const MOST_BYTES = 2 * 1024 * 1024;
export const STATUSES = [
  "pending",
  "awaiting_documents",
  "completed",
  "failed",
  "unknown",
  "vendor_failed",
];

/** By the recipient's last name. */
const ENDS: Partial<Record<string, string>> = {
  fail: "failed",
  unknown: "unknown",
  review: "vendor_failed",
};

const answers = z.strictObject({
  items: z.array(z.strictObject({ rfi_id: z.string(), value: z.string() })),
});

const asked = (members: Partial<Field>): Field => ({
  field_name: "answer",
  field_type: "input",
  field_user_type: "sender",
  required: true,
  on: [],
  ...members,
});

const reference = (start: string) => `${start}${String(randomInt(1e9)).padStart(9, "0")}`;

export const newRequest = (reason: string, party: string, field?: Field): Request => ({
  // Where a request has no field, people read this.
  id: reference("Q-"),
  status: "pending_check",
  reason,
  party,
  field,
});

const documents = (): Request[] => [
  newRequest(
    "Please send a photo of your document.",
    "sender",
    asked({ field_name: "document", field_title: "Document", field_type: "file" }),
  ),
  newRequest(
    "Where does the money come from?",
    "sender",
    asked({ field_name: "source", field_title: "Source of the money", min_len: 4 }),
  ),
  newRequest(
    "",
    "receiver",
    asked({ field_name: "consent", field_title: "Consent", fixed_value: " I agree " }),
  ),
  newRequest("How do you know the recipient?", "receiver"),
];

type Paid = Pick<RemitIntent, "corridor" | "fields" | "receiverGets" | "tokens" | "fee" | "rate">;

export function newPayout(intent: Paid): Payout {
  const course = (intent.fields.receiverLastName ?? "").toLowerCase();
  const now = Date.now();
  return {
    id: randomUUID(),
    status: "pending",
    end: ENDS[course] ?? "completed",
    left: STEPS,
    currency: intent.corridor.split("/")[0] ?? "",
    receiverGets: intent.receiverGets,
    tokens: intent.tokens,
    fee: intent.fee,
    rate: intent.rate,
    reference: reference("RM"),
    providerReference: "",
    bySupport: false,
    createdAt: now,
    updatedAt: now,
    requests: course === "documents" ? documents() : [],
  };
}

const isOver = (status: string) => status === "completed" || status === "failed";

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
    field: field && shown(field),
  })),
});

const waits = ({ status }: Request) => status === "pending_check";

function faultOf({ field }: Request, value: string, files: string[]): string | undefined {
  const fixed = field?.fixed_value?.trim();
  if (!value) return "The answer is missing";
  if (field?.field_type === "file") return files.includes(value) ? undefined : "No such document";
  if (fixed) return value === fixed ? undefined : "This is not what was asked for";
  return value.length < (field?.min_len ?? 0) ? "Please tell more" : undefined;
}

export function payouts({ own }: RemitDesk) {
  const payoutOf = ({ payouts: all }: RemitUser, id = "") =>
    all.find((payout) => payout.id === decodeURIComponent(id)) ??
    refuse(404, "There is no such payout.");

  own("GET /remit/payouts", ({ person }, { query }) => {
    const status = query.get("status");
    const [page, size] = [Number(query.get("page") ?? 1), Number(query.get("page_size") ?? 20)];
    const found = person.payouts.filter((payout) => !status || payout.status === status);
    return {
      items: found.slice((page - 1) * size, page * size).map(payoutJson),
      page,
      total_pages: Math.ceil(found.length / size),
    };
  });
  own("GET /remit/payouts/:id", ({ person }, { params }) =>
    payoutJson(payoutOf(person, params.id)),
  );
  own("POST /remit/payouts/:id/rfi/files", async ({ person }, call) => {
    payoutOf(person, call.params.id);
    await (await readUpload(call, MOST_BYTES)).photo("file");
    const fileId = randomUUID();
    person.files.push(fileId);
    return { file_id: fileId };
  });
  own("POST /remit/payouts/:id/rfi", ({ person }, { params, body }) => {
    const payout = payoutOf(person, params.id);
    const { items } = answers.parse(body);
    const open = payout.requests.filter(waits);
    const given = items.map(({ rfi_id: id, value }) => ({
      request: open.find((request) => request.id === id) ?? refuse(404, "Nobody asks for that."),
      value: value.trim(),
    }));
    refuseFields(
      given.flatMap(({ request, value }) => {
        const reason = faultOf(request, value, person.files);
        return reason ? [{ field: request.id, reason }] : [];
      }),
    );
    for (const { request, value } of given) {
      Object.assign(request, { answer: value, status: "pending" });
    }
    if (!payout.requests.some(waits)) payout.status = "pending";
    payout.updatedAt = Date.now();
    return payoutJson(payout);
  });
}

/** One step of each payout. */
export function takePayoutsFurther(person: RemitUser): boolean {
  let hasChanged = false;
  for (const payout of person.payouts) {
    if (payout.status !== "pending") continue;
    hasChanged = true;
    payout.updatedAt = Date.now();
    payout.left -= 1;
    payout.providerReference ||= reference("P-");
    if (payout.left > 0) continue;
    if (payout.requests.some(waits)) {
      payout.status = "awaiting_documents";
      continue;
    }
    for (const request of payout.requests) request.status = "approved";
    payout.status = payout.end;
    if (payout.end === "failed") person.balance += payout.tokens;
  }
  return hasChanged;
}
