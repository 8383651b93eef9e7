import { act, renderHook, waitFor } from "@testing-library/react";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { QueryProvider } from "@/base/query/QueryProvider";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { getFailureReasonKey } from "../payment/confirm/failureReason";
import { kelvPaymentSteps } from "../payment/kelvPayment";
import { useNvtTransferFlightStore } from "../payment/outputs/useNvtTransferFlightStore";
import { getNVTList, getNVTView } from "./tokenClient";
import { transferSteps } from "./tokenPayment";
import { useNVTBurn, useNVTMint, useNVTRegister, useNVTTransferSequence } from "./tokenSequences";

const net = localNetwork();
const MAKE = "kelvsnp_txMakeNVTTransfer";
const SEND = "kelvsnp_txSend";
const VIEW = "kelvsnp_transactionView";
const DOLV = DOLV_IDENTIFIERS.main;

let consoleSpies: jest.SpyInstance[];
beforeEach(() => {
  consoleSpies = (["log", "warn", "error"] as const).map((level) =>
    jest.spyOn(console, level).mockImplementation(() => undefined),
  );
});
afterEach(() => consoleSpies.forEach((spy) => spy.mockRestore()));

async function accounts(hasKelv = true) {
  if (!hasKelv) net.mainChain.change({ network: "main", welcomeCoins: false });
  const payer = await createTestAccount();
  const other = await createTestAccount("Bo");
  if (!hasKelv) net.mainChain.pay({ to: payer.shortAddress, asset: "DOLV", amount: "5000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(payer);
  const balance = async ({ detectorRootKey, privacyLevel } = payer) => {
    const token = await getNVTView({ detectorRootKey, privacyLevel, identifier: DOLV });
    return Number(token?.totalBalance);
  };
  return { payer, other, balance };
}
const start = <S,>(useSequence: () => S) =>
  renderHook(useSequence, { wrapper: QueryProvider }).result;

test("a sponsored transfer needs no KELV, and the sponsor is paid in the token", async () => {
  const { payer, other, balance } = await accounts(false);
  const sequence = start(() => useNVTTransferSequence());
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  const request = { identifier: DOLV, recipients, gasless: true, memo: "é" };
  await act(() => sequence.current.triggerAsync(request));
  expect([await balance(), await balance(other)]).toEqual([5000 - 1500 - 10, 1500]);
  expect(net.calls({ method: MAKE })[0]?.body).toMatchObject({
    params: { changeAddress: payer.shortAddress, memo: "c3a9", gasless: true },
  });
  expect(useNvtTransferFlightStore.getState().inFlight).toBe(0);
});

test("a transfer that the sponsor refuses isn't retried, and isn't paid for in KELV instead", async () => {
  const { other } = await accounts();
  const sequence = start(() => useNVTTransferSequence());
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  net.mainChain.change({ network: "main", sponsorFunds: "0" });
  act(() => sequence.current.trigger({ identifier: DOLV, recipients, gasless: true, fee: "7" }));
  await waitFor(() => expect(sequence.current.error).toMatchObject({ code: -32013 }));
  expect(net.calls({ method: MAKE })).toHaveLength(1);
  expect(net.calls({ method: SEND })).toHaveLength(0);
});

test("a transfer whose response was lost is resent, not made again", async () => {
  const { other, balance } = await accounts();
  const before = await balance(other);
  const sequence = start(() => useNVTTransferSequence());
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  const pay = () => sequence.current.triggerAsync({ identifier: DOLV, recipients, fee: "200000" });
  net.next({ method: SEND, drop: true });
  await act(() => expect(pay()).rejects.toThrow("Network Error"));
  expect(sequence.current.isOutcomeUnknown).toBe(true);
  await act(pay);
  expect(await balance(other)).toBe(before + 1500);
  expect(net.calls({ method: MAKE })).toHaveLength(1);
});

test.each([
  ["while it's in the mempool", false, "kelvsn_chainMempool"],
  ["if it was just mined", true, "kelvsn_chainTransactionView"],
])("a transfer whose response was lost isn't made again %s", async (_, isMined, method) => {
  const { other, balance } = await accounts();
  const before = await balance(other);
  const sequence = start(() => useNVTTransferSequence());
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  const pay = () => sequence.current.triggerAsync({ identifier: DOLV, recipients, fee: "200000" });
  net.next({ method: SEND, drop: true });
  await act(() => expect(pay()).rejects.toThrow("Network Error"));
  if (isMined) net.mainChain.mine();
  // This node accepts a transaction only once, and doesn't find it by its ID.
  net.next({ method: SEND, rpcError: { code: -32010, message: "refused again" }, times: 2 });
  net.next({ method: VIEW, rpcError: { code: -32007, message: "no" }, times: 4 });
  net.next({ method, status: 503, body: { error: { code: 503, message: "busy" } } });
  await act(() => expect(pay()).rejects.toThrow("refused again"));
  await act(pay);
  expect(await balance(other)).toBe(before + 1500);
});

test("a transfer that couldn't be sent is resent at its original fee if another screen starts the same one", async () => {
  const { other, balance } = await accounts();
  const before = await balance(other);
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  const [first, second] = [1, 2].map(() => start(() => useNVTTransferSequence()));
  const payment = { identifier: DOLV, recipients, memo: "é" };
  net.next({ method: SEND, status: 502 });
  await act(() =>
    expect(first!.current.triggerAsync({ ...payment, gasless: true, fee: "10" })).rejects.toThrow(
      "502",
    ),
  );
  const { signed } = await act(() => second!.current.triggerAsync({ ...payment, fee: "200000" }));
  expect(signed.fee).toEqual({ subUnits: "10", isInToken: true });
  expect(await balance(other)).toBe(before + 1500);
  expect(net.calls({ method: MAKE })).toHaveLength(1);
});

test("a transfer stops if the user switches accounts, and continues with the same transaction after they switch back", async () => {
  const { payer, other } = await accounts();
  let leaves = true;
  const onBeforeSign = () => {
    if (leaves) makeCurrent(other);
  };
  const sequence = start(() => useNVTTransferSequence({ onBeforeSign }));
  const recipients = [{ amount: "1500", recipient: other.shortAddress }];
  const pay = () => sequence.current.triggerAsync({ identifier: DOLV, recipients, fee: "200000" });
  await act(() => expect(pay()).rejects.toThrow("NVT payment account or network changed"));
  leaves = false;
  act(() => makeCurrent(payer));
  await act(pay);
  expect(net.calls({ method: MAKE })).toHaveLength(1);
});

test("an issuer can register, mint repeatedly, and burn, and a retry after a lost response doesn't mint twice", async () => {
  const { payer } = await accounts();
  const { detectorRootKey, privacyLevel, shortAddress: recipient } = payer;
  const fee = "200000";
  const terms = {
    name: "Rain",
    symbol: "RAIN",
    baseUnitName: "drop",
    subUnitName: "mist",
    unitScale: 100,
    plannedTotalSupply: 100_000,
    privacyType: "public" as const,
    fee,
    expireBlockHeight: -1,
    memo: "",
  };
  const held = async () => {
    net.mainChain.mine({ blocks: 3 });
    const { NVTs } = await getNVTList({ detectorRootKey, privacyLevel });
    return NVTs.find(({ symbol }) => symbol === "RAIN");
  };
  const register = start(() => useNVTRegister());
  await act(() => register.current.triggerAsync(terms));
  const token = await held();
  expect(token).toMatchObject({ totalBalance: "0", hasAvailableRootToken: true });

  const mint = start(() => useNVTMint());
  const more = { identifier: token!.identifier, fee, recipients: [{ amount: "500", recipient }] };
  await act(() => mint.current.triggerAsync(more));
  expect(await held()).toMatchObject({ totalBalance: "500" });
  net.next({ method: SEND, drop: true });
  await act(() => expect(mint.current.triggerAsync(more)).rejects.toThrow("Network Error"));
  await act(() => mint.current.triggerAsync(more));
  expect(await held()).toMatchObject({ totalBalance: "1000" });

  const burn = start(() => useNVTBurn());
  const { identifier } = more;
  await act(() => burn.current.triggerAsync({ identifier, fee, amount: "300" }));
  expect(await held()).toMatchObject({ totalBalance: "700" });
});

test("an address on another network can't be paid, in tokens or in KELV", async () => {
  const { shortAddress } = await createTestAccount("Bo", "TEST_NET_2");
  const payer = await createTestAccount();
  const request = { fee: "200000", recipients: [{ amount: "7", recipient: shortAddress }] };
  const payments = [
    transferSteps(payer, { ...request, identifier: DOLV }),
    kelvPaymentSteps(payer, request),
  ];
  for (const { make } of payments) {
    const failure = await make().catch((reason: unknown) => reason);
    expect(getFailureReasonKey(failure)).toBe("wallet:send.invalidAddress");
  }
  expect(net.calls().some(({ method }) => method.startsWith("kelvsnp_tx"))).toBe(false);
});
