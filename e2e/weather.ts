// Payments of many kinds in bad weather, each on its own local network whose services are slow, fail, and change their
// prices. They run in real time, so the same seed doesn't always lead to exactly the same events.
import { formatCoins } from "../localnet/factsPage";
import { callNode, createTestWallet } from "../localnet/testWallet";
import { oneByOne } from "../localnet/oneByOne";
import { seededRandom } from "../localnet/weather";
import { EMAIL, openCardTab, signIn } from "./cardHolder";
import type { Journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { leavePage, type Payer, continuePayment, readPage } from "./sensibleUser";
import { press, scan, see, typeInto } from "./user";

type Chain =
  | "norvane"
  | "vexa"
  | "ethereum"
  | "bnb-smart-chain"
  | "bitcoin"
  | "solana"
  | "tron"
  | "zcash";

type PaymentSetup = Pick<Scene, "network"> & {
  page: Payer["page"];
  ada: Awaited<ReturnType<typeof savedAccount>>;
  addressOn: (chain: Chain) => string;
  /** The recipient that the user entered, if any. */
  recipient?: string;
};

type Row = {
  name: string;
  /**
   * Fills in the send form, or opens an order's summary. Returns a function that reads how much was paid, in base
   * units.
   */
  open: (setup: PaymentSetup) => Promise<() => Promise<bigint>>;
  decimals: number;
  /** The chain on which the network fee is paid. */
  fee: Chain;
  /** The payment itself is made in that chain's coin. */
  isCoin?: boolean;
  /**
   * The wallet has no coins, so a relay takes its fee in the token, out of the total. If it takes less than shown, the
   * recipient gets the rest.
   */
  relayed?: boolean;
};

const sum = (amounts: (string | number)[]) =>
  amounts.reduce((all, amount) => all + BigInt(amount), 0n);

async function fetchJson(
  { network }: Pick<PaymentSetup, "network">,
  path: string,
  body?: object,
  // oxlint-disable-next-line typescript/no-explicit-any
): Promise<any> {
  const request = body && { method: "POST", body: JSON.stringify(body) };
  return (await fetch(`${network.origin}/net/main/${path}`, request)).json();
}

type BalanceReader = (setup: Pick<PaymentSetup, "network">, address: string) => Promise<bigint>;

const evmBalanceReader =
  (chain: string): BalanceReader =>
  async (setup, address) => {
    const params = [address, "latest"];
    const body = { jsonrpc: "2.0", id: 1, method: "eth_getBalance", params };
    return BigInt((await fetchJson(setup, chain, body)).result);
  };

/** An address's balance in base units. On Norvane, Bitcoin, and Zcash, it includes what's still unconfirmed. */
const BALANCE_READERS: Record<Chain, BalanceReader> = {
  norvane: async ({ network }, address) =>
    BigInt(network.control.mainChain.balance({ address }).totalBalance),
  vexa: evmBalanceReader("vexa"),
  ethereum: evmBalanceReader("ethereum"),
  "bnb-smart-chain": evmBalanceReader("bsc"),
  bitcoin: async (setup, address) => {
    const { chain_stats: one, mempool_stats: other } = await fetchJson(
      setup,
      `bitcoin/address/${address}`,
    );
    return sum([one, other].flatMap((stats) => [stats.funded_txo_sum, -stats.spent_txo_sum]));
  },
  solana: async (setup, address) => {
    const body = { jsonrpc: "2.0", id: 1, method: "getBalance", params: [address] };
    return BigInt((await fetchJson(setup, "solana", body)).result.value);
  },
  tron: async (setup, address) =>
    BigInt((await fetchJson(setup, "tron/wallet/getaccount", { address })).balance ?? 0),
  zcash: async (setup, address) => {
    const { balance, unconfirmedBalance } = await fetchJson(
      setup,
      `zcash/api/v2/address/${address}`,
    );
    return sum([balance, unconfirmedBalance]);
  },
};

const DECIMALS: Record<Chain, number> = {
  norvane: 7,
  vexa: 18,
  ethereum: 18,
  "bnb-smart-chain": 18,
  bitcoin: 8,
  solana: 9,
  tron: 6,
  zcash: 8,
};
/**
 * The most that a payment's fee may be, as a multiple of the fee shown. On some chains, only the block sets the fee.
 * For Bitcoin, the wallet asks again only if the fee has risen by more than a fifth.
 */
const MAX_FEE_FACTORS: Partial<Record<Chain, number>> = {
  vexa: 2,
  ethereum: 2,
  "bnb-smart-chain": 2,
  tron: 2,
  bitcoin: 1.2,
};

const FRIEND = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";

async function fillForm(setup: PaymentSetup, to: string, symbol: string, amount: string) {
  const { page } = setup;
  setup.recipient = to;
  await typeInto(page.getByLabel("Recipient's address"), to);
  await typeInto(page.getByLabel(`Amount of ${symbol}`), amount);
}

const mainChainForm =
  (symbol: "KELV" | "TOVI"): Row["open"] =>
  async (setup) => {
    const { network, page } = setup;
    const { shortAddress: address } = await createTestWallet(network);
    const paid = async () =>
      sum(network.control.mainChain.payments({ address }).map(({ amount }) => amount));
    const before = await paid();
    if (symbol === "TOVI") await page.getByRole("button", { name: /^TOVI/ }).click();
    await press(page, "Send");
    await fillForm(setup, address, symbol, "1.25");
    return async () => (await paid()) - before;
  };

const otherChainRow = (chain: Chain, asset: string, friend: string): Row => ({
  name: asset,
  async open(setup) {
    const { page } = setup;
    // A new address gets its test coins when its balance is first read.
    const before = await BALANCE_READERS[chain](setup, friend);
    await page.getByRole("tab", { name: chain === "vexa" ? "Vexa" : "Other Assets" }).click();
    await press(page, "Send");
    if (chain !== "vexa") {
      await press(page, "Select Asset...");
      await page.getByRole("button", { name: asset }).click();
    }
    await fillForm(setup, friend, asset.split(" ")[0]!, "0.0123");
    return async () => (await BALANCE_READERS[chain](setup, friend)) - before;
  },
  decimals: DECIMALS[chain],
  fee: chain,
  isCoin: true,
});

const rows: Row[] = [
  { name: "KELV", open: mainChainForm("KELV"), decimals: 7, fee: "norvane", isCoin: true },
  { name: "a token", open: mainChainForm("TOVI"), decimals: 2, fee: "norvane" },
  otherChainRow("vexa", "VEXA", FRIEND),
  otherChainRow("ethereum", "ETH Ethereum", FRIEND),
  otherChainRow("bnb-smart-chain", "BNB BSC", FRIEND),
  otherChainRow("bitcoin", "BTC Bitcoin", "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle"),
  otherChainRow("solana", "SOL Solana", "GmaDrppBC7P5ARKV8g3djiwP89vz1jLK23V2GBjuAEGB"),
  otherChainRow("tron", "TRX Tron", "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8"),
  otherChainRow("zcash", "ZEC Zcash", "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC"),
  {
    name: "USDT through the relay",
    async open(setup) {
      const { network, page, addressOn } = setup;
      const { evmNodes, transferRelay } = network.control;
      await evmNodes.pay({ to: addressOn("ethereum"), amount: "50000000", token: "USDT" });
      await page.getByRole("tab", { name: "Other Assets" }).click();
      await press(page, "Send");
      await press(page, "Select Asset...");
      await page.getByRole("button", { name: "USDT Ethereum" }).click();
      await fillForm(setup, FRIEND, "USDT", "5.25");
      await see(page, /^The network fee will be paid in USDT/);
      const isFriend = ({ to }: { to: string }) => to.toLowerCase() === FRIEND.toLowerCase();
      return async () =>
        sum((await transferRelay.paid()).filter(isFriend).flatMap((one) => [one.amount, one.fee]));
    },
    decimals: 6,
    fee: "ethereum",
    relayed: true,
  },
  {
    name: "a swap's deposit",
    async open({ network, page }) {
      const { swapRelay } = network.control;
      await press(page, "Buy/Swap");
      await see(page, /^Balance: /);
      await typeInto(page.getByRole("textbox", { name: "You pay" }), "12.5");
      await press(page, "Buy TOVI");
      await see(page, "Transaction summary");
      const { id } = swapRelay.orders()[0]!;
      return async () => sum((await swapRelay.deposits({ id })).map(({ amount }) => amount));
    },
    decimals: 18,
    fee: "bnb-smart-chain",
  },
  {
    name: "a deposit for Thorchain",
    async open({ network, page, ada, addressOn }) {
      const { thorchain } = network.control;
      const { id } = (await thorchain.create({
        chain: "bitcoin",
        owner: addressOn("ethereum"),
        wallet: addressOn("bitcoin"),
        account: ada.shortAddress,
      })) as { id: string };
      await press(page, /^View Details.*In Progress/);
      await see(page, "Transaction summary");
      return async () => sum((await thorchain.payments({ id })).map(({ amount }) => amount));
    },
    decimals: 8,
    fee: "bitcoin",
    isCoin: true,
  },
  {
    name: "a purchase",
    async open({ network, page }) {
      const { buy } = network.control;
      await press(page, "Buy/Swap");
      await page.getByRole("tab", { name: "KELV" }).click();
      await see(page, /^Balance: /);
      await press(page, /^Pay with/);
      await page.getByRole("radio", { name: /^USDT.*Binance/ }).click();
      await typeInto(page.getByRole("textbox", { name: "You pay" }), "10.5");
      await press(page, "Buy KELV");
      await see(page, "Transaction summary");
      const { id } = buy.orders()[0]!;
      return async () => sum((await buy.payments({ id })).map(({ amount }) => amount));
    },
    decimals: 18,
    fee: "bnb-smart-chain",
  },
  {
    name: "a card's top-up",
    async open({ network, page }) {
      const { card, mainChain } = network.control;
      card.account({ email: EMAIL, cards: [{ balance: "30.00" }] });
      await openCardTab(page);
      await see(page, "Verify your email");
      await signIn({ network }, page, EMAIL);
      await press(page, "Top up");
      await typeInto(page.getByRole("textbox", { name: "Top-up amount (Tovi)" }), "50");
      await page.getByRole("dialog").getByRole("button", { name: "Continue" }).click();
      await see(page, "You Send");
      const { address } = card.records({ email: EMAIL }).intents[0]!;
      return async () => sum(mainChain.payments({ address }).map(({ amount }) => amount));
    },
    decimals: 2,
    fee: "norvane",
  },
  {
    name: "the bridge",
    async open({ network, page, ada }) {
      const { kelvTreasuryAddresses } = await callNode(
        network,
        "kelvsn_wkelvBridgeInfo",
        {},
        { path: "node/v2/public" },
      );
      const address: string = kelvTreasuryAddresses[0];
      const memo = { from: ada.shortAddress, to: address, recipient: FRIEND, value: "1.5" };
      await press(page, "Scan QR");
      await scan(page, JSON.stringify({ memo }));
      await see(page, /Vexa account/);
      await press(page, "Continue");
      await see(page, "Total debited");
      return async () =>
        sum(network.control.mainChain.payments({ address }).map(({ amount }) => amount));
    },
    decimals: 7,
    fee: "norvane",
    isCoin: true,
  },
];

const BAD_WEATHER_MS = 180_000;
const AFTER_WEATHER_MS = 60_000;

/** The line below a caption in the last confirmed sheet. */
function textBelow(sheet: string, caption: RegExp): string {
  const lines = sheet.split("\n");
  const index = lines.findIndex((line) => caption.test(line));
  if (index < 0) throw new Error(`The sheet that the user confirmed has no ${caption}.`);
  return lines[index + 1] ?? "";
}

function amountBelow(sheet: string, caption: RegExp): { value: number; step: number } {
  const text = textBelow(sheet, caption);
  const [digits] = /\d[\d.]*/.exec(text.replaceAll(",", "")) ?? [];
  if (!digits) throw new Error(`The sheet that the user confirmed has no number below ${caption}.`);
  // A sheet may show 50.00 as "50", so the number is exact to at least two decimals.
  return { value: Number(digits), step: 10 ** -Math.max(2, digits.split(".")[1]?.length ?? 0) };
}

const isShortenedFrom = (short: string, address: string) => {
  const [start = "", end = ""] = short.toLowerCase().split("...");
  const fullAddress = address.toLowerCase();
  return start !== "" && fullAddress.startsWith(start) && fullAddress.endsWith(end);
};

const AMOUNT = /^(Send|You pay)$/;
const FEE = /^(Network fee|Gas fee|Network gas)$/;

type PaymentFacts = {
  row: Row;
  /** `amount` is what the chain or a service's records show as paid, `spent` what left the payer's balance. */
  amount: bigint;
  spent: bigint;
  recipient?: string;
  /** Undefined if the user never pressed the final "Confirm". */
  sheet?: string;
};

/** Checks that the payment and its fee match what the user last confirmed. */
function assertPaidAsConfirmed({ row, amount, spent, recipient, sheet }: PaymentFacts) {
  const toCoins = (units: bigint, decimals: number) => Number(formatCoins(units, decimals, ""));
  if (sheet === undefined) {
    if (amount + spent > 0n) throw new Error(`${spent} was spent without the user's confirmation.`);
    return;
  }
  const to = recipient && textBelow(sheet, /^To$/);
  if (to && !isShortenedFrom(to, recipient))
    throw new Error(`The sheet that the user confirmed shows another recipient: ${to}.`);
  const confirmed = amountBelow(sheet, row.relayed ? /^Total debited$/ : AMOUNT);
  if (amount > 0n && Math.abs(toCoins(amount, row.decimals) - confirmed.value) >= confirmed.step)
    throw new Error(`${amount} base units were paid, but the user confirmed ${confirmed.value}.`);
  // A dash means that no fee was shown, so there's nothing to compare.
  if (row.relayed || /^[-—]$/.test(textBelow(sheet, FEE))) return;
  // Check this even if nothing was paid, since the coins may have gone to someone else.
  const cost = toCoins(spent - (row.isCoin ? amount : 0n), DECIMALS[row.fee]);
  const fee = amountBelow(sheet, FEE);
  if (cost > (MAX_FEE_FACTORS[row.fee] ?? 1) * fee.value + fee.step)
    throw new Error(`The fee was ${cost}, but the user confirmed ${fee.value}.`);
}

/** Runs before the bad weather begins. */
async function prepare(scene: Scene, row: Row) {
  const { network } = scene;
  if (row.relayed) network.control.evmNodes.change({ welcomeCoins: false });
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  const wallets = await waitForWallets(page, ada.name);
  const addressOn = (chain: Chain) =>
    chain === "norvane" ? ada.shortAddress : wallets[chain]!.address;
  const setup: PaymentSetup = { network, page, ada, addressOn };
  const paid = await row.open(setup);
  const { recipient } = setup;
  return {
    page,
    paid,
    recipient,
    readBalance: () => BALANCE_READERS[row.fee](setup, addressOn(row.fee)),
  };
}

/** Startup takes a lot of processor time, and the rest is mostly waiting, so only two payments start at a time. */
const startQueues = [oneByOne(prepare), oneByOne(prepare)];

async function runPayment(scene: Scene, row: Row, readingMs: number, seed: number) {
  const { page, paid, recipient, readBalance } = await startQueues[seed % startQueues.length]!(
    scene,
    row,
  );
  const before = await readBalance();
  const { weather, calls } = scene.network.control;

  page.setDefaultTimeout(10_000);
  const payer: Payer = { page, readingMs, diary: [] };
  weather.begin({ seed });
  try {
    await continuePayment(payer, BAD_WEATHER_MS);
    weather.end();
    await page.waitForTimeout(AFTER_WEATHER_MS);
    const firstOutcome = (await readPage(page)).outcome;
    // If the outcome is still unclear, the user continues with what the page offers. That must lead to one payment or a
    // clear failure.
    payer.hasCheckedHistory = true;
    const outcome =
      firstOutcome === "unclear" ? await continuePayment(payer, AFTER_WEATHER_MS) : firstOutcome;
    const amount = await paid();
    const summary = `shown: ${firstOutcome}, then ${outcome}; paid ${amount}`;
    if (outcome === "nothing") throw new Error(`The page never showed an outcome (${summary}).`);
    if (amount === 0n && outcome !== "unpaid")
      throw new Error(`Nothing was paid, but the page doesn't say so (${summary}).`);
    if (amount > 0n && outcome === "unpaid")
      throw new Error(`The page says that nothing was paid, but it was (${summary}).`);
    assertPaidAsConfirmed({
      row,
      amount,
      recipient,
      sheet: payer.confirmedText,
      spent: before - (await readBalance()),
    });
    await leavePage(payer);
    // The page never said whether it was paid, so the user must be able to find the payment here.
    if (outcome === "unclear") {
      const { value } = amountBelow(payer.confirmedText ?? "", AMOUNT);
      await see(page, new RegExp(`(?<![\\d.])${value}(?!\\d)|Completed`));
    }
  } catch (error) {
    const faultyCalls = calls()
      .filter(({ weather }) => weather && (weather.delay > 5000 || Object.keys(weather).length > 1))
      .map(({ at, method, path, weather }) =>
        [at.slice(11, 19), method, path, JSON.stringify(weather)].join(" "),
      );
    const report = [
      "What the user saw and pressed:",
      ...payer.diary,
      payer.confirmedText,
      "Requests that were slow or failed:",
      ...faultyCalls,
    ];
    throw new Error([String(error), ...report].join("\n"), { cause: error });
  }
}

/** The longest a user takes to read before the final confirmation. */
const MAX_READING_MS = 30_000;
/** The most a device's clock can be off, in either direction. */
const MAX_CLOCK_OFFSET_MS = 120_000;

export const weatherJourneys = (seed: number): Journey[] =>
  rows.map((row, index) => {
    const [clock, patience] = seededRandom(seed, row.name);
    return {
      name: `weather ${seed}: ${row.name}`,
      // Payments of the same kind make the same calls, so each gets its own weather.
      walk: (scene) =>
        runPayment(scene, row, Math.round(MAX_READING_MS * patience), 100 * seed + index),
      view: { clockAhead: Math.round(MAX_CLOCK_OFFSET_MS * (2 * clock - 1)) },
    };
  });
