// The swap relay's second trade: the token against the coins of six chains, routed through Thorchain. No node of
// Thorchain runs here, since no wallet speaks to one; the relay plays what would come of it.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Network, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { openJobs } from "../relays/jobs";
import { signerOfRequest } from "../relays/requestSignature";
import type { Call, Desk } from "../service";
import { refuse } from "../swap/creation";
import { hotWalletOf } from "../swap/purses";
import { coinChains, COINS, vaultOf } from "../thorchain/coins";
import { type Refusal, thorchainControl } from "../thorchain/control";
import {
  accountIn,
  chainNamed,
  creation,
  type Halts,
  makeOrder,
  offerOrRefuse,
  quoteRequest,
  rivalOf,
} from "../thorchain/creation";
import { isBuy, isOpen, memoOf, type Order, orderJson, withOverrides } from "../thorchain/orders";
import { depositNamed, isClosed, paymentsFor, takeFurther } from "../thorchain/progress";
import { FIRST_TERMS, type Offer, offerJson, type Terms } from "../thorchain/quotes";

type Quote = { id: string; network: Network; owner: string; expiresAt: number; offer: Offer };

type State = {
  terms: Terms;
  /** How long an order stays at each status, in ms. */
  pause: number;
  quoteSeconds: number;
  halts: Halts;
  refusals: Refusal[];
  quotes: Quote[];
};

/** Who asks for an older quote hears that it has expired, as for one that never was. */
const QUOTES_KEPT = 200;
const PAGE = 50;

const signerOf = (call: Call) => signerOfRequest(call, `/net/${call.params.network}/swap-relay`);

export function thorchain(desk: Desk) {
  const { route, keep, thorchainOrders, prices } = desk;
  const state = keep<State>("thorchain", () => ({
    terms: FIRST_TERMS,
    pause: 2000,
    quoteSeconds: 60,
    halts: {},
    refusals: [],
    quotes: [],
  }));
  const change = (part: Partial<State>) => state.set({ ...state.value, ...part });

  const followed = new Set<string>();
  const takeOn = openJobs(
    desk,
    () => state.value.pause,
    async (id) => {
      await takeFurther(desk, id);
      const order = thorchainOrders.find(id);
      const goesOn = order !== undefined && !isClosed(order);
      if (!goesOn) followed.delete(id);
      return goesOn;
    },
  );
  /** Two jobs for one order would pay it out twice. */
  const follow = ({ id }: Order) => {
    if (followed.has(id)) return;
    followed.add(id);
    takeOn(id);
  };
  for (const order of thorchainOrders.all()) if (!isClosed(order)) follow(order);

  const refuseAsPlanned = (at: Refusal["at"]) => {
    const found = state.value.refusals.find((refusal) => refusal.at === at);
    if (!found) return;
    change({ refusals: state.value.refusals.filter((other) => other !== found) });
    const { code, status, existingOrderId } = found;
    refuse(code, "Refused by order.", status, { existing_order_id: existingOrderId });
  };

  const answerOf = (order: Order) => {
    const { network, offer } = order;
    const { address: token } = hotWalletOf(desk, { network, chain: "norvane" });
    return orderJson(order, { token, router: vaultOf(desk, network, offer.chain).router });
  };
  const take = (order: Order) => {
    thorchainOrders.add(order);
    follow(order);
  };

  const ownOrderOf = (call: Call): Order => {
    const signer = signerOf(call);
    const found = thorchainOrders.find(decodeURIComponent(call.params.id ?? ""));
    const isOwn = found?.network === networkOf(call) && found.owner === signer;
    return isOwn ? found : refuse("not_found", "No such order.", 404);
  };

  const base = "/net/:network/swap-relay/swap/thorchain";
  // What makes or changes an order comes one after another: a draft must not become two orders.
  const inTurn = oneByOne((call: Call, answer: (call: Call) => Promise<unknown>) => answer(call));
  const act = (pattern: string, answer: (call: Call) => Promise<unknown>) =>
    route(pattern, (call) => inTurn(call, answer));

  route(`GET ${base}/counter-assets`, (call) => {
    signerOf(call);
    return coinChains.map((chain) => {
      const { symbol, decimals } = COINS[chain];
      const reason = state.value.halts[chain];
      return { chain, symbol, decimals, available: !reason, ...(reason && { reason }) };
    });
  });

  route(`POST ${base}/quote`, (call) => {
    const owner = signerOf(call);
    const { kind, coin_chain: name, amount_in: amountIn } = quoteRequest.parse(call.body);
    refuseAsPlanned("quote");
    const { terms, halts, quoteSeconds, quotes } = state.value;
    const chain = chainNamed(name, halts);
    const offer = offerOrRefuse(desk, terms, { kind, chain, amountIn });
    const quote = {
      id: randomUUID(),
      network: networkOf(call),
      owner,
      expiresAt: Date.now() + quoteSeconds * 1000,
      offer,
    };
    change({ quotes: [...quotes, quote].slice(-QUOTES_KEPT) });
    return {
      quote_id: quote.id,
      expires_at: new Date(quote.expiresAt).toISOString(),
      ...offerJson(prices, terms, offer),
    };
  });

  act(`POST ${base}/orders`, async (call) => {
    const owner = signerOf(call);
    const network = networkOf(call);
    const body = creation.parse(call.body);
    refuseAsPlanned("create");
    const quote = state.value.quotes.find(
      (one) => one.id === body.quote_id && one.owner === owner && one.network === network,
    );
    const { kind, client_key: clientKey } = body;

    const former = thorchainOrders
      .all()
      .find((order) => order.owner === owner && order.clientKey === clientKey);
    if (former) {
      const { offer } = former;
      const isSame =
        former.network === network &&
        offer.kind === kind &&
        offer.chain === body.coin_chain &&
        // The quote that it was made with may be long forgotten.
        (former.quoteId === body.quote_id || offer.amountIn === quote?.offer.amountIn);
      return isSame
        ? answerOf(former)
        : refuse("client_key_conflict", "This draft has become another order.", 409);
    }

    const chain = chainNamed(body.coin_chain, state.value.halts);
    const rival = rivalOf(desk, network, owner, { kind, chain });
    if (rival)
      refuse("active_order", "An order waits for its payment.", 409, {
        existing_order_id: rival.id,
      });
    if (!quote || Date.now() >= quote.expiresAt) {
      return refuse("quote_expired", "The quote has expired.", 409);
    }
    const { offer } = quote;
    if (offer.kind !== kind || offer.chain !== chain) {
      refuse("asset_mismatch", "The quote was for another swap.");
    }
    const today = offerOrRefuse(desk, state.value.terms, offer);
    if (BigInt(today.estimatedOut) < BigInt(offer.minimumOut)) {
      refuse("quote_changed", "The price has moved too far.", 409);
    }
    const order = await makeOrder(desk, {
      network,
      owner,
      clientKey,
      quoteId: quote.id,
      offer,
      wallet: body.coin_address,
      account: accountIn(body, kind),
    });
    take(order);
    return answerOf(order);
  });

  route(`GET ${base}/orders`, (call) => {
    const signer = signerOf(call);
    const first = Number(call.query.get("cursor") || 0);
    const end = first + Number(call.query.get("limit") ?? PAGE);
    const mine = thorchainOrders
      .all()
      .filter(({ network, owner }) => network === networkOf(call) && owner === signer)
      .sort((one, other) => other.createdAt - one.createdAt);
    return {
      orders: mine.slice(first, end).map(answerOf),
      next_cursor: end < mine.length ? String(end) : "",
    };
  });
  route(`GET ${base}/orders/:id`, (call) => answerOf(ownOrderOf(call)));

  route(`GET ${base}/orders/:id/customer-deposit`, async (call) => {
    const order = ownOrderOf(call);
    refuseAsPlanned("instruction");
    const { offer, network, expiresAt, wishes, wallet } = order;
    if (!isBuy(order)) refuse("not_found", "This order is paid with the token.", 404);
    if (!isOpen(order) || order.payment) refuse("not_payable", "It takes no deposit now.", 409);
    if (Date.now() >= expiresAt) refuse("quote_expired", "The order has expired.", 409);
    const chain = chainNamed(offer.chain, state.value.halts);
    const vault = vaultOf(desk, network, chain);
    const { amountIn: amount } = offer;
    const memo = memoOf(order);
    const expiry = Math.floor(expiresAt / 1000);
    const { decoded, ...more } = (await vault.callOf?.({ amount, memo, wallet, expiry })) ?? {};
    const instruction = {
      chain,
      family: COINS[chain].family,
      to: vault.address,
      value: amount,
      memo,
      deposit_expiry: expiry,
      ...more,
      decoded: {
        vault: vault.address,
        asset: COINS[chain].asset,
        amount,
        memo,
        destination_deposit_address: order.legAddress,
        limit_1e8: offer.minimumStable,
        ...decoded,
      },
    };
    return withOverrides(instruction, wishes.instruction);
  });

  act(`POST ${base}/orders/:id/customer-deposit`, async (call) => {
    const { id, payment } = ownOrderOf(call);
    const { tx_hash: hash } = z.object({ tx_hash: z.string().min(1) }).parse(call.body);
    refuseAsPlanned("report");
    if (payment?.hash.toLowerCase() === hash.toLowerCase()) return answerOf(ownOrderOf(call));
    if (payment) refuse("already_deposited", "Another deposit has paid this order.", 409);
    const found = await depositNamed(desk, ownOrderOf(call), hash);
    const order = ownOrderOf(call);
    if (!found || !isBuy(order)) {
      // Not seen yet, or never to be: the wallet that is sure of it tells it again.
      return refuse("deposit_not_found", "The chain shows no such deposit for this order.", 409);
    }
    const isLate = !isOpen(order) || Date.now() >= order.expiresAt;
    const isExact = found.amount === order.offer.amountIn;
    const { amount, from } = found;
    thorchainOrders.change(id, {
      payment: { hash: found.hash, from, amount },
      goesBack: isLate || !isExact,
      // Whoever has seen the order's end looks no more, unless it goes on.
      ...(!isOpen(order) && found.isSettled && { status: "coin_sent" }),
    });
    follow(order);
    return answerOf(ownOrderOf(call));
  });

  act(`POST ${base}/orders/:id/cancel`, async (call) => {
    const { id } = ownOrderOf(call);
    refuseAsPlanned("cancel");
    const isPaid =
      !isBuy(ownOrderOf(call)) && (await paymentsFor(desk, ownOrderOf(call))).length > 0;
    const order = ownOrderOf(call);
    if (isPaid || order.payment || !isOpen(order)) {
      refuse("not_cancellable", "It is paid, or over.", 409);
    }
    thorchainOrders.change(id, { status: "cancelled" });
    return answerOf(ownOrderOf(call));
  });

  return thorchainControl(desk, {
    settings: () => state.value,
    change,
    halt: (chain, reason) => change({ halts: { ...state.value.halts, [chain]: reason } }),
    plan: (refusal) => change({ refusals: [...state.value.refusals, refusal] }),
    take,
    answerOf,
  });
}
