// What an account has traded with all services together, as tests order and count it.
import { z } from "zod";
import { isOwnedBy } from "../buy/orders";
import { ownerAt } from "../mainChain/schemas";
import { networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { coinChains } from "../thorchain/coins";
import { createPastTrades } from "../trades/past";

const pastSchema = z.strictObject({
  network: networkSchema,
  /** On the main chain. */
  account: z.string(),
  /** The account's Ethereum wallet, which serves for BNB Smart Chain, too. */
  owner: z.string().regex(/^0x[0-9a-fA-F]{40}$/),
  /** Those on other chains: orders through Thorchain use them by turns. */
  wallets: z.partialRecord(z.enum(coinChains), z.string()).default({}),
  days: z.number().positive().default(5),
});
const countSchema = z.strictObject({ network: networkSchema, account: z.string() });

export const trades = (context: ServiceContext) => ({
  /**
   * Gives the account an order of every kind in each status, and rewards. They stay as they are; the unpaid purchase
   * holds up new ones.
   */
  past(input: z.input<typeof pastSchema>) {
    const { days, owner, wallets, ...trader } = pastSchema.parse(input);
    const all = { ethereum: owner, bsc: owner, ...wallets };
    return createPastTrades(context, { ...trader, owner: owner.toLowerCase(), wallets: all }, days);
  },
  /** How many orders of each kind the account has made. */
  count(input: z.input<typeof countSchema>) {
    const { network: net, account } = countSchema.parse(input);
    const ledger = context.mainChain(net);
    const owner = ownerAt(ledger, account);
    const isMine = (one: { network: string; account?: string }) =>
      one.network === net && one.account !== undefined && ownerAt(ledger, one.account) === owner;
    return {
      swap: context.swapOrders.all().filter(isMine).length,
      buy: context.buyOrders.all().filter((one) => one.network === net && isOwnedBy(one, owner))
        .length,
      thorchain: context.thorchainOrders.all().filter(isMine).length,
    };
  },
});
