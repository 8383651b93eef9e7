import { Reply } from "./service";

const plain = { "content-type": "text/plain; charset=utf-8" };

/** What everybody can see of a transaction, or of something else on a chain, as plain text. */
export function factsPage(facts: Record<string, unknown> | undefined, what = "transaction"): Reply {
  if (!facts) return new Reply(404, `The chain knows no such ${what}.`, plain);
  const lines = Object.entries(facts).map(([name, value]) => `${name.padEnd(12)} ${String(value)}`);
  return new Reply(200, lines.join("\n"), plain);
}

/** Undefined where an explorer has nothing to say: "none yet" for a block that will come. */
export type TransferFacts = {
  status: string;
  block: number | undefined;
  from: string;
  to: string;
  /** With the coin's symbol. */
  amount: string;
  fee: string;
};

export const transferPage = (id: string, facts: TransferFacts | undefined): Reply =>
  factsPage(
    facts && {
      Transaction: id,
      Status: facts.status,
      Block: facts.block ?? "none yet",
      Sender: facts.from,
      Recipient: facts.to,
      Amount: facts.amount,
      Fee: facts.fee,
    },
  );

/** Base units in whole coins. */
export function formatCoins(baseUnits: bigint, decimals: number, symbol: string): string {
  const digits = baseUnits.toString().padStart(decimals + 1, "0");
  const [whole, rest] = [digits.slice(0, -decimals), digits.slice(-decimals).replace(/0+$/, "")];
  return `${whole}${rest && `.${rest}`} ${symbol}`;
}
