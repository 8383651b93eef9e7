// The part of Protocol Buffers that Tron's transactions need: integers, bytes, and nested messages.
type Field = [number: number, value: bigint | Uint8Array];

function varint(value: bigint): number[] {
  const bytes: number[] = [];
  for (let rest = value; ; rest >>= 7n) {
    const part = Number(rest & 0x7fn);
    if (rest < 0x80n) return [...bytes, part];
    bytes.push(part | 0x80);
  }
}

/** Leaves out fields that are zero or empty, as Tron does. */
export const encode = (fields: Field[]): Uint8Array =>
  Uint8Array.from(
    fields.flatMap(([number, value]) => {
      if (typeof value === "bigint") {
        return value === 0n ? [] : [...varint(BigInt(number << 3)), ...varint(value)];
      }
      const head = [...varint(BigInt((number << 3) | 2)), ...varint(BigInt(value.length))];
      return value.length === 0 ? [] : [...head, ...value];
    }),
  );

/** Throws if the bytes aren't a valid message. */
export function decode(bytes: Uint8Array): Field[] {
  const fields: Field[] = [];
  let offset = 0;
  const readVarint = (): bigint => {
    let value = 0n;
    for (let shift = 0n; ; shift += 7n) {
      const byte = bytes[offset++];
      if (byte === undefined || shift > 63n) throw new Error("Not a message");
      value |= BigInt(byte & 0x7f) << shift;
      if (byte < 0x80) return value;
    }
  };
  while (offset < bytes.length) {
    const tag = Number(readVarint());
    if ((tag & 7) === 0) {
      fields.push([tag >> 3, readVarint()]);
    } else if ((tag & 7) === 2) {
      const length = Number(readVarint());
      if (offset + length > bytes.length) throw new Error("Not a message");
      fields.push([tag >> 3, bytes.slice(offset, offset + length)]);
      offset += length;
    } else throw new Error("Not a message");
  }
  return fields;
}
