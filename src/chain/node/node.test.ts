import { ApiError } from "@/base/errors/apiError";
import { handleLog } from "@/base/log/handleLog";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { isTransferOutcomeUnknown } from "../payment/legacyTransfer";
import { getKelvPriceFromMEXC } from "../price/kelvPriceClient";
import { chainStatus, getSummary } from "./chainStatus";
import { getDAZUserStatus } from "./dazAccount";
import { deviceKey } from "./deviceKey";
import { nextPivot } from "./historyPaging";
import {
  accountGenerateFromMnemonic,
  getTransactionHistory,
  getUserStatus,
  importViewOnlyAccount,
  transferToSingleRecipient,
} from "./legacyAccount";
import { registerKelvAddress } from "./nameService";
import { callNode } from "./nodeClient";
import { getChainMempool, getChainTransactionHistoryDetail } from "./publicChain";

const net = localNetwork();
const written = { info: jest.spyOn(handleLog, "info"), error: jest.spyOn(handleLog, "error") };
beforeEach(async () => {
  for (const log of Object.values(written)) log.mockReset().mockResolvedValue(undefined);
  await deviceKey.forget();
});

const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (error: unknown) => error as Error,
  );

test.each([
  [5000, 4000, 3998],
  [4000, 4000, undefined],
  [90, 1, undefined],
])("below a page of the blocks %p to %p the next one begins at %p", (pivot, next, below) => {
  const page = { pivotBlockHeight: pivot, nextPivotBlockHeight: next };
  expect(nextPivot(page)).toBe(below);
});

describe("the node", () => {
  test.each([
    ["a refusal in a good answer", { body: { error: { code: -32004, message: "no fee" } } }, 200],
    ["a refusal with its status", { status: 500, body: { error: { code: -32004 } } }, 500],
  ])("%s is a refusal", async (_, fault, status) => {
    net.next({ method: "kelvsnp_nvt", ...fault });
    expect(await failureOf(callNode("kelvsnp_nvt", {}))).toMatchObject({ code: -32004, status });
  });

  test.each([
    ["no answer", { drop: true }, { code: "ERR_NETWORK" }],
    [
      "an answer of something in between",
      { status: 502, body: "Bad gateway" },
      { code: "ERR_BAD_STATUS" },
    ],
    ["a page with a good status", { body: "<html>" }, { name: "InvalidResponseError" }],
  ])("%s is none", async (_, fault, failure) => {
    net.next({ method: "kelvsnp_nvt", ...fault });
    expect(await failureOf(callNode("kelvsnp_nvt", {}))).toMatchObject(failure);
  });

  test("an error of null is no error", async () => {
    net.next({ method: "kelvsnp_nvt", body: { result: 5, error: null } });
    expect(await callNode("kelvsnp_nvt", {})).toBe(5);
  });

  test("the account's privacy level goes with every call that names none", async () => {
    makeCurrent(await createTestAccount());
    await failureOf(callNode("kelvsnp_nvt", { privacyLevel: "" }));
    await failureOf(callNode("kelvsnp_nvt", { privacyLevel: "fullprivacy" }));
    expect(net.calls({ method: "kelvsnp_nvt" })).toMatchObject([
      { body: { params: { privacyLevel: "pseudonym" } } },
      { body: { params: { privacyLevel: "fullprivacy" } } },
    ]);
  });

  test("payments are logged whole, readings when they fail, and parameters never", async () => {
    const { detectorRootKey, privacyLevel } = await createTestAccount();
    for (const log of Object.values(written)) log.mockClear();
    await getDAZUserStatus({ detectorRootKey, privacyLevel });
    net.next({ method: "kelvsnp_status", status: 503, body: "busy" });
    await failureOf(getDAZUserStatus({ detectorRootKey, privacyLevel }));
    const echo = `invalid key ${detectorRootKey}`;
    net.next({ method: "kelvsnp_txSign", rpcError: { code: -32602, message: echo } });
    const refusal = await failureOf(callNode("kelvsnp_txSign", { detectorRootKey }));

    const records = (log: jest.SpyInstance) =>
      log.mock.calls.map(([, { payload, error }]) => [payload.method, payload.phase, error]);
    expect(records(written.info)).toEqual([["kelvsnp_txSign", "request", ""]]);
    expect(records(written.error)).toEqual([
      ["kelvsnp_status", "error", '{"code":"ERR_BAD_STATUS"}'],
      ["kelvsnp_txSign", "error", '{"code":-32602}'],
    ]);
    const everything = JSON.stringify([written.info.mock.calls, written.error.mock.calls]);
    expect(everything + refusal?.message + refusal?.stack).not.toContain(detectorRootKey);
  });
});

test("a network tells of itself at its own path; one that refuses is none", async () => {
  const home = `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/third/node`;
  const network = { name: "Home", appID: "00aa11bb", rpcUrl: home, nnsUrl: home };
  net.mainChain.mine({ network: "third", blocks: 2 });
  const { chainId, latestBlockHeight } = await chainStatus(network);
  expect([chainId, latestBlockHeight! >= 2]).toEqual([3, true]);
  await expect(chainStatus({ ...network, appID: "d41c07ab" })).rejects.toThrow("401");
  await expect(chainStatus({ ...network, rpcUrl: `${home}?key=7` })).rejects.toThrow("404");
  net.next({ method: "kelvsn_chainStatus", rpcError: { code: -32601, message: "" } });
  await expect(chainStatus(network)).rejects.toThrow("Refused by the node");
  net.next({ method: "kelvsn_chainStatus", body: "<html>" });
  await expect(chainStatus(network)).rejects.toThrow("can't be read");
  expect((await getSummary()).payload.avgBlockTimeLast1k).toBeGreaterThan(0);
});

const LEGACY = "/v1/single-account";
const KEY_REQUEST = "/v1/json-rpc/onboarding";
const who = { appID: "other", requestSignature: "-" };
const payment = { recipient: "r", recipientType: "short-address", amount: "1", fee: "1" } as const;

async function openLegacyAccount() {
  const { mnemonic } = await createTestAccount();
  const [generated] = await accountGenerateFromMnemonic(mnemonic);
  const { privateKey } = generated!.account;
  const { userID, account } = await importViewOnlyAccount({
    appID: "other",
    privateKey,
    storePrivateKey: false,
  });
  return { ...who, userID, privateKey, account };
}

describe("a legacy account", () => {
  test("comes from its phrase, pays, and finds the payment in its history and on the chain", async () => {
    const { account, privateKey, ...owner } = await openLegacyAccount();
    const { shortAddress: recipient } = await createTestAccount("Bo");
    const { txHash = "" } = await transferToSingleRecipient({
      ...owner,
      privateKey,
      recipient,
      recipientType: "short-address",
      amount: "15000000",
      fee: "1000000",
      memo: "c3a9",
    });
    const history = await getTransactionHistory({
      ...owner,
      pivotBlockHeight: -1,
      countThreshold: 100,
      transactionType: "any",
      accountName: "Old",
    });
    expect(history.transactions[0]).toMatchObject({ txId: txHash, blockHeight: -1 });
    expect((await getChainMempool()).transactions).toMatchObject([{ txid: txHash }]);
    net.mainChain.mine();
    const { blockHeight } = await getChainTransactionHistoryDetail({ txid: txHash });
    expect(blockHeight).toBeGreaterThan(0);
    await expect(getChainTransactionHistoryDetail({ txid: "00" })).rejects.toThrow(
      "Transaction not found",
    );
    const registered = await registerKelvAddress(
      { kelv_address: account.kelvAddress },
      `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/main/nns/v1`,
    );
    expect(registered.payload?.short_address).toBe(account.shortAddress);
  });

  test("requests that meet an outdated key wait for one new key and go out once more", async () => {
    const owner = await openLegacyAccount();
    const before = net.calls({ path: KEY_REQUEST }).length;
    await deviceKey.save("of another network");
    // One hears of it only when the others have the new key.
    net.next({ path: LEGACY, delay: 500 });
    const statuses = await Promise.all([1, 2, 3].map(() => getUserStatus(owner)));
    expect(statuses[0]!.totalBalance).toMatch(/^\d+$/);
    expect(net.calls({ path: KEY_REQUEST })).toHaveLength(before + 1);
    // The key belongs to this network whatever the caller said.
    expect(net.calls({ method: "kelvsn_userStatus" })[0]).toMatchObject({
      body: { params: { appID: "d41c07ab" } },
    });

    net.next({ path: LEGACY, status: 401, times: 2, body: "no" });
    expect(await failureOf(getUserStatus(owner))).toMatchObject({
      type: "SERVER_ERROR",
      data: "no",
    });
    expect(net.calls({ path: KEY_REQUEST })).toHaveLength(before + 2);
    await deviceKey.forget();
    net.next({ path: KEY_REQUEST, status: 500, times: 3 });
    expect(await failureOf(getUserStatus(owner))).toMatchObject({ type: "SERVER_ERROR" });
  });

  test("a key that no request can carry, from a network of the user's say, shuts him out of none", async () => {
    const owner = await openLegacyAccount();
    for (const key of ["a\nb", "ключ", "a".repeat(100_000)]) {
      await deviceKey.save(key);
      expect((await getUserStatus(owner)).totalBalance).toMatch(/^\d+$/);
      await deviceKey.forget();
      net.next({ path: KEY_REQUEST, body: { payload: key }, times: 3 });
      expect(await failureOf(getUserStatus(owner))).toMatchObject({ type: "SERVER_ERROR" });
      expect(await deviceKey.read()).toBeNull();
    }
  });

  test.each([
    ["a browser", "https://wallet.example", "same-origin"],
    ["a phone", undefined, "omit"],
  ])("pays over a connection of its own in %s", async (_, appOrigin, withoutCookies) => {
    const place = jest.requireMock<{ appOrigin?: string }>("@/platform/appOrigin");
    const replaced = jest.replaceProperty(place, "appOrigin", appOrigin);
    const fetch = jest.spyOn(globalThis, "fetch");
    const credentialsOf = async (call: Promise<unknown>) => {
      await failureOf(call);
      return fetch.mock.lastCall?.[1]?.credentials;
    };
    const owner = { ...who, userID: "u" };
    const paid = transferToSingleRecipient({ ...owner, privateKey: "k", ...payment });
    expect(await credentialsOf(paid)).toBe("omit");
    expect(await credentialsOf(getUserStatus(owner))).toBe("include");
    expect(await credentialsOf(getKelvPriceFromMEXC())).toBe(withoutCookies);
    fetch.mockRestore();
    replaced.restore();
  });

  const rpc = { error: { code: -32009, message: "Insufficient spendable balance." } };
  test.each([
    // fault, the failure of a payment, whether it may have been made, the failure of a reading
    [{ drop: true }, "NETWORK_ERROR", true, "NETWORK_ERROR"],
    [{ status: 503 }, "UNKNOWN_ERROR", true, "SERVER_ERROR"],
    [{ status: 400, body: rpc }, "BAD_REQUEST_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 500, body: rpc }, "JSON_RPC_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 500, body: "crash" }, "JSON_RPC_ERROR", true, "INTERNAL_ERROR"],
    [{ status: 200, body: rpc }, "JSON_RPC_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 401, times: 2 }, "INTERNAL_ERROR", false, "SERVER_ERROR"],
  ])("%j: a payment fails with %s and is not repeated", async (fault, type, open, other) => {
    net.next({ path: LEGACY, ...fault });
    const failure = await failureOf(
      transferToSingleRecipient({ ...who, userID: "u", privateKey: "k", ...payment }),
    );
    expect(failure).toBeInstanceOf(ApiError);
    expect(failure).toMatchObject({ type });
    expect(isTransferOutcomeUnknown(failure)).toBe(open);
    expect(net.calls({ method: "kelvsn_userTransferToSingleRecipient" })).toHaveLength(
      "times" in fault ? fault.times : 1,
    );
    net.next({ path: LEGACY, ...fault });
    expect(await failureOf(getUserStatus({ ...who, userID: "u" }))).toMatchObject({ type: other });
  });
});
