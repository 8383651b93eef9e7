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
  /** The JSON-RPC method, or the HTTP verb of other calls. */
  method: string;
  verb: string;
  path: string;
  /** The parts of the path that match the route's ":name" placeholders. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: Record<string, string | undefined>;
  /** Parsed if it's JSON, otherwise a string. Undefined for a form with files, which has to be read from `raw`. */
  body: unknown;
  /** The body as it was sent, which is what signatures cover. */
  raw: Buffer;
  /** The origin that the call was sent to. Services use it for their own URLs. */
  origin: string;
};

/** A response other than status 200 with JSON. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body?: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

/** What every service can use. */
export type ServiceContext = {
  /**
   * Registers a handler for calls like "GET /net/:network/names/:name". A "*" at the end matches the rest of the path.
   * The handler's result is sent as JSON. For anything else, return or throw a `Reply`.
   */
  route(pattern: string, answer: (call: Call) => unknown): void;
  /**
   * Like `route`, but on the next port, for other people's pages and services. The wallet and the commands aren't
   * there. The wallet may show these pages in a frame and read the responses.
   */
  outside(pattern: string, answer: (call: Call) => unknown): void;
  /** Accepts WebSockets at this path. If `take` returns undefined, the connection is refused. */
  socket(path: string, take: (url: URL) => ((socket: WebSocket) => void) | undefined): void;
  /** A value that survives a restart. `first` creates the initial one. */
  keep<T>(name: string, first: () => T): Saved<T>;
  /** For state that's too big to be written in full at each change. */
  journal: State["journal"];
  /** The origin of the services. While handling a call, use the call's own `origin`. */
  origin(): string;
  outsideOrigin(): string;
  /**
   * Registers a function that stops the service's processes and timers. A reset calls it too, and then creates the
   * service again.
   */
  atEnd(stop: () => void): void;
  weather: Weather;
  /** The main chain's ledgers. Services that receive or pay coins have an address there. */
  mainChain: MainChain;
  /** Ethereum, BNB Smart Chain, and the layer-2 chain. */
  evmChain: EvmChains;
  tronLedger: TronLedgers;
  solanaLedger: SolanaLedgers;
  /** Bitcoin and Zcash. */
  utxoLedgers: UtxoLedgers;
  /** For mail from services to their users. */
  mailbox: Mailbox;
  prices: PriceList;
  swapOrders: SwapOrderStore;
  airdrops: AirdropStore;
  buyOrders: BuyOrderStore;
  thorchainOrders: ThorchainOrderStore;
};
