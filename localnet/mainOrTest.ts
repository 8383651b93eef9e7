// Most services have a mainnet side and a testnet side, each with its own data.
import { z } from "zod";
import type { Call } from "./service";

export type Network = "main" | "test";

/** The network that a test's command is for. */
export const networkSchema = z.enum(["main", "test"]).default("main");

/** The network named in a call's path. */
export const networkOf = ({ params }: Pick<Call, "params">): Network =>
  params.network === "main" ? "main" : "test";
