// What comes from outside is rebuilt member by member before the app trusts it. A reader gives the value as our
// own type, or undefined when it is of another kind. (Zod would do the same, for half a megabyte of code: the
// bundler drops nothing of a package.)
import { bn } from "../amounts/decimal";
import type { SubUnits } from "../amounts/kelv";

export type Schema<T> = (value: unknown) => T | undefined;
/** What a reader gives. */
export type ReadBy<R> = R extends Schema<infer T> ? T : never;
type Fields = Record<string, Schema<unknown>>;
type Members<F> = { [K in keyof F]: ReadBy<F[K]> };

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const anything: Schema<unknown> = (value) => value ?? undefined;

export const text: Schema<string> = (value) => (typeof value === "string" ? value : undefined);

export const filledText: Schema<string> = (value) => text(value) || undefined;

export const textLike =
  (form: RegExp): Schema<string> =>
  (value) =>
    form.test(text(value) ?? "") ? text(value) : undefined;

export const flag: Schema<boolean> = (value) => (typeof value === "boolean" ? value : undefined);

export const number: Schema<number> = (value) =>
  Number.isFinite(value) ? (value as number) : undefined;

export const count: Schema<number> = (value) =>
  Number.isSafeInteger(value) && (value as number) >= 0 ? (value as number) : undefined;

export const positiveCount: Schema<number> = (value) => count(value) || undefined;

/** As it came: what takes the value judges it. */
export const textOrNumber: Schema<string | number> = (value) => text(value) ?? number(value);

/** An amount, sent as a number or as text: kept as decimal text. */
export const decimalText: Schema<string> = (value) => {
  const decimal = bn(typeof value === "number" ? value : text(value) || NaN);
  return decimal.isFinite() ? decimal.toFixed() : undefined;
};

export const subUnits: Schema<SubUnits> = (value) => {
  const amount = decimalText(value);
  return amount?.includes(".") ? undefined : (amount as SubUnits | undefined);
};

/** Seconds, milliseconds or a date text. */
export const time: Schema<number | string> = (value) => number(value) ?? filledText(value);

/** The readable entries. */
export const listOf =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(entry).filter((read) => read !== undefined) : undefined;

/** For services that write an empty list as null. */
export const listOrNull =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    listOf(entry)(value ?? []);

/** Every entry counts: one that can't be read, or too few of them, spoil the list. */
export const wholeListOf =
  <T>(entry: Schema<T>, least = 0): Schema<T[]> =>
  (value) => {
    const list = listOf(entry)(value);
    return list && list.length === (value as unknown[]).length && list.length >= least
      ? list
      : undefined;
  };

export const mapOf =
  <T>(entry: Schema<T>): Schema<Partial<Record<string, T>>> =>
  (value) =>
    isObject(value) ? readMembers(value, Object.keys(value), () => entry) : undefined;

const readMembers = <T>(
  value: Record<string, unknown>,
  names: readonly string[],
  readerOf: (name: string) => Schema<T> | undefined,
): Record<string, T> =>
  Object.fromEntries(
    names
      .map((name) => [name, readerOf(name)?.(value[name])] as const)
      .filter((member): member is [string, T] => member[1] !== undefined),
  );

/** An object: the members of `must` have to be there, those of `may` are left out when they can't be read. */
export const record =
  <M extends Fields, O extends Fields = Record<never, never>>(
    must: M,
    may?: O,
  ): Schema<Members<M> & Partial<Members<O>>> =>
  (value) => {
    if (!isObject(value)) return undefined;
    const fields: Fields = { ...may, ...must };
    const read = readMembers(value, Object.keys(fields), (name) => fields[name]);
    const isWhole = Object.keys(must).every((name) => name in read);
    return isWhole ? (read as Members<M> & Partial<Members<O>>) : undefined;
  };

/** An object of which no member has to be there. */
export const members = <F extends Fields>(fields: F) => record({}, fields);

/** The same as `record`, with all members that it doesn't name. */
export const looseRecord =
  <M extends Fields, O extends Fields = Record<never, never>>(must: M, may?: O) =>
  (value: unknown): (Members<M> & Partial<Members<O>> & Record<string, unknown>) | undefined => {
    const read = record(must, may)(value);
    const isOther = ([name]: [string, unknown]) => !(name in must) && !(name in (may ?? {}));
    return (
      read && { ...Object.fromEntries(Object.entries(value as object).filter(isOther)), ...read }
    );
  };

/** Hands a value on in another shape. */
export const mapped =
  <T, U>(reader: Schema<T>, change: (value: T) => U): Schema<U> =>
  (value) => {
    const read = reader(value);
    return read === undefined ? undefined : change(read);
  };
