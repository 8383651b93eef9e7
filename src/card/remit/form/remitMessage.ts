// What is said of a refused form: one line for each field, and one for all of it.
import type { TextKey, TextValues, Translate } from "@/i18n/keys";
import {
  brelRemitFailure,
  type BrelRemitFieldRecord,
  type BrelRemitRefusal,
} from "../../client/remitCalls";

export type RemitMessage = {
  key: TextKey;
  params?: TextValues;
  /** The service's own words, in place of those of the key. */
  text?: string;
};

/** By field name. */
export type RemitErrors = Readonly<Partial<Record<string, RemitMessage>>>;

export const remitErrorText = (t: Translate, { key, params, text }: RemitMessage): string =>
  text ?? t(key, params);

/** A banner always speaks the app's own words. */
export const remitBannerText = (t: Translate, { key, params }: RemitMessage): string =>
  t(key, params);

/** What the service has against single fields. */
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

/** `shown`: the fields below which refusals stand already. */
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

/** What went wrong with a call, for a banner. */
export const remitFailureText = (t: Translate, error: unknown): string =>
  remitBannerText(t, remitBanner(error));
