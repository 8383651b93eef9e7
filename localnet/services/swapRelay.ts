// The relay that swaps TOVI on the main chain for stablecoins on other chains, and back.
import { isDeepStrictEqual } from "node:util";
import { z } from "zod";
import { type Network, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { createJobRunner } from "../relays/jobs";
import { checkHistorySignature, checkRequestSignature } from "../relays/requestSignature";
import { type Call, type ServiceContext, Reply } from "../service";
import { type Rejection, swapControl, type Switch } from "../swap/control";
import { type Creation, creationSchema, isDuplicate, makeOrder, reject } from "../swap/creation";
import { submissionSchema } from "../swap/forwardChains";
import {
  detailJson,
  forwardFee,
  hasForward,
  replaceForward,
  submissionProblem,
  submittedForward,
} from "../swap/forwards";
import { isSameWallet, type Order, orderJson, REQUIRED_CONFIRMS } from "../swap/orders";
import { depositsOf, isClosed, createDepositFinder, advanceOrder } from "../swap/progress";
import { hotWalletOf } from "../swap/hotWallets";
import { configJson, DEFAULT_TERMS, pairsJson, type Terms } from "../swap/terms";

type State = {
  terms: Terms;
  /** How long an order stays at each status, in ms. */
  pause: number;
  refusals: Rejection[];
  /** Pairs under maintenance. */
  switches?: Switch[];
};

const baseOf = (call: Call) => `/net/${call.params.network}/swap-relay`;

export function swapRelay(context: ServiceContext) {
  const { route, keep, swapOrders, thorchainOrders } = context;
  const state = keep<State>("swapRelay", () => ({
    terms: DEFAULT_TERMS,
    pause: 1000,
    refusals: [],
  }));
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });

  const findDeposit = createDepositFinder(context);
  const startJob = createJobRunner(
    context,
    () => state.value.pause,
    async (id) => {
      await advanceOrder(context, { id }, findDeposit);
      const order = swapOrders.find(id);
      return order !== undefined && !isClosed(order);
    },
  );
  for (const order of swapOrders.all()) if (!isClosed(order)) startJob(order.id);

  /** The rejection that a test planned for the next call of this kind. */
  const takePlannedRejection = (at: "create" | "submit") => {
    const found = state.value.refusals.find((rejection) => rejection.at === at);
    if (found) change({ refusals: state.value.refusals.filter((other) => other !== found) });
    return found;
  };

  const make = async (network: Network, body: Creation): Promise<Order> => {
    const order = await makeOrder(context, network, body, state.value.terms);
    swapOrders.add(order);
    startJob(order.id);
    return order;
  };

  const answerOf = async (order: Order) => ({
    ...orderJson(order),
    gasless: hasForward(order) ? await detailJson(context, order) : null,
  });

  const swap = "/net/:network/swap-relay/swap";

  // Requests to create, submit, or cancel an order run one after another, so that a canceled order can't be submitted
  // and no order is created twice.
  const inTurn = oneByOne((call: Call, answer: (call: Call) => Promise<unknown>) => answer(call));
  const serialRoute = (pattern: string, answer: (call: Call) => Promise<unknown>) =>
    route(pattern, (call) => inTurn(call, answer));

  serialRoute(`POST ${swap}/create`, async (call) => {
    const body = creationSchema.parse(call.body);
    checkRequestSignature(call, baseOf(call), body.from_address);
    const rejection = takePlannedRejection("create");
    if (rejection) reject(rejection.code, rejection.message ?? rejection.code, rejection.status);
    if (!state.value.terms.isEnabled) reject("SWAP_MAINTENANCE", "Swaps rest for a while.", 503);
    if (swapOrders.all().some((order) => isDuplicate(order, networkOf(call), body))) {
      reject("CREATE_ALREADY_EXISTS", "The same order was just created.", 409);
    }
    const order = await answerOf(await make(networkOf(call), body));
    return { order, ...(order.gasless && { gasless: order.gasless }) };
  });

  const orderOf = (call: Call): Order => {
    const found = swapOrders.find(decodeURIComponent(call.params.id ?? ""));
    if (found?.network !== networkOf(call)) return reject("SWAP_NOT_FOUND", "No such order.", 404);
    return found;
  };
  const ownOrderOf = (call: Call): Order => {
    const order = orderOf(call);
    checkRequestSignature(call, baseOf(call), order.wallet);
    return order;
  };

  route(`GET ${swap}/:id`, async (call) => ({
    order: await answerOf(orderOf(call)),
    required_confirms: REQUIRED_CONFIRMS,
  }));

  route(`GET ${swap}/history`, async (call) => {
    const recipient = call.query.get("recipient");
    if (!recipient) return { orders: [] };
    checkHistorySignature(call, recipient);
    const mine = swapOrders
      .all()
      .filter(
        ({ network, wallet }) => network === networkOf(call) && isSameWallet(wallet, recipient),
      )
      .reverse()
      .slice(0, Number(call.query.get("limit") ?? 50));
    return { orders: await Promise.all(mine.map(answerOf)) };
  });

  route(`POST ${swap}/:id/deposit`, (call) => {
    z.object({ tx_hash: z.string().min(1) }).parse(call.body);
    const sell = thorchainOrders.all().find(({ legId }) => legId === call.params.id);
    if (sell?.network === networkOf(call)) {
      // Nothing to store, since the relay looks for the payment on the chain anyway.
      checkRequestSignature(call, baseOf(call), sell.owner);
      return { ok: true };
    }
    const { id } = ownOrderOf(call);
    // Only records that the wallet reported a deposit. The chain shows whether there is one.
    swapOrders.change(id, { isTold: true });
    return { ok: true };
  });

  serialRoute(`POST ${swap}/:id/cancel`, async (call) => {
    const { id } = ownOrderOf(call);
    const hasDeposit = (await depositsOf(context, orderOf(call))).length > 0;
    const order = orderOf(call);
    const { forward, status, transfer } = order;
    const isFree = !forward || forward.status === "awaiting_signature";
    const hasFailedEarly = forward?.status === "failed" && !forward.hash;
    const mayEnd = !transfer && (isFree || hasFailedEarly);
    const cancelled = status === "pending" && !hasDeposit && mayEnd;
    if (cancelled) {
      swapOrders.change(id, {
        status: "cancelled",
        ...(forward && { forward: { ...forward, status: "cancelled" } }),
      });
    }
    return { ok: true, cancelled };
  });

  serialRoute(`POST ${swap}/gasless/:id`, async (call) => {
    const order = ownOrderOf(call);
    const posted = submissionSchema.parse(call.body);
    if (!hasForward(order)) {
      return reject("GAS_PAYMENT_METHOD_INVALID", "Its deposit is paid otherwise.");
    }
    const rejection = takePlannedRejection("submit");
    const code = rejection?.code ?? (await submissionProblem(context, order, posted));
    if (code === "GASLESS_NONCE_STALE") {
      const forward = await replaceForward(context, order, rejection !== undefined);
      swapOrders.change(order.id, { forward });
      const gasless = await detailJson(context, { ...order, forward });
      return new Reply(409, { code, message: "The request's nonce is used.", gasless });
    }
    if (code) reject(code, rejection?.message ?? code, rejection?.status);
    swapOrders.change(order.id, { forward: submittedForward(order.forward, posted) });
    return { gasless_status: "submitting" };
  });

  route(`GET ${swap}/config`, (call) => configJson(context, networkOf(call), state.value.terms));
  route(`GET ${swap}/supported-nvts`, (call) => {
    const { address, symbol, decimals } = hotWalletOf(context, {
      network: networkOf(call),
      chain: "norvane",
    });
    return { supported_nvts: [{ identifier: address, symbol, decimals }] };
  });
  route(`GET ${swap}/supported-other-assets`, async (call) => ({
    supported_other_assets: await pairsJson(context, networkOf(call), (pair) =>
      forwardFee(context, pair, state.value.terms.gasFee),
    ),
  }));
  route(`GET ${swap}/switches`, () => ({
    global: { enabled: state.value.terms.isEnabled },
    // State saved by an older version has no `switches`.
    switches: state.value.switches ?? [],
  }));
  // The relay never runs out of money.
  route(`GET ${swap}/balance`, () => ({ balance: String(10n ** 30n) }));

  return swapControl(context, {
    make,
    maintain: (one, isOver) => {
      const others = (state.value.switches ?? []).filter((other) => !isDeepStrictEqual(other, one));
      change({ switches: isOver ? others : [...others, one] });
    },
    plan: (rejection) => change({ refusals: [...state.value.refusals, rejection] }),
    change: (terms, pause = state.value.pause) =>
      change({ pause, terms: { ...state.value.terms, ...terms } }),
  });
}
