// An account's trades with all services: commands that let tests create and count them.
import { z } from "zod";
import { isOwnedBy } from "../buy/orders";
import { ownerAt } from "../mainChain/schemas";
import { networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { coinChains } from "../thorchain/coins";
import { createPastTrades } from "../trades/past";

const pastSchema = z.strictObject({
  network: networkSchema,
  /** The account's address on the main chain. */
  account: z.string(),
  /** The account's Ethereum address, which is also used on BNB Smart Chain. */
  owner: z.string().regex(/^0x[0-9a-fA-F]{40}$/),
  /** The account's addresses on other chains. Orders through Thorchain use them in turn. */
  wallets: z.partialRecord(z.enum(coinChains), z.string()).default({}),
  days: z.number().positive().default(5),
});
const countSchema = z.strictObject({ network: networkSchema, account: z.string() });

export const trades = (context: ServiceContext) => ({
  /**
   * Gives the account orders of every kind in each status, and some rewards. Their statuses never change. The unpaid
   * purchase blocks new ones.
   */
  past(input: z.input<typeof pastSchema>) {
    const { days, owner, wallets, ...trader } = pastSchema.parse(input);
    const all = { ethereum: owner, bsc: owner, ...wallets };
    return createPastTrades(context, { ...trader, owner: owner.toLowerCase(), wallets: all }, days);
  },
  /** How many orders of each kind the account has. */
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
