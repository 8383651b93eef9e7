// Data from outside is rebuilt field by field before the app trusts it. A schema returns the value as our own type, or
// undefined if it doesn't match. (Zod would do the same, but with half a megabyte of code, since the bundler doesn't
// drop unused parts of a package.)
import { bn } from "../amounts/decimal";
import type { SubUnits } from "../amounts/kelv";

export type Schema<T> = (value: unknown) => T | undefined;
/** The type that a schema returns. */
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

/** The code that uses the value has to check it. */
export const textOrNumber: Schema<string | number> = (value) => text(value) ?? number(value);

/** An amount, sent as a number or a string. Returned as a decimal string. */
export const decimalText: Schema<string> = (value) => {
  const decimal = bn(typeof value === "number" ? value : text(value) || NaN);
  return decimal.isFinite() ? decimal.toFixed() : undefined;
};

export const subUnits: Schema<SubUnits> = (value) => {
  const amount = decimalText(value);
  return amount?.includes(".") ? undefined : (amount as SubUnits | undefined);
};

/** Seconds, milliseconds, or a date string. */
export const time: Schema<number | string> = (value) => number(value) ?? nonEmptyText(value);

/** Leaves out entries that don't match. */
export const listOf =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    Array.isArray(value) ? value.map(entry).filter((parsed) => parsed !== undefined) : undefined;

/** For services that send an empty list as null. */
export const nullableListOf =
  <T>(entry: Schema<T>): Schema<T[]> =>
  (value) =>
    listOf(entry)(value ?? []);

/** Rejects the entire list if an entry doesn't match, or if there are too few. */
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

/** An object. The fields in `required` must be there. Those in `optional` are left out if they don't match. */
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

/** An object whose fields are all optional. */
export const partialRecord = <F extends Fields>(fields: F) => record({}, fields);

/** Like `record`, but keeps all other fields as well. */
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

/** Converts the value after checking it. */
export const mapped =
  <T, U>(schema: Schema<T>, change: (value: T) => U): Schema<U> =>
  (value) => {
    const parsed = schema(value);
    return parsed === undefined ? undefined : change(parsed);
  };
