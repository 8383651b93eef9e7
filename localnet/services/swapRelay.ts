// The relay that changes the dollar token of the main chain against stablecoins of other chains, and back.
import { isDeepStrictEqual } from "node:util";
import { z } from "zod";
import { type Network, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { openJobs } from "../relays/jobs";
import { checkHistorySignature, checkRequestSignature } from "../relays/requestSignature";
import { type Call, type Desk, Reply } from "../service";
import { type Refusal, swapControl, type Switch } from "../swap/control";
import { type Creation, creation, isRepeated, makeOrder, refuse } from "../swap/creation";
import { submission } from "../swap/forwardChains";
import {
  detailJson,
  forwardFee,
  hasForward,
  replaceForward,
  submissionProblem,
  submitted,
} from "../swap/forwards";
import { isSameWallet, type Order, orderJson, REQUIRED_CONFIRMS } from "../swap/orders";
import { depositsOf, isClosed, createDepositFinder, takeFurther } from "../swap/progress";
import { hotWalletOf } from "../swap/purses";
import { configJson, FIRST_TERMS, pairsJson, type Terms } from "../swap/terms";

type State = {
  terms: Terms;
  /** How long an order stays at each status, in ms. */
  pause: number;
  refusals: Refusal[];
  /** Pairs under maintenance. */
  switches?: Switch[];
};

const baseOf = (call: Call) => `/net/${call.params.network}/swap-relay`;

export function swapRelay(desk: Desk) {
  const { route, keep, swapOrders, thorchainOrders } = desk;
  const state = keep<State>("swapRelay", () => ({ terms: FIRST_TERMS, pause: 1000, refusals: [] }));
  const change = (part: Partial<State>) => state.set({ ...state.value, ...part });

  const findDeposit = createDepositFinder(desk);
  const takeOn = openJobs(
    desk,
    () => state.value.pause,
    async (id) => {
      await takeFurther(desk, { id }, findDeposit);
      const order = swapOrders.find(id);
      return order !== undefined && !isClosed(order);
    },
  );
  for (const order of swapOrders.all()) if (!isClosed(order)) takeOn(order.id);

  /** A test's refusal of the next such call. */
  const planned = (at: "create" | "submit") => {
    const found = state.value.refusals.find((refusal) => refusal.at === at);
    if (found) change({ refusals: state.value.refusals.filter((other) => other !== found) });
    return found;
  };

  const make = async (network: Network, body: Creation): Promise<Order> => {
    const order = await makeOrder(desk, network, body, state.value.terms);
    swapOrders.add(order);
    takeOn(order.id);
    return order;
  };

  const answerOf = async (order: Order) => ({
    ...orderJson(order),
    gasless: hasForward(order) ? await detailJson(desk, order) : null,
  });

  const swap = "/net/:network/swap-relay/swap";

  // What changes an order comes one after another: a cancelled one must not be submitted, nor one made twice.
  const inTurn = oneByOne((call: Call, answer: (call: Call) => Promise<unknown>) => answer(call));
  const act = (pattern: string, answer: (call: Call) => Promise<unknown>) =>
    route(pattern, (call) => inTurn(call, answer));

  act(`POST ${swap}/create`, async (call) => {
    const body = creation.parse(call.body);
    checkRequestSignature(call, baseOf(call), body.from_address);
    const refusal = planned("create");
    if (refusal) refuse(refusal.code, refusal.message ?? refusal.code, refusal.status);
    if (!state.value.terms.isEnabled) refuse("SWAP_MAINTENANCE", "Swaps rest for a while.", 503);
    if (swapOrders.all().some((order) => isRepeated(order, networkOf(call), body))) {
      refuse("CREATE_ALREADY_EXISTS", "The same order was just created.", 409);
    }
    const order = await answerOf(await make(networkOf(call), body));
    return { order, ...(order.gasless && { gasless: order.gasless }) };
  });

  const orderOf = (call: Call): Order => {
    const found = swapOrders.find(decodeURIComponent(call.params.id ?? ""));
    if (found?.network !== networkOf(call)) return refuse("SWAP_NOT_FOUND", "No such order.", 404);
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
      // Its payment is looked for on the chain in any case.
      checkRequestSignature(call, baseOf(call), sell.owner);
      return { ok: true };
    }
    const { id } = ownOrderOf(call);
    // Only the chain tells whether it is true.
    swapOrders.change(id, { isTold: true });
    return { ok: true };
  });

  act(`POST ${swap}/:id/cancel`, async (call) => {
    const { id } = ownOrderOf(call);
    const hasDeposit = (await depositsOf(desk, orderOf(call))).length > 0;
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

  act(`POST ${swap}/gasless/:id`, async (call) => {
    const order = ownOrderOf(call);
    const posted = submission.parse(call.body);
    if (!hasForward(order)) {
      return refuse("GAS_PAYMENT_METHOD_INVALID", "Its deposit is paid otherwise.");
    }
    const refusal = planned("submit");
    const code = refusal?.code ?? (await submissionProblem(desk, order, posted));
    if (code === "GASLESS_NONCE_STALE") {
      const forward = await replaceForward(desk, order, refusal !== undefined);
      swapOrders.change(order.id, { forward });
      const gasless = await detailJson(desk, { ...order, forward });
      return new Reply(409, { code, message: "The request's nonce is used.", gasless });
    }
    if (code) refuse(code, refusal?.message ?? code, refusal?.status);
    swapOrders.change(order.id, { forward: submitted(order.forward, posted) });
    return { gasless_status: "submitting" };
  });

  route(`GET ${swap}/config`, (call) => configJson(desk, networkOf(call), state.value.terms));
  route(`GET ${swap}/supported-nvts`, (call) => {
    const { address, symbol, decimals } = hotWalletOf(desk, {
      network: networkOf(call),
      chain: "norvane",
    });
    return { supported_nvts: [{ identifier: address, symbol, decimals }] };
  });
  route(`GET ${swap}/supported-other-assets`, async (call) => ({
    supported_other_assets: await pairsJson(desk, networkOf(call), (pair) =>
      forwardFee(desk, pair, state.value.terms.gasFee),
    ),
  }));
  route(`GET ${swap}/switches`, () => ({
    global: { enabled: state.value.terms.isEnabled },
    // Networks that were kept before there were any have none.
    switches: state.value.switches ?? [],
  }));
  // The relay's tills are never empty.
  route(`GET ${swap}/balance`, () => ({ balance: String(10n ** 30n) }));

  return swapControl(desk, {
    make,
    maintain: (one, isOver) => {
      const others = (state.value.switches ?? []).filter((other) => !isDeepStrictEqual(other, one));
      change({ switches: isOver ? others : [...others, one] });
    },
    plan: (refusal) => change({ refusals: [...state.value.refusals, refusal] }),
    change: (terms, pause = state.value.pause) =>
      change({ pause, terms: { ...state.value.terms, ...terms } }),
  });
}
