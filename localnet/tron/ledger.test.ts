/*
 * Tests that a Tron ledger rebuilds the same state from its journal, seen through the HTTP API of
 * a whole network, and that a ledger created directly refuses work once it has ended.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { type LocalNetwork, startLocalNetwork } from "../network";
import { createState } from "../state";
import { createTronLedgers } from "./networks";

const holder = "TCLBgkbfVkJroVBJVqBEsxtPNQEQMTQCLQ";

const pictureOf = async ({ origin }: LocalNetwork) => {
  // Sends a POST if there's a body, otherwise a GET.
  const read = async (where: string, body?: object) => {
    const options = body && { method: "POST", body: JSON.stringify(body) };
    return (await fetch(`${origin}/net/test/tron/${where}`, options)).json() as Promise<unknown>;
  };
  return {
    account: await read("wallet/getaccount", { address: holder }),
    coins: await read(`v1/accounts/${holder}/transactions`),
    tokens: await read(`v1/accounts/${holder}/transactions/trc20`),
  };
};

test("a Tron account's balance and transactions are the same after a restart", async () => {
  const state = mkdtempSync(path.join(tmpdir(), "local-network-"));
  let network = await startLocalNetwork({ state });
  const before = await pictureOf(network);
  // The test coins that a new address gets.
  expect(before).toMatchObject({
    account: { balance: 1_000_000_000 },
    coins: { data: [{}] },
    tokens: { data: [{ value: "1000000000" }] },
  });
  await network.close();
  network = await startLocalNetwork({ state });
  // The new network starts a fresh EVM node and replays the journal with the recorded times, so
  // even IDs and timestamps must match.
  expect(await pictureOf(network)).toEqual(before);
  await network.close();
  rmSync(state, { recursive: true });
});

test("the Tron ledger rejects calls after the network has shut down", async () => {
  const ends: (() => void)[] = [];
  const { journal } = createState(undefined);
  const ledger = createTronLedgers({ journal, atEnd: (end) => ends.push(end) })("test");
  // The ledger hasn't been used yet, so no node is running, and the call below must fail before it
  // starts one.
  for (const end of ends) end();
  await expect(ledger.history()).rejects.toThrow("The local network was stopped or reset.");
});
