/*
 * Reads the nonce through a client that answers 7 throughout, with waits stubbed and the clock
 * mocked, before and after 7 is remembered as used.
 */
import { readNextNonce, rememberNonce } from "./nextNonce";

jest.mock("@/base/async/wait", () => ({ wait: () => Promise.resolve() }));

test("a node that doesn't know the last transfer blocks the next one for two minutes at most", async () => {
  const sender = { networkMode: "MAIN_NET", network: "ethereum", address: "0xAda" } as const;
  const client = { getTransactionCount: () => Promise.resolve(7) };
  const read = () => readNextNonce(sender, client).catch((error: Error) => error.name);
  const now = Date.now();
  const clock = jest.spyOn(Date, "now").mockReturnValue(now);
  expect(await read()).toBe(7);
  // Differs from the sender's address in case alone, so both must normalize to the same key.
  await rememberNonce({ ...sender, address: "0xada" }, 7);
  clock.mockReturnValue(now + 119_000);
  expect(await read()).toBe("PreviousTransferPendingError");
  clock.mockReturnValue(now + 120_000);
  expect(await read()).toBe(7);
});
