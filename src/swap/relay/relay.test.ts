import { TronWeb } from "tronweb";
import { privateKeyToAddress } from "viem/accounts";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { queryClient } from "@/base/query/queryClient";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { createTestAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { swapOrderQueryOptions } from "./orderQueries";
import { hexToBase64, sigDomainFromUrl } from "./requestMessage";
import {
  buildHistoryAuthHeader,
  buildTronHistoryAuthHeader,
  makeRequestSigner,
  signHistoryRequestEVM,
  signHistoryRequestTron,
} from "./requestSigning";
import {
  createSwapOrder,
  getSwapCancel,
  getSwapHistory,
  getSwapOrder,
  notifySwapDeposit,
  notifySwapDepositWithRetry,
  runWithSwapCreateTimeout,
  type SwapCreateRequest,
} from "./swapRelayClient";
import { buildSwapGaslessSubmitBody } from "./submitBody";

const net = localNetwork();
const key = "5a".repeat(32);
const evm = privateKeyToAddress(`0x${key}`);
const tron = TronWeb.address.fromPrivateKey(key) as string;

let warned: jest.SpyInstance;
beforeEach(async () => {
  warned = jest.spyOn(console, "warn").mockImplementation(() => undefined);
  net.swapRelay.change({ pause: 20 });
  await loadMainNetConfig();
});
afterEach(() => warned.mockRestore());

async function orderFor(chain: "ethereum" | "tron"): Promise<SwapCreateRequest> {
  const { shortAddress: account } = await createTestAccount();
  return {
    direction: "buy_nvt",
    amount: "10000000",
    recipient: account,
    from_address: chain === "tron" ? tron : evm,
    user_norvane_address: account,
    nvt_identifier: DOLV_IDENTIFIERS.main,
    chain,
    token: "usdt",
    platform: "android",
  };
}

test.each(["ethereum", "tron"] as const)(
  "a wallet on %s can create an order, read its history, and cancel the order",
  async (chain) => {
    const signer = makeRequestSigner(chain === "tron", key);
    const body = await orderFor(chain);
    await expect(createSwapOrder("MAIN_NET", body)).rejects.toMatchObject({ status: 401 });
    const { order } = await createSwapOrder("MAIN_NET", body, signer);
    expect(order).toMatchObject({ status: "pending", amount_in: "10000000", amount_out: "950" });

    const domain = sigDomainFromUrl(getSwapRelayUrl("MAIN_NET"));
    const authHeader =
      signer.addressType === "tron"
        ? buildTronHistoryAuthHeader(await signHistoryRequestTron(`0X${key}`, tron, domain))
        : buildHistoryAuthHeader(await signHistoryRequestEVM(signer.account, evm, domain));
    const recipient = body.from_address;
    const history = await getSwapHistory("MAIN_NET", { limit: 50, recipient }, { authHeader });
    expect(history.orders.map(({ swap_id }) => swap_id)).toEqual([order.swap_id]);

    const cancelled = await getSwapCancel("MAIN_NET", order.swap_id, signer);
    expect(cancelled).toEqual({ ok: true, cancelled: true });
    expect((await getSwapOrder("MAIN_NET", order.swap_id)).order.status).toBe("cancelled");
  },
);

test("an order that takes too long to create fails with a timeout error", async () => {
  const run = runWithSwapCreateTimeout(
    (signal) =>
      new Promise((_, reject) => {
        signal.addEventListener("abort", () => reject(new Error("cut off")));
      }),
    20,
  );
  await expect(run).rejects.toMatchObject({ code: "SWAP_CREATE_TIMEOUT" });
});

test("if the relay can't be notified of a deposit, only the function with retries throws, after three attempts", async () => {
  const path = "/swap/none/deposit";
  expect(await notifySwapDeposit("MAIN_NET", "none", "0x1")).toBe(false);
  jest.useFakeTimers({ doNotFake: ["queueMicrotask", "nextTick", "setImmediate"] });
  const run = notifySwapDepositWithRetry("MAIN_NET", "none", "0x1").catch((error: Error) => error);
  while (net.calls({ path }).length < 4) await jest.advanceTimersByTimeAsync(500);
  jest.useRealTimers();
  expect(await run).toMatchObject({ status: 404 });
  expect(net.calls({ path })).toHaveLength(4);
});

test("an order is refetched until it's refunded, and forgotten if the relay doesn't know it", async () => {
  const { shortAddress: account } = await createTestAccount();
  const { id } = await net.swapRelay.create({ wallet: evm, account });
  const read = (swapId: string) =>
    queryClient.fetchQuery({ ...swapOrderQueryOptions("MAIN_NET", swapId), retryDelay: 1 });
  // An order that expired or was canceled can still be refunded.
  for (const status of ["expired", "cancelled", "refunded"]) {
    net.swapRelay.wish({ id, order: { status } });
    expect((await read(id)).order.status).toBe(status);
  }
  const before = net.calls({ path: id }).length;
  await read(id);
  expect(net.calls({ path: id })).toHaveLength(before);

  const { addActiveSwapId } = useOtherAssetsStore.getState();
  addActiveSwapId("Ann", "MAIN_NET", "unknown");
  await expect(read("unknown")).rejects.toMatchObject({ status: 404 });
  expect(net.calls({ path: "/swap/unknown" })).toHaveLength(1);
  expect(useOtherAssetsStore.getState().activeSwapIdsByAccount).toEqual({});
});

const tronApproval = { tx_id: "1", raw_data_hex: "2", signature: "3" };
const permitSignature = `0x${"1".repeat(130)}`;
test.each([
  ["only a signature", {}, {}],
  ["an approval", { approvalTransactions: ["0x1"] }, { approval_transactions: ["0x1"] }],
  ["an approval on Tron", { tronApproval }, { tron_approval: tronApproval }],
  ["a permit", { permitSignature }, { permit_signature: permitSignature }],
  ["three approvals", { approvalTransactions: ["0x1", "0x2", "0x3"] }, undefined],
  ["an approval that contains a space", { approvalTransactions: ["0x 1"] }, undefined],
  [
    "an approval that is too long",
    { approvalTransactions: [`0x${"1".repeat(16_383)}`] },
    undefined,
  ],
  ["approvals on two chains", { approvalTransactions: ["0x1"], tronApproval }, undefined],
  ["a permit and an approval", { permitSignature, tronApproval }, undefined],
  ["a malformed permit", { permitSignature: permitSignature.slice(1) }, undefined],
  [
    "an incomplete approval on Tron",
    { tronApproval: { ...tronApproval, raw_data_hex: "" } },
    undefined,
  ],
])("validates a submission with %s", (_, attachments, members) => {
  const build = () => buildSwapGaslessSubmitBody("0xs", attachments);
  if (members) expect(build()).toEqual({ signature: "0xs", ...members });
  else expect(build).toThrow("GASLESS_REQUEST_INVALID");
});

test("a signature with an odd number of hex digits is rejected", () => {
  expect(hexToBase64(`0X${"00".repeat(65)}`)).toHaveLength(88);
  expect(() => hexToBase64("0x123")).toThrow("odd-length");
});
