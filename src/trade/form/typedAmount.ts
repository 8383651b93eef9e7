/** The user types one of the two amounts, and the other follows from it. */
export type TypedAmount = { source: "pay" | "receive"; value: string };
export const NOTHING_TYPED: TypedAmount = { source: "pay", value: "" };
