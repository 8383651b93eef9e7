// The swap relay's other kind of swap: TOVI for the coins of six chains, and back, routed through Thorchain. There's no
// Thorchain node here, since wallets never talk to one. The relay simulates the results.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Network, networkOf } from "../mainOrTest";
import { oneByOne } from "../oneByOne";
import { createJobRunner } from "../relays/jobs";
import { signerOfRequest } from "../relays/requestSignature";
import type { Call, ServiceContext } from "../service";
import { reject } from "../swap/creation";
import { hotWalletOf } from "../swap/hotWallets";
import { coinChains, COINS, vaultOf } from "../thorchain/coins";
import { type Rejection, thorchainControl } from "../thorchain/control";
import {
  accountIn,
  findChain,
  creationSchema,
  type Halts,
  makeOrder,
  requireOffer,
  quoteRequestSchema,
  unpaidOrderOf,
} from "../thorchain/creation";
import { isBuy, isOpen, memoOf, type Order, orderJson, withOverrides } from "../thorchain/orders";
import { findDeposit, isClosed, paymentsFor, advanceOrder } from "../thorchain/progress";
import { DEFAULT_TERMS, type Offer, offerJson, type Terms } from "../thorchain/quotes";

/**
 * The owner and network are stored with the offer because order creation looks a quote up by ID,
 * owner and network together. `expiresAt` is in ms and is fixed when the quote is made, so a later
 * change of `quoteSeconds` leaves it as it is.
 */
type Quote = { id: string; network: Network; owner: string; expiresAt: number; offer: Offer };

type State = {
  terms: Terms;
  /** How long an order stays at each status, in ms. */
  pause: number;
  quoteSeconds: number;
  /**
   * Holds the reason for each halted chain. A chain without an entry, or with an empty reason, is
   * listed as available.
   */
  halts: Halts;
  /**
   * Each refusal is used up by the first request that reaches its step.
   */
  refusals: Rejection[];
  quotes: Quote[];
};

/** Older quotes are dropped. Using one fails as if it had expired. */
const MAX_QUOTES = 200;
const PAGE = 50;

const signerOf = (call: Call) => signerOfRequest(call, `/net/${call.params.network}/swap-relay`);

export function thorchain(context: ServiceContext) {
  const { route, keep, thorchainOrders, prices } = context;
  const state = keep<State>("thorchain", () => ({
    terms: DEFAULT_TERMS,
    pause: 2000,
    quoteSeconds: 60,
    halts: {},
    refusals: [],
    quotes: [],
  }));
  // The merge is shallow: a given field replaces the old one whole. Callers that add to a list or
  // to `halts` therefore have to spread the current value themselves.
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });

  // This set isn't part of the kept state, so it starts out empty. That's why the loop below
  // starts a job again for every order that isn't closed.
  const ordersWithJob = new Set<string>();
  const startJob = createJobRunner(
    context,
    () => state.value.pause,
    async (id) => {
      await advanceOrder(context, id);
      // The order is read again because `advanceOrder` may have changed it. Once it's closed or
      // gone, its ID leaves the set, so that a late deposit can start a new job for the same
      // order.
      const order = thorchainOrders.find(id);
      const goesOn = order !== undefined && !isClosed(order);
      if (!goesOn) ordersWithJob.delete(id);
      return goesOn;
    },
  );
  /** Never start two jobs for one order: they would pay it out twice. */
  const startOrderJob = ({ id }: Order) => {
    if (ordersWithJob.has(id)) return;
    ordersWithJob.add(id);
    startJob(id);
  };
  for (const order of thorchainOrders.all()) if (!isClosed(order)) startOrderJob(order);

  // Takes the first planned refusal for this step and removes it before `reject` throws, so the
  // client's next try gets through unless another one is planned. The routes call it after parsing
  // the request, so a malformed request doesn't use up a refusal.
  const rejectIfPlanned = (at: Rejection["at"]) => {
    const found = state.value.refusals.find((rejection) => rejection.at === at);
    if (!found) return;
    change({ refusals: state.value.refusals.filter((other) => other !== found) });
    const { code, status, existingOrderId } = found;
    reject(code, "Refused by order.", status, { existing_order_id: existingOrderId });
  };

  const answerOf = (order: Order) => {
    const { network, offer } = order;
    const { address: token } = hotWalletOf(context, { network, chain: "norvane" });
    return orderJson(order, { token, router: vaultOf(context, network, offer.chain).router });
  };
  const addOrder = (order: Order) => {
    thorchainOrders.add(order);
    startOrderJob(order);
  };

  // An unknown ID, another network and another owner all lead to the same 404. The handlers call
  // this again after an await to get the order's current state, since its job runs alongside the
  // requests.
  const ownOrderOf = (call: Call): Order => {
    const signer = signerOf(call);
    const found = thorchainOrders.find(decodeURIComponent(call.params.id ?? ""));
    const isOwn = found?.network === networkOf(call) && found.owner === signer;
    return isOwn ? found : reject("not_found", "No such order.", 404);
  };

  const base = "/net/:network/swap-relay/swap/thorchain";
  // Requests that create or change an order run one after another, so that one draft can't become two orders.
  const inTurn = oneByOne((call: Call, answer: (call: Call) => Promise<unknown>) => answer(call));
  // Creating, reporting and canceling share the one queue of `inTurn`, across all accounts. The
  // order jobs and the plain routes don't wait in it.
  const serialRoute = (pattern: string, answer: (call: Call) => Promise<unknown>) =>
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
    const { kind, coin_chain: name, amount_in: amountIn } = quoteRequestSchema.parse(call.body);
    rejectIfPlanned("quote");
    const { terms, halts, quoteSeconds, quotes } = state.value;
    const chain = findChain(name, halts);
    const offer = requireOffer(context, terms, { kind, chain, amountIn });
    const quote = {
      id: randomUUID(),
      network: networkOf(call),
      owner,
      expiresAt: Date.now() + quoteSeconds * 1000,
      offer,
    };
    // The newest quote is at the end, so the slice drops from the front: with 200 stored, the next
    // one pushes out the first. This route isn't in the queue, but nothing between reading
    // `quotes` and this write awaits, so no other request's quote gets lost.
    change({ quotes: [...quotes, quote].slice(-MAX_QUOTES) });
    return {
      quote_id: quote.id,
      expires_at: new Date(quote.expiresAt).toISOString(),
      ...offerJson(prices, terms, offer),
    };
  });

  serialRoute(`POST ${base}/orders`, async (call) => {
    const owner = signerOf(call);
    const network = networkOf(call);
    const body = creationSchema.parse(call.body);
    rejectIfPlanned("create");
    // A missing quote isn't refused yet, because a repeated request has to get its order even
    // after the quote was dropped.
    const quote = state.value.quotes.find(
      (one) => one.id === body.quote_id && one.owner === owner && one.network === network,
    );
    const { kind, client_key: clientKey } = body;

    // The key is looked up across both networks, so using it again on the other network is a
    // conflict and not a new order.
    const former = thorchainOrders
      .all()
      .find((order) => order.owner === owner && order.clientKey === clientKey);
    // A repeated request ends here, before the checks for new orders. Further down, its own unpaid
    // order could block it, or its quote could have expired by now. A repeat with a newer quote
    // also counts as the same if the amount is equal.
    if (former) {
      const { offer } = former;
      const isSame =
        former.network === network &&
        offer.kind === kind &&
        offer.chain === body.coin_chain &&
        // The IDs are compared first, since the original quote may have been dropped already.
        (former.quoteId === body.quote_id || offer.amountIn === quote?.offer.amountIn);
      return isSame
        ? answerOf(former)
        : reject("client_key_conflict", "This draft has become another order.", 409);
    }

    const chain = findChain(body.coin_chain, state.value.halts);
    const unpaidOrder = unpaidOrderOf(context, network, owner, { kind, chain });
    if (unpaidOrder)
      reject("active_order", "An order waits for its payment.", 409, {
        existing_order_id: unpaidOrder.id,
      });
    if (!quote || Date.now() >= quote.expiresAt) {
      return reject("quote_expired", "The quote has expired.", 409);
    }
    const { offer } = quote;
    if (offer.kind !== kind || offer.chain !== chain) {
      reject("asset_mismatch", "The quote was for another swap.");
    }
    // The offer is calculated again at today's terms, only to compare it. With a quoted minimum of
    // 970, an estimate of 970 passes and 969 is refused. The order itself then takes the offer as
    // it was quoted.
    const today = requireOffer(context, state.value.terms, offer);
    if (BigInt(today.estimatedOut) < BigInt(offer.minimumOut)) {
      reject("quote_changed", "The price has moved too far.", 409);
    }
    const order = await makeOrder(context, {
      network,
      owner,
      clientKey,
      quoteId: quote.id,
      offer,
      wallet: body.coin_address,
      account: accountIn(body, kind),
    });
    addOrder(order);
    return answerOf(order);
  });

  route(`GET ${base}/orders`, (call) => {
    const signer = signerOf(call);
    // The cursor is an offset into the list, newest first. `||` also turns the empty cursor of a
    // last page into 0. With 120 orders and a limit of 50, the cursors are "50", "100" and then
    // "".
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
    rejectIfPlanned("instruction");
    const { offer, network, expiresAt, wishes, wallet } = order;
    if (!isBuy(order)) reject("not_found", "This order is paid with the token.", 404);
    if (!isOpen(order) || order.payment) reject("not_payable", "It takes no deposit now.", 409);
    if (Date.now() >= expiresAt) reject("quote_expired", "The order has expired.", 409);
    const chain = findChain(offer.chain, state.value.halts);
    const vault = vaultOf(context, network, chain);
    const { amountIn: amount } = offer;
    const memo = memoOf(order);
    // Milliseconds become whole seconds, rounded down, so the deadline in the instruction is never
    // later than the order's own.
    const expiry = Math.floor(expiresAt / 1000);
    // A vault without `callOf` adds nothing, and the common fields below are the whole
    // instruction. Otherwise its fields are spread after the common ones and replace those of the
    // same name. `decoded` is taken out first so that it gets merged instead of replacing the
    // common details.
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

  serialRoute(`POST ${base}/orders/:id/customer-deposit`, async (call) => {
    const { id, payment } = ownOrderOf(call);
    const { tx_hash: hash } = z.object({ tx_hash: z.string().min(1) }).parse(call.body);
    rejectIfPlanned("report");
    // Reporting the same deposit again succeeds, whatever the case of the hash's letters. A
    // different hash is refused once a payment is recorded.
    if (payment?.hash.toLowerCase() === hash.toLowerCase()) return answerOf(ownOrderOf(call));
    if (payment) reject("already_deposited", "Another deposit has paid this order.", 409);
    const found = await findDeposit(context, ownOrderOf(call), hash);
    // The order is read again because its job may have changed it, or closed it, while the chain
    // was searched.
    const order = ownOrderOf(call);
    if (!found || !isBuy(order)) {
      // The deposit may not have reached the chain yet. If so, the wallet reports it again later.
      return reject("deposit_not_found", "The chain shows no such deposit for this order.", 409);
    }
    // A deposit is recorded even if it can't be used, but `goesBack` marks it. That happens when
    // it comes late, or when its amount differs at all: for an offer of 1000, both 999 and 1001 go
    // back.
    const isLate = !isOpen(order) || Date.now() >= order.expiresAt;
    const isExact = found.amount === order.offer.amountIn;
    const { amount, from } = found;
    thorchainOrders.change(id, {
      payment: { hash: found.hash, from, amount },
      goesBack: isLate || !isExact,
      // Clients stop polling an order that has ended, so a late deposit has to reopen it immediately.
      ...(!isOpen(order) && found.isSettled && { status: "coin_sent" }),
    });
    // If the order had ended, its job has stopped and a new one starts here. If the job is still
    // running, this does nothing.
    startOrderJob(order);
    return answerOf(ownOrderOf(call));
  });

  serialRoute(`POST ${base}/orders/:id/cancel`, async (call) => {
    const { id } = ownOrderOf(call);
    rejectIfPlanned("cancel");
    // An order paid with the token may have payments on the chain that it doesn't show yet, so
    // those are looked up first. For a purchase, the recorded payment decides.
    const isPaid =
      !isBuy(ownOrderOf(call)) && (await paymentsFor(context, ownOrderOf(call))).length > 0;
    // Read after the search, so that the status checked here is the one that gets changed: nothing
    // awaits between this line and the change to "cancelled".
    const order = ownOrderOf(call);
    if (isPaid || order.payment || !isOpen(order)) {
      reject("not_cancellable", "It is paid, or over.", 409);
    }
    thorchainOrders.change(id, { status: "cancelled" });
    return answerOf(ownOrderOf(call));
  });

  return thorchainControl(context, {
    settings: () => state.value,
    change,
    halt: (chain, reason) => change({ halts: { ...state.value.halts, [chain]: reason } }),
    plan: (rejection) => change({ refusals: [...state.value.refusals, rejection] }),
    take: addOrder,
    answerOf,
  });
}
