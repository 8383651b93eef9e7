// The kit's own reading and writing of messages, in the form that its peers know: a whole number that JavaScript can't
// hold travels as "123n". Metro and Jest put this in place of @walletconnect/safe-json, whose search for such numbers
// takes time by the square of their digits, and also finds them within texts, which nobody can read afterwards.

/** An escaped sign, the beginning or end of a text, or a long whole number. */
const PARTS = /\\.|"|(?<![\d.eE+-])\d{16,}(?![\d.eE])/g;

function markBigInts(json: string): string {
  let isText = false;
  return json.replace(PARTS, (part) => {
    if (part === '"') isText = !isText;
    const isNumber = !isText && /^\d/.test(part);
    return isNumber && !Number.isSafeInteger(Number(part)) ? `"${part}n"` : part;
  });
}

const isMarkedBigInt = (value: unknown): value is string =>
  typeof value === "string" && /^\d+n$/.test(value);

/** A text that is no JSON stays what it is. */
export function safeJsonParse(json: unknown): unknown {
  if (typeof json !== "string")
    throw new Error(`Cannot safe json parse value of type ${typeof json}`);
  try {
    return JSON.parse(markBigInts(json), (_, value: unknown) =>
      isMarkedBigInt(value) ? BigInt(value.slice(0, -1)) : value,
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
