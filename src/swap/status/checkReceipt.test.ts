/*
 * Runs a relayed deposit on the simulated network and checks that a reverted hash alone doesn't
 * get the order reported as failed. First the status query breaks, which leaves the transfer's
 * outcome unknown. Then the relay ends the transfer as failed, and the finding and the known
 * deposit have to change together.
 */
import { queryClient } from "@/base/query/queryClient";
import { executeTransferGasless } from "@/otherassets/relays/transfer/executeTransferGasless";
import { fundSender, gaslessTransfer, sender } from "../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import { readKnownDeposit } from "../payment/knownDeposit";
import { checkReceipt } from "./checkReceipt";

const net = localNetwork();

test("a relayed deposit isn't reported as failed until it can be paid again", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  queryClient.clear();
  net.evmNodes.change({ welcomeCoins: false });
  net.transferRelay.change({ pause: 10 });
  await loadMainNetConfig();
  await fundSender(net);
  const order = { wallet: sender, account: `kel01007${"a".repeat(128)}`, amount: "2" };
  const { id: swapId, deposit } = await net.swapRelay.create({ ...order, gas: "gasless_v2" });
  const place = {
    networkMode: "MAIN_NET",
    swapId,
    accountAddress: order.account,
    network: "ethereum" as const,
    wallet: sender,
  };

  // The wallet loses track of the transfer.
  net.transferRelay.endNext({ status: "FAILED" });
  net.transferRelay.hold({ status: "APPROVAL_RESERVED" });
  // With its status query answered by a 400, the run below rejects without having learned how the
  // transfer ended.
  net.next({ path: "/transfers/", method: "GET", status: 400 });
  const run = executeTransferGasless({ ...(await gaslessTransfer()), recipient: deposit, swapId });
  await expect(run).rejects.toThrow("Transfer status query failed");
  // The last argument says that the hash was reverted, and still there must be no finding while
  // the deposit's state is unknown.
  expect(await checkReceipt(place, "0x1", true)).toBeUndefined();
  expect(await readKnownDeposit(place)).toMatchObject({ state: "unknown" });

  net.transferRelay.hold();
  // The second check has to wait until the relay lists the transfer as failed, or it could run too
  // early.
  await waitUntil(() => net.transferRelay.admitted().some(({ status }) => status === "FAILED"));
  expect(await checkReceipt(place, "0x1", true)).toEqual({ state: "failed", txHash: "0x1" });
  expect(await readKnownDeposit(place)).toEqual({ state: "none" });
});
