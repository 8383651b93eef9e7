// Most services have a main and a test side, each with books of its own.
import { z } from "zod";
import type { Call } from "./service";

export type Network = "main" | "test";

/** Of an order that a test gives. */
export const networkSchema = z.enum(["main", "test"]).default("main");

/** Of a call whose path names it. */
export const networkOf = ({ params }: Pick<Call, "params">): Network =>
  params.network === "main" ? "main" : "test";
