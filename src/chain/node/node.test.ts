/*
 * Runs the node's clients end to end against a local network that normally answers by itself, and
 * replaces single answers with faults where a test needs them. A test queues a fault, makes the
 * call, then checks the resulting error and the requests that the network recorded. The first
 * groups cover DAZ calls, their log records and a network's status. The later ones cover legacy
 * accounts: the shared device key, cookies, resending, and whether a failed payment may still have
 * gone through. A queued fault applies to the next matching request, so it must be queued right
 * before the call it is meant for.
 */
import { ApiError } from "@/base/errors/apiError";
import { handleLog } from "@/base/log/handleLog";
import type { OneTimeBody } from "@/platform/oneTimeBody/types";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { isLegacyOutcomeUnknown } from "../payment/legacyTransfer";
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

/**
 * `next` queues a fault for the requests that match its method or path, once unless `times` says
 * otherwise. `calls` returns the matching requests received so far, which is how tests count
 * resends.
 */
const net = localNetwork();
const written = { info: jest.spyOn(handleLog, "info"), error: jest.spyOn(handleLog, "error") };
// The device key outlives a single call, so it is dropped here. Otherwise a test that counts key
// requests would depend on the tests before it.
beforeEach(async () => {
  for (const log of Object.values(written)) log.mockReset().mockResolvedValue(undefined);
  await deviceKey.forget();
});

/**
 * Turns a rejection into a value that can be inspected. If the call succeeds the value is
 * undefined, so a `toMatchObject` check on it fails instead of passing unnoticed.
 */
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (error: unknown) => error as Error,
  );

// The next page starts two blocks below the last one: 4000 - 2 = 3998. Paging ends when a page
// made no progress (4000 to 4000) or has reached block 1.
test.each([
  [5000, 4000, 3998],
  [4000, 4000, undefined],
  [90, 1, undefined],
])("the pivot after a page from block %p down to %p is %p", (pivot, next, below) => {
  const page = { pivotBlockHeight: pivot, nextPivotBlockHeight: next };
  expect(nextPivot(page)).toBe(below);
});

describe("calls to the node", () => {
  // The two cases take different paths through `post`: with status 200 the error is found in the
  // answer, with status 500 in the `HttpError` that the client throws. Both must end as a failure
  // with the node's code and the real HTTP status.
  test.each([
    ["status 200", { body: { error: { code: -32004, message: "no fee" } } }, 200],
    ["status 500", { status: 500, body: { error: { code: -32004 } } }, 500],
  ])("an error code from the node is reported if it arrives with %s", async (_, fault, status) => {
    net.next({ method: "kelvsnp_nvt", ...fault });
    expect(await failureOf(callNode("kelvsnp_nvt", {}))).toMatchObject({ code: -32004, status });
  });

  // None of these bodies holds a JSON-RPC error, so the original failure must come through
  // unchanged. The web page has status 200 and is caught only because its body is a string and not
  // an object.
  test.each([
    ["the connection breaks", { drop: true }, { code: "ERR_NETWORK" }],
    [
      "a proxy responds with status 502",
      { status: 502, body: "Bad gateway" },
      { code: "ERR_BAD_STATUS" },
    ],
    ["a web page arrives with status 200", { body: "<html>" }, { name: "InvalidResponseError" }],
  ])("a failed call isn't reported as rejected by the node if %s", async (_, fault, failure) => {
    net.next({ method: "kelvsnp_nvt", ...fault });
    expect(await failureOf(callNode("kelvsnp_nvt", {}))).toMatchObject(failure);
  });

  test("a response with `error: null` is a success", async () => {
    net.next({ method: "kelvsnp_nvt", body: { result: 5, error: null } });
    expect(await callNode("kelvsnp_nvt", {})).toBe(5);
  });

  test("a call without a privacy level is sent with the current account's level", async () => {
    makeCurrent(await createTestAccount());
    // Only the parameters that were sent matter here, so `failureOf` swallows whatever outcome the
    // calls have. The second call shows that an explicit level isn't overwritten by the account's.
    await failureOf(callNode("kelvsnp_nvt", { privacyLevel: "" }));
    await failureOf(callNode("kelvsnp_nvt", { privacyLevel: "fullprivacy" }));
    expect(net.calls({ method: "kelvsnp_nvt" })).toMatchObject([
      { body: { params: { privacyLevel: "pseudonym" } } },
      { body: { params: { privacyLevel: "fullprivacy" } } },
    ]);
  });

  test("payments and errors are logged, but no keys and no successful routine calls", async () => {
    const { detectorRootKey, privacyLevel } = await createTestAccount();
    // Drops the records made while the account was created. `mockClear` keeps the resolved value
    // set in `beforeEach`, which `mockReset` would remove.
    for (const log of Object.values(written)) log.mockClear();
    await getDAZUserStatus({ detectorRootKey, privacyLevel });
    net.next({ method: "kelvsnp_status", status: 503, body: "busy" });
    await failureOf(getDAZUserStatus({ detectorRootKey, privacyLevel }));
    // Imitates a node that repeats the key in its error message, the case for which
    // `jsonRpcFailureOf` redacts messages.
    const echo = `invalid key ${detectorRootKey}`;
    net.next({ method: "kelvsnp_txSign", rpcError: { code: -32602, message: echo } });
    const refusal = await failureOf(callNode("kelvsnp_txSign", { detectorRootKey }));

    // Skips the first argument, the date, and keeps just the fields that don't vary between runs.
    // The duration and the request ID would make the comparison brittle.
    const records = (log: jest.SpyInstance) =>
      log.mock.calls.map(([, { payload, error }]) => [payload.method, payload.phase, error]);
    // The successful status call leaves no record at all, and the failing one leaves only its
    // error. The signing call also has a "request" record, because methods starting with
    // "kelvsnp_tx" are logged before they are sent.
    expect(records(written.info)).toEqual([["kelvsnp_txSign", "request", ""]]);
    expect(records(written.error)).toEqual([
      ["kelvsnp_status", "error", '{"code":"ERR_BAD_STATUS"}'],
      ["kelvsnp_txSign", "error", '{"code":-32602}'],
    ]);
    const everything = JSON.stringify([written.info.mock.calls, written.error.mock.calls]);
    // The stack is checked too, because it normally begins with the error's message and could
    // carry the key into a crash report.
    expect(everything + refusal?.message + refusal?.stack).not.toContain(detectorRootKey);
  });
});

test("a network's status is read from its own URL, and errors and web pages are rejected", async () => {
  const home = `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/third/node`;
  const network = { name: "Home", appID: "00aa11bb", rpcUrl: home, nnsUrl: home };
  net.mainChain.mine({ network: "third", blocks: 2 });
  const { chainId, latestBlockHeight } = await chainStatus(network);
  // Compared with `>=` because the chain may hold more than the two blocks mined here.
  expect([chainId, latestBlockHeight! >= 2]).toEqual([3, true]);
  await expect(chainStatus({ ...network, appID: "d41c07ab" })).rejects.toThrow("401");
  await expect(chainStatus({ ...network, rpcUrl: `${home}?key=7` })).rejects.toThrow("404");
  // This refusal arrives with status 200, so it's noticed only if the body is examined for an
  // error.
  net.next({ method: "kelvsn_chainStatus", rpcError: { code: -32601, message: "" } });
  await expect(chainStatus(network)).rejects.toThrow("Refused by the node");
  net.next({ method: "kelvsn_chainStatus", body: "<html>" });
  await expect(chainStatus(network)).rejects.toThrow("unexpected response");
  expect((await getSummary()).payload.avgBlockTimeLast1k).toBeGreaterThan(0);
});

const LEGACY = "/v1/single-account";
const KEY_REQUEST = "/v1/json-rpc/onboarding";
/**
 * The app ID is deliberately not the current network's, so that a test can prove it gets replaced
 * before sending.
 */
const who = { appID: "other", requestSignature: "-" };
const payment = { recipient: "r", recipientType: "short-address", amount: "1", fee: "1" } as const;

/**
 * Derives a legacy account from a new phrase and imports it without storing the private key. The
 * key is therefore returned as well, since a payment needs it from the caller.
 */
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

describe("calls for legacy accounts", () => {
  test("an account is imported from its phrase and makes a payment, which shows in its history and on the chain", async () => {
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
    // A block height of -1 marks a transaction that isn't in a block yet. The same transaction
    // must be in the mempool until `mine` is called.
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

  test("requests with an outdated key share one new key and are sent again", async () => {
    const owner = await openLegacyAccount();
    const before = net.calls({ path: KEY_REQUEST }).length;
    // Overwrites the valid key, so that the three requests below all start with one that the
    // service rejects.
    await deviceKey.save("of another network");
    // Delays one rejection until the other requests have the new key.
    net.next({ path: LEGACY, delay: 500 });
    const statuses = await Promise.all([1, 2, 3].map(() => getUserStatus(owner)));
    expect(statuses[0]!.totalBalance).toMatch(/^\d+$/);
    // Exactly one more key request than before: the late rejection must reuse the key fetched for
    // the others, not ask for a second one.
    expect(net.calls({ path: KEY_REQUEST })).toHaveLength(before + 1);
    // The app ID is the current network's, no matter what the caller passed.
    expect(net.calls({ method: "kelvsn_userStatus" })[0]).toMatchObject({
      body: { params: { appID: "d41c07ab" } },
    });

    // Both the request and its resend get status 401. After that the error is reported, so there
    // is one new key (`before + 2` in total) and no endless loop.
    net.next({ path: LEGACY, status: 401, times: 2, body: "no" });
    expect(await failureOf(getUserStatus(owner))).toMatchObject({
      type: "SERVER_ERROR",
      data: "no",
    });
    expect(net.calls({ path: KEY_REQUEST })).toHaveLength(before + 2);
    await deviceKey.forget();
    net.next({ path: KEY_REQUEST, status: 500, times: 3 });
    // The failed key request gives SERVER_ERROR, whereas a status 500 for the status request
    // itself would give INTERNAL_ERROR.
    expect(await failureOf(getUserStatus(owner))).toMatchObject({ type: "SERVER_ERROR" });
  });

  test("a device key that can't be sent in a header is neither used nor saved", async () => {
    const owner = await openLegacyAccount();
    // A line break, letters outside Latin-1 and an excessive length: three ways in which a header
    // value can be unusable.
    for (const key of ["a\nb", "ключ", "a".repeat(100_000)]) {
      await deviceKey.save(key);
      // The unusable saved key is replaced by a new one, so the call succeeds. Below, the service
      // itself hands out such a key, and then the call must fail with nothing saved.
      expect((await getUserStatus(owner)).totalBalance).toMatch(/^\d+$/);
      await deviceKey.forget();
      net.next({ path: KEY_REQUEST, body: { payload: key }, times: 3 });
      expect(await failureOf(getUserStatus(owner))).toMatchObject({ type: "SERVER_ERROR" });
      expect(await deviceKey.read()).toBeNull();
    }
  });

  test.each([
    ["in a browser", "https://wallet.example", "same-origin"],
    ["on a phone", undefined, "omit"],
  ])(
    "payments are sent without cookies, and status requests with them, %s",
    async (_, appOrigin, withoutCookies) => {
      const place = jest.requireMock<{ appOrigin?: string }>("@/platform/appOrigin");
      const replaced = jest.replaceProperty(place, "appOrigin", appOrigin);
      const fetch = jest.spyOn(globalThis, "fetch");
      // Reads the options of the latest `fetch`, so the calls must be awaited one after another.
      // Run in parallel, they would see each other's options.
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
    },
  );

  test("phones can resend a status request on their own, but not a payment", async () => {
    const place = jest.requireActual<{ oneTimeBody: OneTimeBody }>("@/platform/oneTimeBody");
    const oneTimeBody = jest.spyOn(place, "oneTimeBody");
    const owner = { ...who, userID: "u" };
    await failureOf(getUserStatus(owner));
    expect(oneTimeBody).not.toHaveBeenCalled();
    await failureOf(transferToSingleRecipient({ ...owner, privateKey: "k", ...payment }));
    expect(oneTimeBody).toHaveBeenCalledTimes(1);
    oneTimeBody.mockRestore();
  });

  const rpc = { error: { code: -32009, message: "Insufficient spendable balance." } };
  // The two rows with status 500 differ only in the body. A JSON-RPC error proves that the payment
  // was refused, while "crash" leaves open whether it was made.
  test.each([
    // The fault, a payment's error, whether the payment may have been made, and a status request's error.
    [{ drop: true }, "NETWORK_ERROR", true, "NETWORK_ERROR"],
    [{ status: 503 }, "UNKNOWN_ERROR", true, "SERVER_ERROR"],
    [{ status: 400, body: rpc }, "BAD_REQUEST_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 500, body: rpc }, "JSON_RPC_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 500, body: "crash" }, "JSON_RPC_ERROR", true, "INTERNAL_ERROR"],
    [{ status: 200, body: rpc }, "JSON_RPC_ERROR", false, "INTERNAL_ERROR"],
    [{ status: 401, times: 2 }, "INTERNAL_ERROR", false, "SERVER_ERROR"],
  ])(
    "with the fault %j, a payment fails with %s, and it's resent only after status 401",
    async (fault, type, open, other) => {
      net.next({ path: LEGACY, ...fault });
      const failure = await failureOf(
        transferToSingleRecipient({ ...who, userID: "u", privateKey: "k", ...payment }),
      );
      expect(failure).toBeInstanceOf(ApiError);
      expect(failure).toMatchObject({ type });
      expect(isLegacyOutcomeUnknown(failure)).toBe(open);
      // The row with status 401 expects two requests, the original and one resend. Any other fault
      // must leave it at one, because a resent payment could be made twice.
      expect(net.calls({ method: "kelvsn_userTransferToSingleRecipient" })).toHaveLength(
        "times" in fault ? fault.times : 1,
      );
      // The payment has used up the first fault, so it's queued again for the status request.
      net.next({ path: LEGACY, ...fault });
      expect(await failureOf(getUserStatus({ ...who, userID: "u" }))).toMatchObject({
        type: other,
      });
    },
  );
});
