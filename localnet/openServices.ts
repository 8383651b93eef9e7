// The state, the chains and the services of one network. A reset ends them all and opens others in their place:
// whatever was under way then holds on to what has ended, where nothing is written and nobody is paid any more.
import type { IncomingMessage } from "node:http";
import { openBuyOrders } from "./buy/orders";
import { openEvmChains } from "./evm/networks";
import { openMailbox } from "./mailbox";
import { openMainChain } from "./mainChain/ledger";
import { openOutputLedgers } from "./outputChain/ledgers";
import { openPriceList } from "./priceList";
import type { Call, Desk } from "./service";
import { services } from "./services";
import { openSolanaLedgers } from "./solana/ledger";
import { openState } from "./state";
import { openAirdrops } from "./swap/airdrops";
import { openSwapOrders } from "./swap/orders";
import { openThorchainOrders } from "./thorchain/orders";
import { openTronLedgers } from "./tron/networks";
import { openWeather } from "./weather";

type Commands = { [Name in keyof typeof services]: ReturnType<(typeof services)[Name]> };
export type Route = {
  pattern: string;
  verb: string;
  path: RegExp;
  /** How many parts of the path it leaves open. */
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
  // "/swap/history" is no order's id, whichever service has come first.
  return routes
    .filter(({ verb, path }) => verb === method && path.test(pathname))
    .sort((one, other) => one.open - other.open)[0];
}

/** Without a folder the services forget everything at the end. */
export function openServices(
  folder: string | undefined,
  origins: Pick<Desk, "origin" | "outsideOrigin">,
) {
  const routes: Route[] = [];
  const outsideRoutes: Route[] = [];
  const sockets = new Map<string, Parameters<Desk["socket"]>[1]>();
  const ends: (() => void)[] = [];
  let isOver = false;
  const state = openState(folder);
  const weather = openWeather();
  const ground: Pick<Desk, "journal" | "atEnd"> = {
    journal: state.journal,
    atEnd: (stop) => ends.push(stop),
  };
  const desk: Desk = {
    ...ground,
    ...origins,
    route: (pattern, answer) => routes.push(parseRoute(pattern, answer)),
    outside: (pattern, answer) => outsideRoutes.push(parseRoute(pattern, answer)),
    socket: (path, take) => sockets.set(path, take),
    keep: state.keep,
    mainChain: openMainChain(state.journal),
    weather,
    evmChain: openEvmChains({ ...ground, weather }),
    tronLedger: openTronLedgers(ground),
    solanaLedger: openSolanaLedgers(state.journal),
    outputLedgers: openOutputLedgers(state),
    mailbox: openMailbox(state.keep),
    prices: openPriceList(state.keep, weather),
    swapOrders: openSwapOrders(state.keep),
    airdrops: openAirdrops(state.keep),
    buyOrders: openBuyOrders(state.keep),
    thorchainOrders: openThorchainOrders(state.keep),
  };
  const commands = Object.fromEntries(
    Object.entries(services).map(([name, open]) => [name, open(desk)]),
  ) as Commands;

  const end = () => {
    isOver = true;
    state.end();
    for (const stop of ends) stop();
  };
  return {
    commands,
    weather,
    route: (request: IncomingMessage, pathname: string) => routeOf(routes, request, pathname),
    outsideRoute: (request: IncomingMessage, pathname: string) =>
      routeOf(outsideRoutes, request, pathname),
    /** Who takes a WebSocket that is opened there. */
    socketAt: ({ pathname }: URL) => sockets.get(pathname.replace(/\/$/, "")),
    isOver: () => isOver,
    /** What they have kept stays for the next ones. */
    end,
    /** Ends them, and leaves nothing to the next ones. */
    remove() {
      end();
      state.remove();
    },
  };
}

export type Services = ReturnType<typeof openServices>;
