// What an account has traded with all services together, as tests order and count it.
import { z } from "zod";
import { isOwnedBy } from "../buy/orders";
import { ownerAt } from "../mainChain/forms";
import { network } from "../mainOrTest";
import type { Desk } from "../service";
import { coinChains } from "../thorchain/coins";
import { givePast } from "../trades/past";

const pastOrder = z.strictObject({
  network,
  /** On the main chain. */
  account: z.string(),
  /** The account's Ethereum wallet, which serves for BNB Smart Chain, too. */
  owner: z.string().regex(/^0x[0-9a-fA-F]{40}$/),
  /** Those on other chains: orders through Thorchain use them by turns. */
  wallets: z.partialRecord(z.enum(coinChains), z.string()).default({}),
  days: z.number().positive().default(5),
});
const countOrder = z.strictObject({ network, account: z.string() });

export const trades = (desk: Desk) => ({
  /**
   * Gives the account an order of every kind in each status, and rewards. They stay as they are; the unpaid purchase
   * holds up new ones.
   */
  past(order: z.input<typeof pastOrder>) {
    const { days, owner, wallets, ...trader } = pastOrder.parse(order);
    const all = { ethereum: owner, bsc: owner, ...wallets };
    return givePast(desk, { ...trader, owner: owner.toLowerCase(), wallets: all }, days);
  },
  /** How many orders of each kind the account has made. */
  count(order: z.input<typeof countOrder>) {
    const { network: net, account } = countOrder.parse(order);
    const ledger = desk.mainChain(net);
    const owner = ownerAt(ledger, account);
    const isMine = (one: { network: string; account?: string }) =>
      one.network === net && one.account !== undefined && ownerAt(ledger, one.account) === owner;
    return {
      swap: desk.swapOrders.all().filter(isMine).length,
      buy: desk.buyOrders.all().filter((one) => one.network === net && isOwnedBy(one, owner))
        .length,
      thorchain: desk.thorchainOrders.all().filter(isMine).length,
    };
  },
});
