import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import type { TextKey } from "@/i18n/keys";

type ErrorKey = TextKey & `mining:errors.${string}`;

const hasNoResponse = (error: unknown) => error instanceof HttpError && !error.response;

function messageIn(error: unknown): string {
  const { error: inner, message } = fieldsOf(
    error instanceof HttpError ? error.response?.data : undefined,
  );
  const text = fieldsOf(inner).message ?? message;
  return typeof text === "string" ? text : "";
}

/** Most of the pool's errors differ only in their message. The first match wins. */
const ERROR_PATTERNS: readonly [RegExp, ErrorKey][] = [
  [/already/i, "mining:errors.emailTaken"],
  [/verification|code/i, "mining:errors.invalidCode"],
  [/wrong\s+email|invalid\s+credential|email\s+or\s+password/i, "mining:errors.invalidCredentials"],
  [/required|invalid\s+input|missing/i, "mining:errors.requiredField"],
  [/password/i, "mining:errors.weakPassword"],
];

/** The message for a failed login or registration. */
export function mapApiErrorToI18nKey(error: unknown): ErrorKey {
  if (hasNoResponse(error)) return "mining:errors.network";
  const status = error instanceof HttpError ? error.status : undefined;
  if (status === 401) return "mining:errors.invalidCredentials";
  if (status === 409) return "mining:errors.emailTaken";
  const message = messageIn(error);
  return ERROR_PATTERNS.find(([pattern]) => pattern.test(message))?.[1] ?? "mining:errors.generic";
}

/**
 * The message if a profile can't be saved. Here, a conflict is about the profile's name, not about an email address.
 */
export function profileErrorKey(error: unknown): ErrorKey {
  if (error instanceof HttpError && error.status === 401) return "mining:errors.sessionExpired";
  const key = mapApiErrorToI18nKey(error);
  return key === "mining:errors.network" || key === "mining:errors.requiredField"
    ? key
    : "mining:errors.generic";
}

export const loadErrorKey = (error: unknown): ErrorKey =>
  hasNoResponse(error) ? "mining:errors.network" : "mining:errors.generic";
