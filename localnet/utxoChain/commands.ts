import { z } from "zod";
import { networkSchema } from "../mainOrTest";
import type { UtxoLedger } from "./ledger";

const count = z.int().min(1).default(1);

const paySchema = z.strictObject({
  network: networkSchema,
  to: z.string(),
  /** The amount of each output, in the smallest unit. */
  amount: z.string().regex(/^[1-9]\d*$/),
  outputs: count,
  /** Whether the payment waits for the next block. */
  pending: z.boolean().default(false),
  /** Whether it's a miner's reward instead of a payment. */
  mined: z.boolean().default(false),
});
const pastSchema = z.strictObject({ network: networkSchema, of: z.string(), transfers: count });
const mineSchema = z.strictObject({
  network: networkSchema,
  blocks: count,
  /** Whether the blocks leave out the waiting transactions. */
  empty: z.boolean().default(false),
});
const changeSchema = z.strictObject({
  network: networkSchema,
  blockSeconds: z.number().positive().optional(),
  welcomeCoins: z.boolean().optional(),
});

/** Commands that let tests control a UTXO chain. */
export const utxoChainCommands = (ledgers: Record<"main" | "test", UtxoLedger>) => ({
  pay(input: z.input<typeof paySchema>) {
    const { network: name, amount, outputs, ...gift } = paySchema.parse(input);
    if (ledgers[name].rules.scriptOf(gift.to) === undefined) {
      throw new Error(`"${gift.to}" isn't an address on this network.`);
    }
    ledgers[name].give({ ...gift, amounts: Array<string>(outputs).fill(amount) });
  },
  /** Gives an address a history of received and sent payments. */
  past(input: z.input<typeof pastSchema>) {
    const { network: name, of, transfers } = pastSchema.parse(input);
    if (!ledgers[name].activityOf(of)) throw new Error(`"${of}" isn't an address on this network.`);
    ledgers[name].past(of, transfers);
  },
  mine(input: z.input<typeof mineSchema> = {}) {
    const { network: name, blocks, empty } = mineSchema.parse(input);
    ledgers[name].mine(blocks, empty);
  },
  /** Sets how fast blocks are made, and whether new addresses get test coins. */
  change(input: z.input<typeof changeSchema>) {
    const { network: name, ...change } = changeSchema.parse(input);
    ledgers[name].change(change);
  },
});
