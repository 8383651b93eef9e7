import type { WebSocket } from "ws";
import type { BuyOrderStore } from "./buy/orders";
import type { EvmChains } from "./evm/networks";
import type { Mailbox } from "./mailbox";
import type { MainChain } from "./mainChain/ledger";
import type { PriceList } from "./priceList";
import type { UtxoLedgers } from "./utxoChain/ledgers";
import type { SolanaLedgers } from "./solana/ledger";
import type { Saved, State } from "./state";
import type { AirdropStore } from "./swap/airdrops";
import type { SwapOrderStore } from "./swap/orders";
import type { ThorchainOrderStore } from "./thorchain/orders";
import type { TronLedgers } from "./tron/networks";
import type { Weather } from "./weather";

/** One request to a service. */
export type Call = {
  /** The JSON-RPC method, else the HTTP verb. */
  method: string;
  verb: string;
  path: string;
  /** What stands in the path where the route has a ":name". */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: Record<string, string | undefined>;
  /** Parsed when it is JSON, else its text; nothing for a form with files, which is read from `raw`. */
  body: unknown;
  /** The body as it came; signatures are made over it. */
  raw: Buffer;
  /** The origin that the caller used; a service names its own addresses under it. */
  origin: string;
};

/** An answer other than "200 and this JSON". */
export class Reply {
  constructor(
    readonly status: number,
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

/** What a service gets to work with. */
export type ServiceContext = {
  /**
   * Answers calls like "GET /net/:network/names/:name"; a "*" at the end takes whatever follows.
   * The result is sent as JSON; return or throw a `Reply` for anything else.
   */
  route(pattern: string, answer: (call: Call) => unknown): void;
  /**
   * The same on the second port, for pages and services of others: neither the wallet nor the control orders are
   * there, the wallet may frame what it finds, and read it.
   */
  outside(pattern: string, answer: (call: Call) => unknown): void;
  /** Takes the WebSockets that are opened at this path; those for which `take` gives nothing are refused. */
  socket(path: string, take: (url: URL) => ((socket: WebSocket) => void) | undefined): void;
  /** A value that survives a restart; `initial` makes the one of a new network. */
  keep<T>(name: string, first: () => T): Saved<T>;
  /** For what is too large to be written whole at each change. */
  journal: State["journal"];
  /** Where the services answer; a call names it itself. */
  origin(): string;
  outsideOrigin(): string;
  /** For processes and timers of a service. A reset ends them, too, and opens the service anew. */
  atEnd(stop: () => void): void;
  weather: Weather;
  /** The ledgers of the main chain. Services that take or pay coins have an address there. */
  mainChain: MainChain;
  /** Ethereum, BNB Smart Chain and the layer-2 chain. */
  evmChain: EvmChains;
  tronLedger: TronLedgers;
  solanaLedger: SolanaLedgers;
  /** Bitcoin and Zcash. */
  utxoLedgers: UtxoLedgers;
  /** Services send their users letters here. */
  mailbox: Mailbox;
  prices: PriceList;
  /** What people swap, and where they pay for it. */
  swapOrders: SwapOrderStore;
  airdrops: AirdropStore;
  buyOrders: BuyOrderStore;
  thorchainOrders: ThorchainOrderStore;
};
