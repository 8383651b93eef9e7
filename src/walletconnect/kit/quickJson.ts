// Metro and Jest use this in place of @walletconnect/safe-json. It reads and writes messages in the same format, in
// which an integer too large for JavaScript is sent as "123n". The original's search for such integers takes time
// proportional to the square of their length, and also finds them inside strings, which makes the message unreadable.

/** An escaped character, a quotation mark, or a long integer. */
const PARTS = /\\.|"|(?<![\d.eE+-])\d{16,}(?![\d.eE])/g;

/** Replaces the integers that JavaScript would round. */
export function replaceLargeIntegers(json: string, replace: (digits: string) => string): string {
  let isText = false;
  return json.replace(PARTS, (part) => {
    if (part === '"') isText = !isText;
    const isNumber = !isText && /^\d/.test(part);
    return isNumber && !Number.isSafeInteger(Number(part)) ? replace(part) : part;
  });
}

const isMarkedBigInt = (value: unknown): value is string =>
  typeof value === "string" && /^\d+n$/.test(value);

/** If the string isn't JSON, it's returned unchanged. */
export function safeJsonParse(json: unknown): unknown {
  if (typeof json !== "string")
    throw new Error(`Cannot safe json parse value of type ${typeof json}`);
  try {
    return JSON.parse(
      replaceLargeIntegers(json, (digits) => `"${digits}n"`),
      (_, value: unknown) => (isMarkedBigInt(value) ? BigInt(value.slice(0, -1)) : value),
    );
  } catch {
    return json;
  }
}

export const safeJsonStringify = (value: unknown): string =>
  typeof value === "string"
    ? value
    : JSON.stringify(value, (_, member: unknown) =>
        typeof member === "bigint" ? `${member}n` : member,
      ) || "";
