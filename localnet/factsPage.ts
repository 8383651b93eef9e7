import { Reply } from "./service";

const plain = { "content-type": "text/plain; charset=utf-8" };

/** A plain-text page with what a block explorer shows about a transaction or something else on a chain. */
export function factsPage(facts: Record<string, unknown> | undefined, what = "transaction"): Reply {
  if (!facts) return new Reply(404, `There's no such ${what} on this chain.`, plain);
  const lines = Object.entries(facts).map(([name, value]) => `${name.padEnd(12)} ${String(value)}`);
  return new Reply(200, lines.join("\n"), plain);
}

/** The details of a transfer. `block` is undefined until it's mined. */
export type TransferFacts = {
  status: string;
  block: number | undefined;
  from: string;
  to: string;
  /** Including the coin's symbol. */
  amount: string;
  fee: string;
};

export const transferPage = (id: string, facts: TransferFacts | undefined): Reply =>
  factsPage(
    facts && {
      Transaction: id,
      Status: facts.status,
      Block: facts.block ?? "pending",
      Sender: facts.from,
      Recipient: facts.to,
      Amount: facts.amount,
      Fee: facts.fee,
    },
  );

/** Formats an amount in base units, for example as "1.5 TRX". */
export function formatCoins(baseUnits: bigint, decimals: number, symbol: string): string {
  const digits = baseUnits.toString().padStart(decimals + 1, "0");
  const [whole, rest] = [digits.slice(0, -decimals), digits.slice(-decimals).replace(/0+$/, "")];
  return `${whole}${rest && `.${rest}`} ${symbol}`;
}
