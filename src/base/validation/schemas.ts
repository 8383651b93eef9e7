// What comes from outside is rebuilt member by member before the app trusts it. A reader gives the value as our
// own type, or undefined when it is of another kind. (Zod would do the same, for half a megabyte of code: the
// bundler drops nothing of a package.)
import { bn } from "../amounts/decimal";
import type { SubUnits } from "../amounts/kelv";

export type Schema<T> = (value: unknown) => T | undefined;
/** What a reader gives. */
export type Infer<R> = R extends Schema<infer T> ? T : never;
type Fields = Record<string, Schema<unknown>>;
type Members<F> = { [K in keyof F]: Infer<F[K]> };

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const anything: Schema<unknown> = (value) => value ?? undefined;

export const text: Schema<string> = (value) => (typeof value === "string" ? value : undefined);

export const nonEmptyText: Schema<string> = (value) => text(value) || undefined;

export const textMatching =
  (pattern: RegExp): Schema<string> =>
  (value) =>
    pattern.test(text(value) ?? "") ? text(value) : undefined;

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
export const time: Schema<number | string> = (value) => number(value) ?? nonEmptyText(value);

/** The readable entries. */
export const listOf =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(entry).filter((parsed) => parsed !== undefined) : undefined;

/** For services that write an empty list as null. */
export const nullableListOf =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    listOf(entry)(value ?? []);

/** Every entry counts: one that can't be read, or too few of them, spoil the list. */
export const strictListOf =
  <T>(entry: Schema<T>, minLength = 0): Schema<T[]> =>
  (value) => {
    const list = listOf(entry)(value);
    return list && list.length === (value as unknown[]).length && list.length >= minLength
      ? list
      : undefined;
  };

export const mapOf =
  <T>(entry: Schema<T>): Schema<Partial<Record<string, T>>> =>
  (value) =>
    isObject(value) ? parseFields(value, Object.keys(value), () => entry) : undefined;

const parseFields = <T>(
  value: Record<string, unknown>,
  names: readonly string[],
  schemaOf: (name: string) => Schema<T> | undefined,
): Record<string, T> =>
  Object.fromEntries(
    names
      .map((name) => [name, schemaOf(name)?.(value[name])] as const)
      .filter((member): member is [string, T] => member[1] !== undefined),
  );

/** An object: the members of `required` have to be there, those of `optional` are left out when they can't be read. */
export const record =
  <M extends Fields, O extends Fields = Record<never, never>>(
    required: M,
    optional?: O,
  ): Schema<Members<M> & Partial<Members<O>>> =>
  (value) => {
    if (!isObject(value)) return undefined;
    const fields: Fields = { ...optional, ...required };
    const parsed = parseFields(value, Object.keys(fields), (name) => fields[name]);
    const isComplete = Object.keys(required).every((name) => name in parsed);
    return isComplete ? (parsed as Members<M> & Partial<Members<O>>) : undefined;
  };

/** An object of which no member has to be there. */
export const partialRecord = <F extends Fields>(fields: F) => record({}, fields);

/** The same as `record`, with all members that it doesn't name. */
export const looseRecord =
  <M extends Fields, O extends Fields = Record<never, never>>(required: M, optional?: O) =>
  (value: unknown): (Members<M> & Partial<Members<O>> & Record<string, unknown>) | undefined => {
    const parsed = record(required, optional)(value);
    const isOther = ([name]: [string, unknown]) =>
      !(name in required) && !(name in (optional ?? {}));
    return (
      parsed && {
        ...Object.fromEntries(Object.entries(value as object).filter(isOther)),
        ...parsed,
      }
    );
  };

/** Hands a value on in another shape. */
export const mapped =
  <T, U>(schema: Schema<T>, change: (value: T) => U): Schema<U> =>
  (value) => {
    const parsed = schema(value);
    return parsed === undefined ? undefined : change(parsed);
  };
