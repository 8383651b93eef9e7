// Where the swap relay receives and pays each asset. The chains themselves show what arrived.
import { randomBytes } from "node:crypto";
import { word } from "../evm/genesis";
import { addressIn, TRANSFER_TOPIC } from "../evm/logs";
import { EVM_NETWORKS } from "../evm/networks";
import { parseAddress as parseMainAddress } from "../mainChain/addresses";
import { ownerAt } from "../mainChain/schemas";
import { dolvOf } from "../mainChain/tokens";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { TRON_TOKENS } from "../tron/networks";
import { parseAddress, tronText } from "../tron/transaction";

/**
 * Except for tron, these names are also the keys under which chainIdOf looks up EVM_NETWORKS.
 */
export type SwapChain = "bsc" | "ethereum" | "tron";
export type Stablecoin = "usdt" | "usdc";
/** TOVI on the main chain, or a stablecoin on one of the others. */
export type Asset = { network: Network } & (
  | { chain: "norvane" }
  | { chain: SwapChain; token: Stablecoin }
);

/** A transfer that reached an address. */
export type Deposit = { hash: string; from: string; amount: string };

/**
 * Gives the order code one way to watch and pay an asset, whichever chain it lives on. Amounts are
 * whole base units: decimal strings in a Deposit, bigints in pay.
 */
export type HotWallet = {
  /** The token's contract, or its identifier. */
  address: string;
  symbol: string;
  decimals: number;
  /** In seconds. */
  now(): number;
  isAddress(text: string): boolean;
  newAddress(): string;
  /** Changes whenever there may be new deposits. */
  revision(address: string): string;
  /** Oldest first. */
  depositsTo(address: string): Promise<Deposit[]>;
  /** Pays all parts in one transaction and resolves to its hash. */
  pay(to: string, parts: readonly bigint[]): Promise<string>;
};

/**
 * Starts from 0n, so an empty list gives 0n instead of making reduce throw.
 */
const sum = (parts: readonly bigint[]) => parts.reduce((all, part) => all + part, 0n);

type Log = { address: string; topics: string[]; data: string };
/**
 * Reads a token's Transfer log: topic 1 holds the sender, and the data is the amount as a hex
 * number, so 0x0f4240 becomes "1000000".
 */
const depositIn = ({ topics, data }: Log, hash: string): Deposit => ({
  hash,
  from: addressIn(topics[1]),
  amount: String(BigInt(data)),
});

/**
 * The type would also allow USDC on Tron, but the list leaves that pair out.
 */
export const PAIRS: readonly { chain: SwapChain; token: Stablecoin }[] = [
  { chain: "bsc", token: "usdt" },
  { chain: "bsc", token: "usdc" },
  { chain: "ethereum", token: "usdt" },
  { chain: "ethereum", token: "usdc" },
  { chain: "tron", token: "usdt" },
];

export const chainIdOf = (
  { tronLedger }: ServiceContext,
  network: Network,
  chain: SwapChain,
): number =>
  chain === "tron" ? tronLedger(network).chainId : EVM_NETWORKS[chain][network].chainId;

function mainChainWallet({ mainChain }: ServiceContext, network: Network): HotWallet {
  const ledger = mainChain(network);
  // unitScale is the number of base units in one whole coin, so its base-10 logarithm is the
  // number of decimals: 100 gives 2.
  const { identifier, symbol, unitScale } = dolvOf(network);
  const service = ledger.serviceAddress("swap");
  return {
    address: identifier,
    symbol,
    decimals: Math.log10(unitScale),
    now: () => Math.floor(ledger.now() / 1000),
    // Only the pseudonym kinds of main chain address pass. Text that can't be parsed gives
    // undefined and so counts as false.
    isAddress: (text) => parseMainAddress(network, text)?.kind.startsWith("pseudonym") ?? false,
    // The random name makes each call ask for a different service address, which lets a deposit be
    // matched to its order by address alone.
    newAddress: () => ledger.serviceAddress(`swap:${randomBytes(16).toString("hex")}`),
    // Counts only this address's transactions, so traffic elsewhere on the chain doesn't trigger a
    // new read.
    revision: (address) => String(ledger.historyOf(address).length),
    depositsTo: async (address) =>
      ledger.historyOf(address).flatMap(({ txid, from, outputs }) => {
        // One transaction can have several outputs, some to other owners or in other assets. The
        // matching ones are added up to a single deposit: outputs of 60 and 40 give "100". A
        // transaction without a match is dropped.
        const mine = outputs.filter(
          ({ owner, asset }) => owner === address && asset === identifier,
        );
        const amount = String(sum(mine.map((coin) => coin.amount)));
        return mine.length > 0 ? [{ hash: txid, from, amount }] : [];
      }),
    // Each part becomes its own output of one transaction. The random nonce makes two otherwise
    // equal payments differ.
    pay: async (to, parts) =>
      ledger.issue({
        kind: "transfer",
        nonce: randomBytes(16).toString("hex"),
        from: service,
        token: identifier,
        outputs: parts.map((amount) => ({
          to: ownerAt(ledger, to),
          asset: identifier,
          amount: String(amount),
        })),
      }).txid,
  };
}

function tronWallet({ tronLedger }: ServiceContext, network: Network): HotWallet {
  const ledger = tronLedger(network);
  const { token } = ledger.network;
  return {
    address: TRON_TOKENS[network],
    symbol: token.symbol,
    decimals: token.decimals,
    now: () => Math.floor(ledger.block().timestamp / 1000),
    // The prefix check comes first so that only the text form starting with T is accepted, not
    // another form that parseAddress may understand.
    isAddress: (text) => text.startsWith("T") && parseAddress(text) !== undefined,
    // Just 20 random bytes in Tron's text form. No private key belongs to it here, so the address
    // can receive but nothing signs for it.
    newAddress: () => tronText(`0x${randomBytes(20).toString("hex")}`),
    // The length of the whole ledger, so transactions of others also change it. That costs an
    // extra read now and then but misses no deposit.
    revision: () => String(ledger.length()),
    async depositsTo(address) {
      const holder = parseAddress(address);
      // The log must come from this token's contract, be a transfer, and name the address as
      // recipient (topic 2). The holder is parsed first because logs don't hold addresses in the
      // text form.
      const isMine = (log: Log) =>
        log.address === token.address &&
        log.topics[0] === TRANSFER_TOPIC &&
        addressIn(log.topics[2]) === holder;
      return (await ledger.history())
        .flatMap(({ txID, included }) =>
          included!.logs.filter(isMine).map((log) => depositIn(log, txID)),
        )
        .map((deposit) => ({ ...deposit, from: tronText(deposit.from) }))
        .reverse();
    },
    // The parts are added up to one transfer, so a split isn't visible on this chain.
    pay: (to, parts) =>
      ledger.pay({ to: parseAddress(to)!, amount: String(sum(parts)), token: true }),
  };
}

function evmWallet(
  { evmChain }: ServiceContext,
  asset: Asset & { chain: "bsc" | "ethereum" },
): HotWallet {
  const chain = evmChain(asset.chain, asset.network);
  // Genesis symbols may be in capitals while the asset's token is lowercase. Every EVM pair needs
  // its token in the genesis, or reading its address below throws.
  const token = chain.genesis.tokens.find(({ symbol }) => symbol.toLowerCase() === asset.token)!;
  return {
    address: token.address,
    symbol: token.symbol,
    decimals: token.decimals,
    now: chain.now,
    // Accepts capitals and small letters alike and doesn't verify the checksum.
    isAddress: (text) => /^0x[0-9a-fA-F]{40}$/.test(text),
    newAddress: () => `0x${randomBytes(20).toString("hex")}`,
    revision: () => String(chain.length()),
    async depositsTo(address) {
      // The null matches any sender. The third topic is the recipient, written as a full word
      // because that is how logs store addresses.
      const topics = [TRANSFER_TOPIC, null, `0x${word(address)}`];
      const query = { address: token.address, topics, fromBlock: "0x0", toBlock: "latest" };
      const logs = await chain.read("eth_getLogs", [query]);
      return (logs as (Log & { transactionHash: string })[]).map((log) =>
        depositIn(log, log.transactionHash),
      );
    },
    pay: (to, parts) => chain.give(to, sum(parts), token.address),
  };
}

export function hotWalletOf(context: ServiceContext, asset: Asset): HotWallet {
  if (asset.chain === "norvane") return mainChainWallet(context, asset.network);
  if (asset.chain === "tron") return tronWallet(context, asset.network);
  // The cast is needed because the checks above don't narrow the whole asset to the two EVM chains
  // for the compiler.
  return evmWallet(context, asset as Asset & { chain: "bsc" | "ethereum" });
}
