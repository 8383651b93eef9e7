// Readers for members of the node's answers.
import * as z from "zod/mini";
import { catch as orElse } from "zod/mini";
import { bn } from "@/app/base/amounts/decimal";
import type { SubUnits } from "@/app/base/amounts/kelv";

const decimal = z
  .union([z.string(), z.number()])
  .check(z.refine((value) => value !== "" && bn(value).isFinite(), "no number"));

const amount = z.pipe(
  decimal.check(z.refine((value) => bn(value).isInteger(), "no whole number")),
  z.transform((value) => bn(value).toFixed() as SubUnits),
);

// Screens can do without any one of these: what is of the wrong kind counts as missing.
export const amountOrNone = orElse(z.optional(amount), undefined);
export const decimalOrNone = orElse(
  z.optional(
    z.pipe(
      decimal,
      z.transform((value) => bn(value).toFixed()),
    ),
  ),
  undefined,
);
export const countOrNone = orElse(z.optional(z.number()), undefined);
export const textOrNone = orElse(z.optional(z.string()), undefined);
export const flag = orElse(z.boolean(), false);
/** Seconds, milliseconds or a date text. */
export const timeOrNone = orElse(z.optional(z.union([z.number(), z.string()])), undefined);

/** The readable entries of a list; the node writes an empty list as null. */
export const listOf = <T>(entry: z.ZodMiniType<T>) =>
  z.pipe(
    z.nullish(z.array(z.unknown())),
    z.transform((list): T[] =>
      (list ?? []).flatMap((item) => {
        const read = entry.safeParse(item);
        return read.success ? [read.data] : [];
      }),
    ),
  );
