import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { otherAssetsSection } from "@/otherassets/endpoints/urls";
import { useUnsettledTransferStore } from "@/otherassets/kept/useUnsettledTransferStore";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { createTestSwapOrder } from "../../../tools/test/swapOrder";
import { waitUntil } from "../../../tools/test/waitUntil";
import { getSwapOrder } from "../relay/swapRelayClient";
import { payFromWallet } from "./payFromWallet";

const net = localNetwork();
const SEND = { path: "/broadcasttransaction" };

async function makeDeposit() {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  const { id } = await createTestSwapOrder(net, { chain: "tron" });
  const { order } = await getSwapOrder("MAIN_NET", id);
  const wallet = otherAssetsAccountOf("Ada")!.networks.tron!;
  const pay = () =>
    payFromWallet({
      networkMode: "MAIN_NET",
      network: "tron",
      order,
      wallet,
      asset: wallet.assets["usdt-trc20"]!,
      contract: getContractAddressByAssetId("MAIN_NET", "usdt-trc20", otherAssetsSection())!,
      privateKey: wallet.privateKey!,
    });
  return { id, pay };
}

test.each([
  ["a lost response", { ...SEND, drop: true }, "unknown"],
  ["a node outage", { ...SEND, status: 503 }, "unknown"],
  ["a rejection", { ...SEND, body: { result: false, code: "SIGERROR", message: "" } }, "failed"],
])("a deposit on Tron can be retried without paying twice after %s", async (_, fault, kind) => {
  const { id, pay } = await makeDeposit();
  net.next(fault);
  expect(await pay()).toMatchObject({ kind });
  expect(await pay()).toMatchObject({ kind: "sent" });
  expect(await net.swapRelay.deposits({ id })).toHaveLength(1);
});

test("a retry that can't read the order doesn't report the earlier payment as failed", async () => {
  const { id, pay } = await makeDeposit();
  const isDown = { path: `/swap/${id}`, status: 503 };
  net.next(isDown);
  expect(await pay()).toMatchObject({ kind: "failed", mayRetry: true });
  net.next({ ...SEND, status: 503 });
  await pay();
  net.next(isDown);
  expect(await pay()).toEqual({ kind: "unknown" });
});

test("a deposit paid by another device isn't paid again, even if the relay hasn't seen it yet", async () => {
  const { id, pay } = await makeDeposit();
  net.swapRelay.wish({ id, blindFor: 600 });
  expect(await pay()).toMatchObject({ kind: "sent" });
  const deposits = () => net.swapRelay.deposits({ id });
  await waitUntil(async () => (await deposits()).length === 1);
  useUnsettledTransferStore.setState({ transfers: {} });
  // Waits for the next block. In the same one, the second transaction would be identical to the first.
  net.tron.moveClock({ seconds: 3 });
  const title = { key: "otherAssets:swap.nvtGas.errors.changed" };
  expect(await pay()).toMatchObject({ kind: "failed", title, mayRetry: false });
  expect(await deposits()).toHaveLength(1);
});
