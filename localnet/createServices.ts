// The state, chains, and services of one network. A reset ends them all and creates new ones. Whatever is still running
// then keeps the old ones, which can no longer save or pay anything.
import type { IncomingMessage } from "node:http";
import { createBuyOrderStore } from "./buy/orders";
import { createEvmChains } from "./evm/networks";
import { createMailbox } from "./mailbox";
import { createMainChain } from "./mainChain/ledger";
import { createUtxoLedgers } from "./utxoChain/ledgers";
import { createPriceList } from "./priceList";
import type { Call, ServiceContext } from "./service";
import { services } from "./services";
import { createSolanaLedgers } from "./solana/ledger";
import { createState } from "./state";
import { createAirdropStore } from "./swap/airdrops";
import { createSwapOrderStore } from "./swap/orders";
import { createThorchainOrderStore } from "./thorchain/orders";
import { createTronLedgers } from "./tron/networks";
import { createWeather } from "./weather";

type Commands = { [Name in keyof typeof services]: ReturnType<(typeof services)[Name]> };
export type Route = {
  pattern: string;
  verb: string;
  path: RegExp;
  /** The number of placeholders in the path. */
  open: number;
  answer: (call: Call) => unknown;
};

function parseRoute(pattern: string, answer: Route["answer"]): Route {
  const [verb = "", path = ""] = pattern.split(" ");
  const source = path
    .replace(/[.+?()[\]]/g, "\\$&")
    .replace(/:(\w+)/g, "(?<$1>[^/]+)")
    .replace(/\*$/, "(?<rest>.*)");
  const open = path.match(/[:*]/g)?.length ?? 0;
  return { pattern, verb, path: new RegExp(`^${source}/?$`), open, answer };
}

function routeOf(routes: Route[], { method }: IncomingMessage, pathname: string) {
  // Fewest placeholders first, so that "/swap/history" is never read as an order's ID, whichever service was registered
  // first.
  return routes
    .filter(({ verb, path }) => verb === method && path.test(pathname))
    .sort((one, other) => one.open - other.open)[0];
}

/** Without a folder, the services forget everything at the end. */
export function createServices(
  folder: string | undefined,
  origins: Pick<ServiceContext, "origin" | "outsideOrigin">,
) {
  const routes: Route[] = [];
  const outsideRoutes: Route[] = [];
  const sockets = new Map<string, Parameters<ServiceContext["socket"]>[1]>();
  const stopCallbacks: (() => void)[] = [];
  let isOver = false;
  const state = createState(folder);
  const weather = createWeather();
  const lifecycle: Pick<ServiceContext, "journal" | "atEnd"> = {
    journal: state.journal,
    atEnd: (stop) => stopCallbacks.push(stop),
  };
  const context: ServiceContext = {
    ...lifecycle,
    ...origins,
    route: (pattern, answer) => routes.push(parseRoute(pattern, answer)),
    outside: (pattern, answer) => outsideRoutes.push(parseRoute(pattern, answer)),
    socket: (path, take) => sockets.set(path, take),
    keep: state.keep,
    mainChain: createMainChain(state.journal),
    weather,
    evmChain: createEvmChains({ ...lifecycle, weather }),
    tronLedger: createTronLedgers(lifecycle),
    solanaLedger: createSolanaLedgers(state.journal),
    utxoLedgers: createUtxoLedgers(state),
    mailbox: createMailbox(state.keep),
    prices: createPriceList(state.keep, weather),
    swapOrders: createSwapOrderStore(state.keep),
    airdrops: createAirdropStore(state.keep),
    buyOrders: createBuyOrderStore(state.keep),
    thorchainOrders: createThorchainOrderStore(state.keep),
  };
  const commands = Object.fromEntries(
    Object.entries(services).map(([name, service]) => [name, service(context)]),
  ) as Commands;

  const end = () => {
    isOver = true;
    state.end();
    for (const stop of stopCallbacks) stop();
  };
  return {
    commands,
    weather,
    route: (request: IncomingMessage, pathname: string) => routeOf(routes, request, pathname),
    outsideRoute: (request: IncomingMessage, pathname: string) =>
      routeOf(outsideRoutes, request, pathname),
    /** The handler for WebSockets that are opened at this URL. */
    socketAt: ({ pathname }: URL) => sockets.get(pathname.replace(/\/$/, "")),
    isOver: () => isOver,
    /** Ends the services. Their saved state remains for the next start. */
    end,
    /** Ends the services and deletes their saved state. */
    remove() {
      end();
      state.remove();
    },
  };
}

export type Services = ReturnType<typeof createServices>;
