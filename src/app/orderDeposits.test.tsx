/*
 * Checks that a transfer started with `runTransfer` takes notice of a deposit that is kept in
 * another store. The test never connects the two itself, and `RunningWallet` is imported only for
 * its side effects.
 */
import type { ChainBroadcaster } from "@/otherassets/kept/keptTransfer";
import { runTransfer } from "@/otherassets/kept/runTransfer";
import { useThorchainDepositStore } from "@/swap/thorchain/deposit/useThorchainDepositStore";
import "./RunningWallet";

const me = { networkMode: "MAIN_NET", network: "bitcoin", address: "bc1qme" };

test("right after startup, an order's pending deposit blocks other payments from the same wallet", async () => {
  // Loading has to be over first, or the saved state could replace the deposit added next.
  await useThorchainDepositStore.persist.whenLoaded();
  useThorchainDepositStore.getState().replace({
    ...me,
    orderId: "7",
    txHash: "deposit",
    serialized: "00",
    outpoints: ["coin:0"],
    mayBeInFlight: true,
    signedAt: Date.now(),
  });
  const sent: string[] = [];
  const broadcaster: ChainBroadcaster = {
    expires: false,
    blocksNext: true,
    checkStatus: async () => ({ state: "notFound" }),
    broadcast: async ({ id }) => void sent.push(id),
  };
  // This transfer has its own ID and key, but would spend the coin that the deposit already uses.
  const sign = async () => ({ id: "other", bytes: "01", fee: "1", outpoints: ["coin:0"] });
  const outcome = await runTransfer({ ...me, key: "a", broadcaster, sign });
  expect(sent).toEqual([]);
  // The refusal is returned as part of the outcome, not thrown.
  expect(outcome).toMatchObject({ error: { name: "PreviousTransferPendingError" } });
});
