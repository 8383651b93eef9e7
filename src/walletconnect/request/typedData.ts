// Reads data that is signed by its types (EIP-712). What the types name is read into the very values that get signed,
// and shown from them; members that they don't name are neither.
import { getTypesForEIP712Domain } from "viem";
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";

export type ShownField = { name: string; value?: string; fields?: ShownField[] };

type TypedData = {
  domain: Record<string, unknown>;
  types: Record<string, { name: string; type: string }[]>;
  primaryType: string;
  message: Record<string, unknown>;
};

export type ReadTypedData = { data: TypedData; domain: ShownField[]; message: ShownField[] };

type Value = { value: unknown; shown: Omit<ShownField, "name"> };
type Members = Record<string, unknown>;

const DOMAIN = "EIP712Domain";

const isMembers = (value: unknown): value is Members =>
  typeof value === "object" && value !== null && !Array.isArray(value);

const plain = (value: unknown): Value => ({ value, shown: { value: String(value) } });

/** Decimal or hexadecimal. A number that JSON has rounded is nobody's amount. */
function wholeNumber(value: unknown): bigint | undefined {
  if (typeof value === "number") return Number.isSafeInteger(value) ? BigInt(value) : undefined;
  if (typeof value !== "string" || !/^(-?\d+|0x[0-9a-f]+)$/i.test(value)) return undefined;
  return BigInt(value);
}

function readAtom(type: string, value: unknown): Value | undefined {
  if (type === "string") return typeof value === "string" ? plain(value) : undefined;
  if (type === "bool") return typeof value === "boolean" ? plain(value) : undefined;
  if (type === "address") {
    const isAddress = typeof value === "string" && isEvmAddress(value);
    return isAddress ? plain(withEvmChecksum(value)) : undefined;
  }
  if (/^u?int\d*$/.test(type)) {
    const number = wholeNumber(value);
    return number === undefined ? undefined : plain(number);
  }
  const length = /^bytes(\d*)$/.exec(type)?.[1];
  if (length === undefined || typeof value !== "string") return undefined;
  const isWhole = /^0x([0-9a-fA-F]{2})*$/.test(value);
  return isWhole && (!length || value.length === 2 + 2 * Number(length)) ? plain(value) : undefined;
}

function readValue(types: TypedData["types"], type: string, value: unknown, path: string): Value {
  const list = /^(.+)\[(\d*)\]$/.exec(type);
  if (list) {
    const [, inner = "", length] = list;
    if (!Array.isArray(value) || (length && value.length !== Number(length))) {
      throw new Error(`"${path}" is no ${type}`);
    }
    const items = value.map((item, at) => readValue(types, inner, item, `${path}[${at}]`));
    return {
      value: items.map((item) => item.value),
      shown: { fields: items.map(({ shown }, at) => ({ name: String(at + 1), ...shown })) },
    };
  }
  if (Object.hasOwn(types, type)) {
    const { values, fields } = readMembers(types, type, value, path);
    return { value: values, shown: { fields } };
  }
  const atom = readAtom(type, value);
  if (!atom) throw new Error(`"${path}" is no ${type}`);
  return atom;
}

function readMembers(types: TypedData["types"], type: string, value: unknown, path: string) {
  if (!isMembers(value)) throw new Error(`"${path}" is no ${type}`);
  const members = types[type]!.map(({ name, type: inner }) => {
    const given = Object.hasOwn(value, name) ? value[name] : undefined;
    return { name, ...readValue(types, inner, given, path ? `${path}.${name}` : name) };
  });
  return {
    values: Object.fromEntries(members.map((member) => [member.name, member.value])),
    fields: members.map(({ name, shown }): ShownField => ({ name, ...shown })),
  };
}

function readTypes(given: unknown, domain: Members): TypedData["types"] {
  if (!isMembers(given)) throw new Error("The data has no types");
  const types = Object.entries(given).map(([name, members]) => {
    const isList = Array.isArray(members) && members.every(isMembers);
    if (!isList) throw new Error(`The type "${name}" can't be read`);
    return [name, members.map((one) => ({ name: String(one.name), type: String(one.type) }))];
  });
  return { [DOMAIN]: getTypesForEIP712Domain({ domain }), ...Object.fromEntries(types) };
}

/** Throws with the reason when the text is no such data, or is meant for another chain. */
export function readTypedData(text: unknown, chainId: number): ReadTypedData {
  if (typeof text !== "string") throw new Error("The data is no JSON text");
  const given: unknown = JSON.parse(text);
  if (!isMembers(given)) throw new Error("The data can't be read");
  const { primaryType, message, domain: givenDomain = {} } = given;
  if (!isMembers(givenDomain)) throw new Error("The data has no readable domain");
  const types = readTypes(given.types, givenDomain);
  if (typeof primaryType !== "string" || !Object.hasOwn(types, primaryType)) {
    throw new Error("The data doesn't say what it is");
  }
  // Also where the types leave it out: whoever writes it means it.
  if (givenDomain.chainId != null && wholeNumber(givenDomain.chainId) !== BigInt(chainId)) {
    throw new Error("The data is meant for another chain");
  }
  const domain = readMembers(types, DOMAIN, givenDomain, "domain");
  const content = readMembers(types, primaryType, message, "");
  return {
    data: { domain: domain.values, types, primaryType, message: content.values },
    domain: domain.fields,
    message: content.fields,
  };
}
