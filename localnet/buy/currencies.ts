// What the buy service accepts and sells, and on which chains.
import { createTransferFinder } from "../evm/assetTransfers";
import { VEXA_TOKENS } from "../evm/vexaContracts";
import { parseAddress } from "../mainChain/addresses";
import { NETWORKS } from "../mainChain/networks";
import type { Network } from "../mainOrTest";
import { payCoin } from "../payouts";
import type { ServiceContext } from "../service";
import {
  type Asset,
  chainIdOf,
  type Deposit,
  type HotWallet,
  hotWalletOf,
} from "../swap/hotWallets";

export type CoinName = "KELV" | "DORU" | "TOVI";

/**
 * Only the entry for Norvane has no `token`, which is how `createTills` tells it apart.
 */
type ChainToken =
  | { chain: "norvane" }
  | { chain: "ethereum" | "bsc" | "tron"; token: "usdt" | "usdc" }
  | { chain: "ethereum"; token: "eth" };
/**
 * The ids' spelling matters: the lists below go by the token in front, and `providerOf` by the
 * chain at the end. A new id must follow the same pattern.
 */
const CURRENCIES = {
  "usdt-ethereum": { chain: "ethereum", token: "usdt" },
  "usdt-bsc": { chain: "bsc", token: "usdt" },
  "usdt-tron": { chain: "tron", token: "usdt" },
  "usdc-ethereum": { chain: "ethereum", token: "usdc" },
  "usdc-bsc": { chain: "bsc", token: "usdc" },
  "eth-ethereum": { chain: "ethereum", token: "eth" },
  "tovi-norvane": { chain: "norvane" },
} as const satisfies Record<string, ChainToken>;
type CurrencyId = keyof typeof CURRENCIES;

const CHAIN_NAMES = {
  norvane: "Norvane",
  ethereum: "Ethereum",
  bsc: "BNB Smart Chain",
  tron: "Tron",
};

const ids = Object.keys(CURRENCIES) as CurrencyId[];
export const ETHER: string[] = ids.filter((id) => id.startsWith("eth-"));
export const STABLECOINS: string[] = ids.filter((id) => /^usd[tc]-/.test(id));
/**
 * Everything but ETH, so this adds "tovi-norvane" to the stablecoins. In the offers, only KELV can
 * be bought with the whole list.
 */
export const DOLLARS: string[] = ids.filter((id) => !ETHER.includes(id));

export const providerOf = (id: string): string =>
  id.endsWith("-norvane") ? "norvane_deposit" : "pospay";

/** Where payments in one currency arrive. */
type Till = Pick<
  HotWallet,
  "symbol" | "decimals" | "newAddress" | "revision" | "depositsTo" | "pay"
>;

/** Unlike token transfers, transfers of ETH emit no logs, so they're found by reading the chain's blocks. */
function etherTill(context: ServiceContext, network: Network): Till {
  const chain = context.evmChain("ethereum", network);
  // Internal transfers are included so that ETH sent by a contract counts as a payment too.
  const category = ["external", "internal"] as const;
  const transfers = createTransferFinder(chain, category, { listsFailed: false });
  // An Ethereum address can receive ETH as well as tokens, so the USDT wallet's addresses serve
  // here.
  const { newAddress } = hotWalletOf(context, { network, chain: "ethereum", token: "usdt" });
  return {
    symbol: "ETH",
    decimals: 18,
    newAddress,
    // Changes with every new block, whatever the address. The order stepper reads deposits again
    // only when the revision differs from the last one it saw.
    revision: () => String(chain.length()),
    async depositsTo(toAddress) {
      const { transfers: found } = await transfers([{ toAddress, category }]);
      return found.map(({ hash, from, rawContract }): Deposit => ({
        hash,
        from,
        amount: String(BigInt(rawContract.value)),
      }));
    },
    // Sends one payment for the sum of the parts: 3n and 2n become a single payment of 5n.
    pay: (to, parts) =>
      payCoin(
        context,
        { network, chain: "ethereum" },
        to,
        parts.reduce((sum, part) => sum + part, 0n),
      ),
  };
}

/**
 * The ETH till is made once and shared by all calls, while the others are requested from
 * `hotWalletOf` on each call.
 */
export function createTills(context: ServiceContext, network: Network) {
  const ether = etherTill(context, network);
  const tillOf = (id: string): Till | undefined => {
    // Ids can come straight from a request. Without `hasOwn`, a name such as "constructor" would
    // find an inherited property instead of being unknown.
    if (!Object.hasOwn(CURRENCIES, id)) return undefined;
    const chainToken: ChainToken = CURRENCIES[id as CurrencyId];
    return "token" in chainToken && chainToken.token === "eth"
      ? ether
      : hotWalletOf(context, { network, ...chainToken } as Asset);
  };
  return {
    of: tillOf,
    // Lists the currencies in the order of `CURRENCIES`. Each id is one of its keys, so `tillOf`
    // can't return undefined here.
    json: () =>
      ids.map((id) => {
        const { chain } = CURRENCIES[id];
        const { symbol, decimals } = tillOf(id)!;
        return {
          id,
          symbol,
          decimals,
          chainId:
            chain === "norvane" ? NETWORKS[network].chainId : chainIdOf(context, network, chain),
          chainName: CHAIN_NAMES[chain],
          paymentProvider: providerOf(id),
        };
      }),
  };
}
export type Tills = ReturnType<typeof createTills>;

/** What the service sells, and how it delivers. */
export function goodsOf(context: ServiceContext, network: Network) {
  // The same asset as in the till for "tovi-norvane": TOVI is sold, and is also accepted as
  // payment.
  const tovi = hotWalletOf(context, { network, chain: "norvane" });
  const vexa = context.evmChain("vexa", network);
  // The comparison is case-sensitive, so both addresses must be spelled alike. If no token
  // matches, reading its symbol below throws.
  const doru = vexa.genesis.tokens.find(({ address }) => address === VEXA_TOKENS.DORU)!;
  return {
    KELV: {
      id: "KELV",
      symbol: "KELV",
      decimals: 7,
      // Depends on the network, unlike the check for DORU.
      isAddress: (text: string) => parseAddress(network, text) !== undefined,
      pay: (to: string, amount: bigint) =>
        payCoin(context, { network, chain: "norvane" }, to, amount),
    },
    DORU: {
      id: "DORU",
      symbol: doru.symbol,
      decimals: doru.decimals,
      isAddress: isEvmAddress,
      pay: (to: string, amount: bigint) => vexa.give(to, amount, doru.address),
    },
    TOVI: {
      id: tovi.address,
      symbol: tovi.symbol,
      decimals: tovi.decimals,
      isAddress: tovi.isAddress,
      // The wallet takes a list of parts; a delivery is a single one.
      pay: (to: string, amount: bigint) => tovi.pay(to, [amount]),
    },
  } satisfies Record<CoinName, unknown>;
}
export type Goods = ReturnType<typeof goodsOf>;

/**
 * Checks the form only: "0x" and 40 hex digits in either case. `goodsOf` refers to this constant
 * from above, so it must not be called before the module has loaded.
 */
export const isEvmAddress = (text: string): boolean => /^0x[0-9a-fA-F]{40}$/.test(text);
