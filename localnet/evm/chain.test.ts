import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";

let network: LocalNetwork;
afterEach(async () => {
  jest.restoreAllMocks();
  await network.close();
});

const createNodeCaller =
  (chain: string) =>
  async (of: LocalNetwork, method: string, ...params: unknown[]) => {
    const answer = await fetch(`${of.origin}/net/test/${chain}`, {
      method: "POST",
      body: JSON.stringify({ jsonrpc: "2.0", id: 1, method, params }),
    });
    return ((await answer.json()) as { result: unknown }).result;
  };
const callNode = createNodeCaller("bsc");
const holder = `0x${"ab".repeat(20)}`;

test("a chain and its base fees are the same after a restart, and a reset starts a new chain", async () => {
  const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
  network = await startLocalNetwork({ state });
  // A new address has test coins.
  expect(await callNode(network, "eth_getBalance", holder, "latest")).toBe("0xde0b6b3a7640000");
  const pay = { chain: "bsc", network: "test", to: holder, amount: "5" } as const;
  const hash = await network.control.evmNodes.pay(pay);
  const numbers = () => callNode(network, "eth_blockNumber").then(Number);
  const calm = await numbers();
  network.control.weather.begin({ seed: 7 });
  for (let block = 0; block < 4; block += 1) await network.control.evmNodes.pay(pay);
  const blocks = async () => {
    const all = Array.from(
      { length: (await numbers()) + 1 },
      (_, index) => `0x${index.toString(16)}`,
    );
    return Promise.all(
      all.map((number) => callNode(network, "eth_getBlockByNumber", number, true)),
    ) as Promise<{ baseFeePerGas: string }[]>;
  };
  const before = await blocks();
  const fees = before.map(({ baseFeePerGas }) => Number(baseFeePerGas) / 1e9);
  expect(new Set(fees.slice(0, calm + 1))).toEqual(new Set([1]));
  expect(fees[calm + 1]).not.toBe(1);
  for (const [index, fee] of fees.slice(calm + 1).entries()) {
    expect(Math.abs(fee / fees[calm + index]! - 1)).toBeLessThan(0.12501);
  }
  await network.close();

  network = await startLocalNetwork({ state });
  expect(await blocks()).toEqual(before);
  expect(await callNode(network, "eth_getTransactionReceipt", hash)).toMatchObject({
    status: "0x1",
  });
  await network.close();

  // Older journals don't contain the blocks' base fees.
  const file = path.join(state, "evm-bsc-test.log");
  const lines = readFileSync(file, "utf8").split("\n").slice(0, calm);
  writeFileSync(file, `${lines.join("\n").replaceAll(',"baseFee":"0x3b9aca00"', "")}\n`);
  network = await startLocalNetwork({ state });
  expect(await blocks()).toEqual(before.slice(0, calm + 1));
  network.control.reset();
  expect(await callNode(network, "eth_blockNumber")).toBe("0x0");
  await network.close();
  rmSync(state, { recursive: true });
});

test("the chain's block number and time never go back, even if an idle block is replaced or the machine's clock is set back", async () => {
  network = await startLocalNetwork();
  const vexa = createNodeCaller("vexa");
  const clock = Date.now;
  let ahead = 0;
  jest.spyOn(Date, "now").mockImplementation(() => clock() + ahead);
  // EVM code that returns the time at which it runs.
  const time = async () =>
    Number(await vexa(network, "eth_call", { data: "0x425f5260205ff3" }, "latest"));

  await vexa(network, "eth_getBlockByNumber", "latest", false);
  const number = await vexa(network, "eth_blockNumber");
  const seen = new Set<unknown>();
  for (let round = 0; round < 30; round += 1) {
    ahead += 6000;
    const fresh = vexa(network, "eth_getBlockByNumber", "latest", false);
    const reads = Array.from({ length: 20 }, () => vexa(network, "eth_blockNumber"));
    for (const read of await Promise.all(reads)) seen.add(read);
    await fresh;
  }
  expect([...seen]).toEqual([number]);

  const before = await time();
  ahead -= 60_000;
  expect(await time()).toBeGreaterThanOrEqual(before);
});
