import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";

const ask = async ({ origin }: LocalNetwork, method: string, ...params: unknown[]) => {
  const answer = await fetch(`${origin}/net/test/bsc`, {
    method: "POST",
    body: JSON.stringify({ jsonrpc: "2.0", id: 1, method, params }),
  });
  return ((await answer.json()) as { result: unknown }).result;
};
const holder = `0x${"ab".repeat(20)}`;

test("a chain is the same one after a restart, and a new one after a reset", async () => {
  const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
  let network = await startLocalNetwork({ state });
  // Whoever looks first finds test coins.
  expect(await ask(network, "eth_getBalance", holder, "latest")).toBe("0xde0b6b3a7640000");
  const pay = { chain: "bsc", network: "test", to: holder, amount: "5" } as const;
  const hash = await network.control.evmNodes.pay(pay);
  const number = await ask(network, "eth_blockNumber");
  const before = await ask(network, "eth_getBlockByNumber", number, true);
  await network.close();

  network = await startLocalNetwork({ state });
  expect(await ask(network, "eth_getBlockByNumber", number, true)).toEqual(before);
  expect(await ask(network, "eth_getTransactionReceipt", hash)).toMatchObject({ status: "0x1" });
  network.control.reset();
  expect(await ask(network, "eth_blockNumber")).toBe("0x0");
  await network.close();
  rmSync(state, { recursive: true });
});
