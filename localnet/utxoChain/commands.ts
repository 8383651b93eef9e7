import { z } from "zod";
import { networkSchema } from "../mainOrTest";
import type { UtxoLedger } from "./ledger";

const count = z.int().min(1).default(1);

const paySchema = z.strictObject({
  network: networkSchema,
  to: z.string(),
  /** Of each output, in the smallest unit. */
  amount: z.string().regex(/^[1-9]\d*$/),
  outputs: count,
  /** It waits for the next block. */
  pending: z.boolean().default(false),
  /** A miner's reward in place of a payment. */
  mined: z.boolean().default(false),
});
const pastSchema = z.strictObject({ network: networkSchema, of: z.string(), transfers: count });
const mineSchema = z.strictObject({
  network: networkSchema,
  blocks: count,
  /** These blocks take no waiting transaction. */
  empty: z.boolean().default(false),
});
const changeSchema = z.strictObject({
  network: networkSchema,
  blockSeconds: z.number().positive().optional(),
  welcomeCoins: z.boolean().optional(),
});

/** What tests may order of a chain of outputs. */
export const utxoChainCommands = (ledgers: Record<"main" | "test", UtxoLedger>) => ({
  pay(input: z.input<typeof paySchema>) {
    const { network: name, amount, outputs, ...gift } = paySchema.parse(input);
    if (ledgers[name].rules.scriptOf(gift.to) === undefined) {
      throw new Error(`"${gift.to}" is no address of this network.`);
    }
    ledgers[name].give({ ...gift, amounts: Array<string>(outputs).fill(amount) });
  },
  /** Gives an address a history, received and sent. */
  past(input: z.input<typeof pastSchema>) {
    const { network: name, of, transfers } = pastSchema.parse(input);
    if (!ledgers[name].activityOf(of)) throw new Error(`"${of}" is no address of this network.`);
    ledgers[name].past(of, transfers);
  },
  mine(input: z.input<typeof mineSchema> = {}) {
    const { network: name, blocks, empty } = mineSchema.parse(input);
    ledgers[name].mine(blocks, empty);
  },
  /** How fast blocks come, and whether new addresses hold coins. */
  change(input: z.input<typeof changeSchema>) {
    const { network: name, ...change } = changeSchema.parse(input);
    ledgers[name].change(change);
  },
});
