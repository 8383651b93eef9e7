// How the card service receives and sends dollar tokens on the main chain.
import { randomBytes } from "node:crypto";
import { ownerAt } from "../mainChain/schemas";
import { dolvOf } from "../mainChain/tokens";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";

/**
 * One transaction's payment to an address, in cents. While isInBlock is false the payment has been
 * seen but must not be credited yet.
 */
export type Deposit = { txid: string; amount: number; isInBlock: boolean; at: number };

export type CardChain = ReturnType<typeof createCardChain>;

export function createCardChain(
  { mainChain }: Pick<ServiceContext, "mainChain">,
  network: Network,
) {
  const ledger = mainChain(network);
  const { identifier } = dolvOf(network);
  return {
    identifier,
    newAddress: () => ledger.serviceAddress(`card:${randomBytes(16).toString("hex")}`),
    // An unreadable address makes ownerAt throw. Turning that into false lets each caller answer
    // with its own status.
    isAddress: (text: string): boolean => {
      try {
        return Boolean(ownerAt(ledger, text));
      } catch {
        return false;
      }
    },
    /** Deposits of dollar tokens, oldest first. Amounts are in cents. */
    depositsTo: (address: string): Deposit[] =>
      ledger.historyOf(address).flatMap(({ txid, outputs, height, timestamp }) => {
        // A transaction can also pay other owners or carry other assets, so only outputs that
        // match both are added up. Two matching outputs of 300 and 200 make one deposit of 500.
        const mine = outputs.filter(
          ({ owner, asset }) => owner === address && asset === identifier,
        );
        const amount = mine.reduce((sum, coin) => sum + Number(coin.amount), 0);
        return amount > 0 ? [{ txid, amount, isInBlock: height !== undefined, at: timestamp }] : [];
      }),
    // An invalid address throws here, so callers check it with isAddress when they accept it, long
    // before they pay.
    pay: (to: string, cents: number): string =>
      ledger.issue({
        kind: "transfer",
        nonce: randomBytes(16).toString("hex"),
        from: ledger.serviceAddress("card"),
        token: identifier,
        outputs: [{ to: ownerAt(ledger, to), asset: identifier, amount: String(cents) }],
      }).txid,
  };
}
