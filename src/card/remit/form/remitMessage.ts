// Messages about a rejected form: one for each field, and a banner for the whole form.
import type { TextKey, TextValues, Translate } from "@/i18n/keys";
import {
  brelRemitFailure,
  type BrelRemitFieldRecord,
  type BrelRemitRefusal,
} from "../../client/remitCalls";

export type RemitMessage = {
  key: TextKey;
  params?: TextValues;
  /** The service's own message, shown instead of the key's translation. */
  text?: string;
};

/** By field name. */
export type RemitErrors = Readonly<Partial<Record<string, RemitMessage>>>;

export const remitErrorText = (t: Translate, { key, params, text }: RemitMessage): string =>
  text ?? t(key, params);

/** Banners always use the app's own translations. */
export const remitBannerText = (t: Translate, { key, params }: RemitMessage): string =>
  t(key, params);

/** Why the service rejected individual fields. */
export function serverFieldErrors(error: unknown): RemitErrors {
  const { fields = [] } = brelRemitFailure(error);
  return Object.fromEntries(
    fields.map(({ field, reason }): [string, RemitMessage] => [
      field,
      { key: "remit:validation.serverRefused", ...(reason.trim() && { text: reason }) },
    ]),
  );
}

const fieldErrorText = ({ field, reason }: BrelRemitRefusal) => `${field} ${reason}`.trim();

/** `shown`: the fields on the page, which show their own errors. */
export function remitBanner(
  error: unknown,
  shown: readonly BrelRemitFieldRecord[] = [],
): RemitMessage {
  const { status, detail, fields = [] } = brelRemitFailure(error);
  if (status === 503) return { key: "remit:errors.disabled" };
  if (status === 409) return { key: "remit:errors.intentProcessing" };
  if (fields.length === 0) return { key: "remit:errors.request", params: { detail } };
  const hidden = fields.filter(
    ({ field }) => !shown.some(({ field_name: name }) => name === field),
  );
  return hidden.length > 0
    ? {
        key: "remit:errors.refusedHidden",
        params: { detail: hidden.map(fieldErrorText).join("; ") },
      }
    : { key: "remit:errors.fixMarked" };
}

/** The banner text for a failed request. */
export const remitFailureText = (t: Translate, error: unknown): string =>
  remitBannerText(t, remitBanner(error));
