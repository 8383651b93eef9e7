import { z } from "zod";
import { network } from "../mainOrTest";
import type { OutputLedger } from "./ledger";

const count = z.int().min(1).default(1);

const payOrder = z.strictObject({
  network,
  to: z.string(),
  /** Of each output, in the smallest unit. */
  amount: z.string().regex(/^[1-9]\d*$/),
  outputs: count,
  /** It waits for the next block. */
  pending: z.boolean().default(false),
  /** A miner's reward in place of a payment. */
  mined: z.boolean().default(false),
});
const pastOrder = z.strictObject({ network, of: z.string(), transfers: count });
const mineOrder = z.strictObject({
  network,
  blocks: count,
  /** These blocks take no waiting transaction. */
  empty: z.boolean().default(false),
});
const changeOrder = z.strictObject({
  network,
  blockSeconds: z.number().positive().optional(),
  welcomeCoins: z.boolean().optional(),
});

/** What tests may order of a chain of outputs. */
export const outputChainCommands = (ledgers: Record<"main" | "test", OutputLedger>) => ({
  pay(order: z.input<typeof payOrder>) {
    const { network: name, amount, outputs, ...gift } = payOrder.parse(order);
    if (ledgers[name].rules.scriptOf(gift.to) === undefined) {
      throw new Error(`"${gift.to}" is no address of this network.`);
    }
    ledgers[name].give({ ...gift, amounts: Array<string>(outputs).fill(amount) });
  },
  /** Gives an address a history, received and sent. */
  past(order: z.input<typeof pastOrder>) {
    const { network: name, of, transfers } = pastOrder.parse(order);
    if (!ledgers[name].look(of)) throw new Error(`"${of}" is no address of this network.`);
    ledgers[name].past(of, transfers);
  },
  mine(order: z.input<typeof mineOrder> = {}) {
    const { network: name, blocks, empty } = mineOrder.parse(order);
    ledgers[name].mine(blocks, empty);
  },
  /** How fast blocks come, and whether new addresses hold coins. */
  change(order: z.input<typeof changeOrder>) {
    const { network: name, ...change } = changeOrder.parse(order);
    ledgers[name].change(change);
  },
});
