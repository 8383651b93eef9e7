import { withAsciiDigits } from "@/base/amounts/asciiDigits";
import type { TextKey } from "@/i18n/keys";
import type { Registration } from "./poolCalls";

/** At least 8 letters, digits, and special characters, with at least one of each. */
const PASSWORD_PATTERN = /^(?=.*[A-Za-z])(?=.*\d)(?=.*[@$!%_#?&])[A-Za-z\d@$!%_#?&]{8,}$/;
const CODE_LENGTH = 6;

/** Accepts whatever the user types or pastes. */
export const verificationCodeIn = (text: string): string =>
  withAsciiDigits(text).replace(/\D/g, "").slice(0, CODE_LENGTH);

export const isRegistrationComplete = (form: Registration): boolean =>
  form.email.trim() !== "" &&
  form.verificationCode.length === CODE_LENGTH &&
  form.password !== "" &&
  form.confirmPassword !== "";

export function registrationProblem(
  form: Pick<Registration, "password" | "confirmPassword">,
): TextKey | undefined {
  if (!PASSWORD_PATTERN.test(form.password)) return "mining:errors.weakPassword";
  return form.password === form.confirmPassword ? undefined : "mining:errors.passwordMismatch";
}
