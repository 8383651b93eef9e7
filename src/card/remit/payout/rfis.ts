// Before a payout goes on, compliance may want to know more.
import type { TextKey } from "@/i18n/keys";
import type {
  BrelRemitFieldRecord,
  BrelRemitPayoutRecord,
  BrelRemitRfiRecord,
} from "../../client/remitCalls";
import { fieldType, fixedValue } from "../form/remitFields";
import type { RemitMessage } from "../form/remitMessage";
import { validateRemitField } from "../form/remitValidation";

const STATUS_KEY: Partial<Record<string, TextKey>> = {
  pending_check: "remit:rfi.status.pendingCheck",
  pending: "remit:rfi.status.pending",
  approved: "remit:rfi.status.approved",
  rejected: "remit:rfi.status.rejected",
};

const statusOf = ({ status = "" }: BrelRemitRfiRecord) => status.trim().toLowerCase();

export const rfiStatusKey = (request: BrelRemitRfiRecord): TextKey | undefined =>
  STATUS_KEY[statusOf(request)];

/** Those that wait for the user. */
export const openRFIs = ({ rfi_infos: all = [] }: BrelRemitPayoutRecord): BrelRemitRfiRecord[] =>
  all.filter((request) => statusOf(request) === "pending_check");

/** It wants a document. */
export const isFileRFI = ({ field }: BrelRemitRfiRecord): boolean =>
  field !== undefined && fieldType(field) === "file";

/** The described field, or a plain one for a request that only says what it wants. */
export const rfiField = ({
  rfi_id: id,
  customer_type: party,
  field,
}: BrelRemitRfiRecord): BrelRemitFieldRecord =>
  field ?? {
    field_name: id,
    field_title: id,
    field_type: "input",
    field_user_type: party,
    required: true,
  };

export function validateRFIAnswer(
  request: BrelRemitRfiRecord,
  answer: string,
  language: string,
): RemitMessage | undefined {
  if (isFileRFI(request)) {
    return answer.trim() ? undefined : { key: "remit:validation.uploadFirst" };
  }
  return validateRemitField(rfiField(request), answer, new Date(), language);
}

/** What is sent. A fixed value is never typed, yet it is the answer. */
export function rfiAnswer(request: BrelRemitRfiRecord, answer = ""): string {
  const fixed = isFileRFI(request) || !request.field ? "" : fixedValue(request.field);
  return fixed || answer.trim();
}
