/** Pasted and autofilled numbers often include the calling code, which the forms also ask for separately. */
export function withoutDialCode(number: string, dialCode: string | undefined): string {
  const code = dialCode?.replace(/\D/g, "");
  const trimmed = number.trim();
  return code ? trimmed.replace(new RegExp(`^(\\+|00)${code}[\\s-]*`), "") : trimmed;
}
