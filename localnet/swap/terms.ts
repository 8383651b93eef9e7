// What the swap relay offers, and its fees.
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { type Asset, chainIdOf, PAIRS, hotWalletOf } from "./hotWallets";

/** Amounts in whole tokens, as people write them. */
export type Terms = {
  /** Flat, in the stablecoin. */
  buyFee: string;
  /** In percent. */
  sellFee: string;
  least: string;
  most: string;
  /** For sending a signed deposit to an EVM chain, in millionths of the token. Tron's fee is in its contract. */
  gasFee: string;
  isEnabled: boolean;
};

export const DEFAULT_TERMS: Terms = {
  buyFee: "0.5",
  sellFee: "0.3",
  least: "1",
  most: "50000",
  gasFee: "500000",
  isEnabled: true,
};

/** The amount in base units, for this many decimals. Any further digits are dropped. */
export function inBaseUnits(amount: string, decimals: number): bigint {
  const [whole = "0", fraction = ""] = amount.split(".");
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, "0"));
}

export const rescale = (amount: bigint, from: number, to: number): bigint =>
  from < to ? amount * 10n ** BigInt(to - from) : amount / 10n ** BigInt(from - to);

/** The fee for an amount and what the user gets, each in its own asset's base units. */
export function quote(
  terms: Terms,
  amount: bigint,
  { isBuy, paid, got }: { isBuy: boolean; paid: number; got: number },
): { fee: bigint; out: bigint } {
  // The fee of a sell is a percentage with up to four decimals.
  const fee = isBuy
    ? inBaseUnits(terms.buyFee, paid)
    : (amount * inBaseUnits(terms.sellFee, 4)) / 1_000_000n;
  return { fee, out: rescale(amount - fee, paid, got) };
}

export function configJson(context: ServiceContext, network: Network, terms: Terms) {
  const limitsOf = (asset: Asset) => {
    const { decimals } = hotWalletOf(context, asset);
    const [min, max] = [terms.least, terms.most].map((text) => String(inBaseUnits(text, decimals)));
    return { min, max };
  };
  const perChain = <T>(entry: (asset: (typeof PAIRS)[number]) => T) =>
    Object.fromEntries(PAIRS.map((pair) => [pair.chain, entry(pair)]));
  const { address } = hotWalletOf(context, { network, chain: "norvane" });
  return {
    buy_fees: perChain(() => ({ fee: terms.buyFee, fee_type: "flat" })),
    sell_fees: { [address]: { fee: terms.sellFee, fee_type: "percent" } },
    buy_limits: perChain((pair) => limitsOf({ network, ...pair })),
    sell_limits: { [address]: limitsOf({ network, chain: "norvane" }) },
    min_amount: String(inBaseUnits(terms.least, 6)),
    max_amount: String(inBaseUnits(terms.most, 6)),
  };
}

type Pair = { network: Network } & (typeof PAIRS)[number];

export const pairsJson = (
  context: ServiceContext,
  network: Network,
  feeOf: (pair: Pair) => Promise<string>,
) =>
  Promise.all(
    PAIRS.map(async ({ chain, token }) => {
      const asset = { network, chain, token } as const;
      const { address, symbol, decimals } = hotWalletOf(context, asset);
      return {
        chain,
        chain_id: chainIdOf(context, network, chain),
        symbol,
        address,
        decimals,
        gas_payment_methods: ["native", token, ...(chain === "tron" ? [] : ["gasless_v2"])],
        gasless_fee_type: "flat",
        gasless_fee_value: await feeOf(asset),
      };
    }),
  );
