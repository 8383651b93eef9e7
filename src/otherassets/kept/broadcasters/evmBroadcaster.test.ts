import { type PublicClient, TransactionNotFoundError } from "viem";
import { createEvmBroadcaster } from "./evmBroadcaster";

test("after a restart, a transfer that a node doesn't know yet isn't called dead for a minute", async () => {
  // The first request reached a node that has the transfer's block, and the others one that's behind.
  const client = {
    getTransactionCount: () => Promise.resolve(8),
    getTransaction: () => Promise.reject(new TransactionNotFoundError({ hash: "0x1" })),
  } as unknown as PublicClient;
  const { checkStatus } = createEvmBroadcaster(
    () => ({ client, readChainId: () => Promise.resolve(1) }),
    () => Promise.resolve(),
  );
  const sender = { networkMode: "MAIN_NET", network: "ethereum", address: "0xada" } as const;
  const signed = { id: "0x1", bytes: "0x", fee: "0", nonce: 7, signedAt: 0 };
  const check = () =>
    checkStatus({ ...signed, sender, key: "a", isOrder: false, mayBeInFlight: true });
  expect(await check()).toEqual({ state: "notFound", isContested: true });
  jest.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  expect(await check()).toEqual({ state: "dead", reason: "nonceConflict" });
});
