// The service that sells coins: the user places an order, pays to the order's own address, and receives the coins.
import BigNumber from "bignumber.js";
import { type Change, buyControl, type PaymentPart, type Rejection } from "../buy/control";
import { creationSchema, makeOrder, reject } from "../buy/creation";
import { type CoinName, goodsOf, createTills } from "../buy/currencies";
import { optionsOf, type Rates } from "../buy/offers";
import { accountsOf, type BuyOrder, orderJson } from "../buy/orders";
import { externalWallet } from "../buy/externalWallet";
import { isClosed, createOrderStepper, paymentsOf, type Shops, sumOf } from "../buy/progress";
import { type Network, networkOf } from "../mainOrTest";
import { createJobRunner } from "../relays/jobs";
import { type Call, type ServiceContext, Reply } from "../service";
import { inBaseUnits } from "../swap/terms";

/** The VEXA bonus for buying KELV. Amounts are in 10^-18 VEXA, and the ratio is VEXA per KELV. */
const BONUS = {
  enabled: true,
  startTime: "2024-01-01T00:00:00.000Z",
  endTime: "2099-12-31T23:59:59.000Z",
  totalLimit: String(10n ** 24n),
  totalAirdropped: "0",
  ratio: "0.05",
};

type State = {
  /**
   * Coins per dollar, set by the control to override the price. A coin that is missing here gets
   * its rate from `prices`, or from a price of one dollar for DORU and TOVI.
   */
  rates: NonNullable<Change["rates"]>;
  /** The KELV left to sell, in its smallest units. */
  stock: string;
  bonus: typeof BONUS;
  /**
   * A queue: each request to create an order takes the first entry and fails with it.
   */
  refusals: Rejection[];
  /** How long an order waits before each step, in ms. */
  pause: number;
};

export function buy(context: ServiceContext) {
  const { route, keep, prices, buyOrders } = context;
  const state = keep<State>("buy", () => ({
    rates: {},
    stock: String(10n ** 14n),
    bonus: BONUS,
    refusals: [],
    pause: 1000,
  }));
  // Merges only the top level, so a nested object such as `bonus` must be passed whole or its
  // other fields are lost.
  const change = (changes: Partial<State>) => state.set({ ...state.value, ...changes });
  const shopOn = (network: Network) => ({
    tills: createTills(context, network),
    goods: goodsOf(context, network),
  });
  const shops: Shops = { main: shopOn("main"), test: shopOn("test") };

  const rates = (): Rates => {
    // Without an override, the rate is the inverse of the price: at 0.5 dollars per coin, 1 / 0.5
    // gives 2 coins per dollar. ETH below is not inverted and takes no override.
    const perDollar = (coin: CoinName, price: string) =>
      new BigNumber(state.value.rates[coin] ?? new BigNumber(1).div(price));
    return {
      KELV: perDollar("KELV", prices.of("KELV")),
      DORU: perDollar("DORU", "1"),
      TOVI: perDollar("TOVI", "1"),
      ETH: new BigNumber(prices.of("ETH")),
    };
  };

  /**
   * Takes an order's coins and bonus out of the stock (1), or puts them back (-1) if the order ends without a delivery.
   */
  const adjustStock = ({ coin, amount, bonus }: Omit<BuyOrder, "id">, sign: 1n | -1n) => {
    // With sign 1, an order of 300 units of KELV and a bonus of 15 lowers a stock of 1000 to 700
    // and raises `totalAirdropped` from 0 to 15. Sign -1 reverses both. Other coins leave the
    // stock as it is, since it counts only KELV.
    const { stock, bonus: pool } = state.value;
    const promised = BigInt(pool.totalAirdropped) + sign * BigInt(bonus?.amount ?? 0);
    change({
      stock: coin === "KELV" ? String(BigInt(stock) - sign * BigInt(amount)) : stock,
      bonus: { ...pool, totalAirdropped: String(promised) },
    });
  };
  // Yields the bonus for an amount of KELV in its smallest units, or 0 outside the bonus period.
  // It only computes: the bonus counts as promised once `adjustStock` runs for the order.
  const bonusOf = (amount: bigint): bigint => {
    const { enabled, startTime, endTime, totalLimit, totalAirdropped, ratio } = state.value.bonus;
    const now = Date.now();
    if (!enabled || now < Date.parse(startTime) || now > Date.parse(endTime)) return 0n;
    const left = BigInt(totalLimit) - BigInt(totalAirdropped);
    // Dividing by 10^7 removes the 7 decimals of KELV. For 100 KELV, 10^9 units times 5 * 10^16
    // (0.05 with 18 decimals) is 5 * 10^25, which leaves 5 * 10^18, or 5 VEXA.
    const earned = (amount * inBaseUnits(ratio, 18)) / 10n ** 7n;
    // The last bonus is cut to what is left of the limit. `left` is negative if the limit was set
    // below what is already promised, and then the bonus is 0.
    return left <= 0n ? 0n : earned < left ? earned : left;
  };

  // The stepper gets a way to put an order's coins back, because the stock is known only here.
  const advanceOrder = createOrderStepper(context, shops, (order) => adjustStock(order, -1n));
  const startJob = createJobRunner(
    context,
    () => state.value.pause,
    (id) => advanceOrder(Number(id)),
  );
  // Orders that exist when the service starts need a job here, since otherwise only the creation
  // of an order starts one.
  for (const order of buyOrders.all()) {
    if (!order.isHeld && !isClosed(order)) startJob(String(order.id));
  }

  // The part is "half", "rest", or an amount in the currency's smallest units. "rest" looks up
  // what has been paid so far, so it also completes an order after an odd partial payment.
  const payFor = async (order: BuyOrder, part: PaymentPart) => {
    const { network, currency, payTo, asked } = order;
    // Rounds up, so that two halves are never less than the whole: of 101 units, "half" pays 51
    // and "rest" then pays 50.
    const half = (BigInt(asked) + 1n) / 2n;
    const amount =
      part === "half"
        ? half
        : part === "rest"
          ? BigInt(asked) - sumOf(await paymentsOf(shops, order))
          : BigInt(part);
    // The rest of a fully paid order is 0, or negative after an overpayment. Nothing is sent then,
    // and the result is undefined.
    return amount > 0n ? shops[network].tills.of(currency)!.pay(payTo, [amount]) : undefined;
  };

  const base = "/net/:network/buy/v1";
  const apiRoute = (pattern: string, answer: (call: Call) => unknown) => {
    // "GET /orders" becomes "GET /net/:network/buy/v1/orders", so a pattern needs exactly one
    // space between verb and path.
    const [verb, path] = pattern.split(" ");
    route(`${verb} ${base}${path}`, (call) => {
      // Any key will do, as for the node: it only identifies the app.
      if (!call.headers["x-api-key"]) return new Reply(401, { error: "X-API-Key is missing." });
      return answer(call);
    });
  };
  const ownerIn = ({ headers }: Call) => headers["x-detector-root-key"] ?? "";
  // An order counts as the caller's own if it was placed under the key in the header or under one
  // of the accounts that belong to that key, on the same network.
  const ownOrders = (call: Call) => {
    const network = networkOf(call);
    const names = [ownerIn(call), ...accountsOf(network, ownerIn(call))];
    return buyOrders
      .all()
      .filter((order) => order.network === network && names.includes(order.owner));
  };

  apiRoute("GET /orders/purchase-options", (call) => {
    const { tills, goods } = shops[networkOf(call)];
    const today = rates();
    return {
      assets: (Object.keys(goods) as CoinName[]).map((coin) => {
        const { id, symbol, decimals } = goods[coin];
        return { id, symbol, decimals, buyOptions: optionsOf(coin, today) };
      }),
      paymentCurrencies: tills.json(),
      txMaxSpendable: state.value.stock,
    };
  });
  apiRoute("POST /pay-orders", (call) => {
    // A planned refusal comes before all checks of the request, so even an invalid request uses
    // one up. It must leave the queue before `reject` ends the request, or it would hit every
    // later order too.
    const [rejection, ...refusals] = state.value.refusals;
    if (rejection) {
      change({ refusals });
      reject(rejection.message ?? "The order is refused", rejection.status, rejection.code);
    }
    if (!ownerIn(call)) reject("No account is named", 403);
    const body = creationSchema.parse(call.body);
    // An owner can have only one unpaid order at a time on each network.
    if (ownOrders(call).some(({ status }) => status === "pending_payment")) {
      reject("The current account has pending orders. One of them waits for its payment.");
    }
    const network = networkOf(call);
    // Nothing is awaited between reading the stock here and reducing it below, so two requests
    // can't both count on the same coins.
    const shop = { network, ...shops[network], rates: rates(), stock: BigInt(state.value.stock) };
    const [order] = buyOrders.add(makeOrder({ ...shop, bonusOf }, ownerIn(call), body));
    // Comes after `makeOrder`, which needs the stock and the bonus pool as they were before this
    // order.
    adjustStock(order!, 1n);
    startJob(String(order!.id));
    return orderJson(order!);
  });
  apiRoute("GET /orders", (call) => {
    const assetId = call.query.get("assetId");
    const { goods } = shops[networkOf(call)];
    // Newest first. `ownOrders` returns a new array, so sorting it in place doesn't reorder the
    // stored orders.
    return ownOrders(call)
      .filter(({ coin }) => !assetId || goods[coin].id === assetId)
      .sort((one, other) => other.createdAt - one.createdAt)
      .map(orderJson);
  });
  apiRoute("GET /orders/:id", (call) => {
    // Searches only the caller's orders, so another owner's order gives the same 404 as an unknown
    // ID.
    const order = ownOrders(call).find(({ id }) => String(id) === call.params.id);
    return order ? orderJson(order) : reject("Order not found", 404);
  });
  // The service ignores the notice, since only the chain shows whether the order was paid.
  apiRoute("POST /order/notify-payment", () => ({}));
  apiRoute("GET /airdrop", () => state.value.bonus);

  externalWallet(context, shops, payFor);

  return buyControl({
    findOrder: (id) => buyOrders.find(id) ?? reject(`There is no order ${id}.`, 404),
    all: buyOrders.all,
    payFor,
    paymentsOf: (order) => paymentsOf(shops, order),
    move: ({ id }, changes) => buyOrders.change(id, changes),
    end(order, status) {
      // Checked before anything changes, so that ending an order twice can't put its coins back
      // twice.
      if (isClosed(order)) reject("The order has already ended.");
      buyOrders.change(order.id, { status });
      if (order.status !== "expired") adjustStock(order, -1n);
    },
    plan: (rejection) => change({ refusals: [...state.value.refusals, rejection] }),
    // Rates and bonus are merged field by field, since the outer `change` would replace them
    // whole. Passing only a new ratio thus keeps the bonus period and its limit.
    change: ({ rates: newRates, bonus, ...rest }) =>
      change({
        ...rest,
        rates: { ...state.value.rates, ...newRates },
        bonus: { ...state.value.bonus, ...bonus },
      }),
  });
}
