// Splitting transfers that paid out several swaps into a row for each, in a long history. Also the time from the
// relay's response to an order's summary.
import { pageScript } from "../pageScript";
import { type Bench, median } from "./measurement";
import { summaryScript } from "./summaryScript";
import { openSavedWallet } from "./openSavedWallet";

const ROUNDS = 7;
const ROWS = 10_000;
const ORDERS = 150;

const SPLIT_SCRIPT = `
  import { expandSwapPayoutTransactions, indexCompletedBuyPayouts } from "./src/swap/relay/payouts";
  window.timeToSplit = (rowCount, orderCount, rounds) => {
    const orders = Array.from({ length: orderCount }, (_, index) => ({
      swap_id: "s" + index,
      direction: "buy_nvt",
      status: "completed",
      chain: "bsc",
      token: "usdt",
      nvt_identifier: "tovi",
      amount_out: "10",
      target_tx_hash: "tx" + (index >> 1),
    }));
    const nvt = { identifier: "tovi", operation: "transfer", recvAmount: "20", sendAmount: "0" };
    const transactions = Array.from({ length: rowCount }, (_, index) => ({ txId: "tx" + index, nvt }));
    const times = [];
    for (let round = 0; round < rounds; round += 1) {
      const start = performance.now();
      const rows = expandSwapPayoutTransactions({
        transactions,
        historyReady: true,
        ordersByHash: indexCompletedBuyPayouts(orders),
        txId: (row) => row.txId,
        nvt: (row) => row.nvt,
        withSplit: (row, amount, swapId) => ({ ...row, swapId, nvt: { ...nvt, recvAmount: amount } }),
      });
      times.push(performance.now() - start);
      if (rows.length !== rowCount + orderCount / 2) throw new Error("The rows were split incorrectly");
    }
    return times;
  };`;

export const bench: Bench = async (stage) => {
  const { network, account, page, close } = await openSavedWallet(stage);
  await page.goto("/otherAssetsSwapHistory");
  await page.getByText("No swaps yet.").waitFor();
  const walletOf = () =>
    network.control
      .calls({ path: "/swap/history" })
      .map(({ query }) => query.recipient ?? "")
      .find((address) => address.startsWith("0x"));
  while (!walletOf()) await page.waitForTimeout(100);
  const { swapRelay } = network.control;
  const { id } = await swapRelay.create({ wallet: walletOf()!, account: account.shortAddress });
  await page.reload();
  const summaries: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.getByText(id).waitFor();
    summaries.push(await page.evaluate<number>(summaryScript(`find(${JSON.stringify(id)})`, id)));
    await page.getByRole("button", { name: "Back", exact: true }).click();
    await page.waitForTimeout(500);
  }
  await page.goto("/net/app-data/ads/data.json");
  await page.addScriptTag({ content: await pageScript(SPLIT_SCRIPT) });
  const splits = await page.evaluate<number[]>(`timeToSplit(${ROWS}, ${ORDERS}, ${ROUNDS})`);
  await close();
  return [
    {
      name: "From the relay's response to the summary of a swap",
      value: `${summaries[0]?.toFixed(0)} ms at first, then ${median(summaries).toFixed(0)} ms`,
      goal: "below 100 ms",
    },
    {
      name: `Splitting ${ROWS} rows of the history among ${ORDERS} swaps`,
      value: `${splits[0]?.toFixed(0)} ms at first, then ${median(splits).toFixed(0)} ms`,
      goal: "below 20 ms",
    },
  ];
};
