// Compliance may request more information (an RFI) before a payout can continue.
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

/** The requests that are waiting for the user. */
export const openRFIs = ({ rfi_infos: all = [] }: BrelRemitPayoutRecord): BrelRemitRfiRecord[] =>
  all.filter((request) => statusOf(request) === "pending_check");

/** Whether the request is for a document. */
export const isFileRFI = ({ field }: BrelRemitRfiRecord): boolean =>
  field !== undefined && fieldType(field) === "file";

/** The field that the service describes, or a plain text field if it describes none. */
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

/** The answer to send. The user never types a fixed value, but it must be sent too. */
export function rfiAnswer(request: BrelRemitRfiRecord, answer = ""): string {
  const fixed = isFileRFI(request) || !request.field ? "" : fixedValue(request.field);
  return fixed || answer.trim();
}
