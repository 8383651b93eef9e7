/*
 * Checks that records of payments survive an account's upgrade, which gives the account a new
 * address. If they stayed under the old address only, a payment whose response was lost could be
 * sent twice. The first test interrupts the upgrade at each of its steps, repeats it and then
 * tries to pay again. The second fills the merchant, swap and purchase stores, upgrades once, and
 * looks for the records under the new address in memory and in storage.
 */
import { setDependencies } from "@/base/dependencies/dependencies";
import { storage } from "@/base/storage/storage";
import { upgradeAccount } from "@/chain/accounts/setup/upgradeAccount";
import type { UnsignedTransaction } from "@/chain/node/dazTransaction";
import { kelvPaymentSteps } from "@/chain/payment/kelvPayment";
import { AlreadyPaidError, createPayment } from "@/chain/payment/makeSignSend";
import { plainRecorder } from "@/chain/payment/usePlainPaymentStore";
import {
  getMerchantRecovery,
  isMerchantRecovery,
  recordMerchantBroadcast,
} from "@/payments/checkout/recovery";
import { recordOf } from "@/swap/payment/tokenPayment";
import { swapNvtSellDraftKey } from "@/swap/payment/tokenPaymentRules";
import { useSwapNvtPaymentStore } from "@/swap/payment/useSwapNvtPaymentStore";
import { toviPaymentKey, useToviBuyPaymentStore } from "@/trade/buy/tovi/useToviBuyPaymentStore";
import type { DAZAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../tools/test/accounts";
import { localNetwork } from "../../tools/test/localNetwork";
import { createShopper } from "../../tools/test/merchant";
import { DEPENDENCIES } from "./dependencies";

// Skips the pauses between requests to the node.
jest.mock("@/base/async/wait", () => ({ wait: () => Promise.resolve() }));

const net = localNetwork();
/**
 * 64 hexadecimal digits, so that it has the form of a transaction hash.
 */
const TXID = "ab".repeat(32);
const reports = { onStatus: () => undefined, onGenerated: () => undefined };
/**
 * Reads the current account at each call, so it can be repeated after a failure.
 */
const upgrade = () => upgradeAccount(currentAccount() as DAZAccount, reports);

afterEach(() => jest.restoreAllMocks());

/** Creates an account that hasn't been upgraded yet, and makes it the current one. */
async function openOldAccount() {
  // The account uses the two pseudonym addresses as its own. The upgrade moves it to
  // `pseudonymCTShort`, which the first test checks.
  const { address, ...account } = await createTestAccount();
  const { pseudonymShort: shortAddress = "", pseudonym: kelvAddress } = address;
  const old = { ...account, address, userID: shortAddress, shortAddress, kelvAddress };
  // The saved users have to be loaded first, or loading could replace the account set next.
  await useUserStore.persist.whenLoaded();
  makeCurrent(old);
  return old;
}

/** Makes writes to this key fail, as on a full device, until the mocks are restored. */
function failWrites(name: string) {
  // Taken before the spy is installed. Calling `storage.setItem` inside the mock would call the
  // mock again.
  const { setItem } = storage;
  jest
    .spyOn(storage, "setItem")
    .mockImplementation((key, text) =>
      key === name ? Promise.reject(new Error("disk full")) : setItem(key, text),
    );
}

// Each function breaks the upgrade at one point and leaves the rest working.
test.each<[string, () => unknown]>([
  ["the node", () => net.next({ method: "kelvsnp_onBoarding", status: 503, times: 2 })],
  [
    "loading the payment stores",
    () => setDependencies({ paymentStores: () => Promise.reject(new Error("offline")) }),
  ],
  ["saving plain payments", () => failWrites("plain-payments")],
  ["saving merchant payments", () => failWrites("merchant-payment-recovery")],
  ["saving swap payments", () => failWrites("swap-nvt-payments")],
  ["saving purchase payments", () => failWrites("tovi-buy-payments")],
  ["saving the account", () => failWrites("user-storage")],
])(
  "a payment whose response was lost isn't sent again after an upgrade, even if an earlier upgrade failed at %s",
  async (_, cutOff) => {
    jest.spyOn(console, "error").mockImplementation(() => undefined);
    const old = await openOldAccount();
    const { shortAddress: recipient } = await createTestAccount("Bo");
    const recipients = [{ amount: "15000000", recipient }];
    // Built from the current account at each call. After the upgrade it's the same payment, with
    // the same recipient and amount, but from the new address.
    const pay = () => {
      const payer = currentAccount() as DAZAccount;
      const { shortAddress: accountAddress = "" } = payer;
      const { networkMode } = old;
      const transfer = { accountAddress, networkMode, asset: "KELV", recipients, memo: "" };
      const steps = kelvPaymentSteps(payer, { fee: "200000", recipients });
      return createPayment<UnsignedTransaction>().run("", steps, {
        recorder: plainRecorder(transfer),
      });
    };
    // The node carries out the payment and only the response is lost. That's why the count at the
    // end is one, although this call fails.
    net.next({ method: "kelvsnp_txSend", drop: true });
    await expect(pay()).rejects.toThrow("Network Error");

    cutOff();
    // Turns the failure into a value, so an upgrade that succeeds despite the fault fails the
    // test.
    expect(await upgrade().catch(() => "cut off")).toBe("cut off");
    // An interrupted upgrade must leave the account as it was, because the user goes on with it.
    expect(currentAccount()).toEqual(old);
    // Ends the fault before the second try. The dependencies have to be set again separately, as
    // they weren't replaced through a mock.
    jest.restoreAllMocks();
    setDependencies(DEPENDENCIES);
    await upgrade();
    expect(currentAccount()?.shortAddress).toBe(old.address.pseudonymCTShort);
    // The second upgrade has to carry over the record of the lost payment, since it's looked up
    // under the new address here.
    await expect(pay()).rejects.toThrow(AlreadyPaidError);
    const paid = net.mainChain.payments({ address: recipient });
    // Counts on the chain itself, so a payment sent twice would show even if the app reported only
    // one.
    expect(paid.filter(({ amount }) => amount === "15000000")).toHaveLength(1);
  },
  20_000,
);

test("after an upgrade, the stores of all orders use the account's new address, in memory and on disk", async () => {
  const { networkMode, shortAddress: accountAddress } = await openOldAccount();
  await createShopper(currentAccount());
  const request = { ...net.merchant.checkout(), networkMode, accountAddress };
  await recordMerchantBroadcast(request, TXID);

  const scope = { networkMode, accountAddress, swapId: "S-1" };
  const terms = { identifier: "cd", amount: "5", depositAddress: "kel1", fee: "0", decimals: 2 };
  const choice = { ...terms, gasless: false };
  const swaps = useSwapNvtPaymentStore.getState();
  await swaps.stageSell({ swapId: "S-1", nvtIdentifier: "cd", scope, choice });
  await swaps.recordBroadcast(scope, TXID, "signed");
  // Another account, whose address begins with the whole address of the first. It shows whether
  // the upgrade compares complete addresses or only their beginnings.
  await swaps.save({ ...scope, accountAddress: `${accountAddress}0` }, choice);

  const order = { id: 7, networkMode, accountAddress };
  const purchases = useToviBuyPaymentStore.getState();
  await purchases.record({ ...order, filledAmountSubUnit: "0" }, TXID, "5");
  await purchases.rememberGasless(order, true);

  await upgrade();
  const renamed = { accountAddress: currentAccount()?.shortAddress ?? "" };
  // Reads what was really written. A missing entry becomes an empty string, which `JSON.parse`
  // rejects, so the test can't pass without saved data.
  const savedIn = async (name: string) =>
    (JSON.parse((await storage.getItem(name)) ?? "") as { state: Record<string, object> }).state;
  expect(getMerchantRecovery({ ...request, ...renamed })).toMatchObject({ txHash: TXID });
  const { records = {} } = await savedIn("merchant-payment-recovery");
  // One payment was recorded, and two valid records are expected: the upgrade adds one for the new
  // address and keeps the old one.
  expect(Object.values(records).map(isMerchantRecovery)).toEqual([true, true]);

  expect(recordOf({ ...scope, ...renamed })).toEqual(recordOf(scope));
  // The comparison above would also pass if both records were missing, so this one is checked for
  // its hash.
  expect(recordOf(scope)).toMatchObject({ txHash: TXID });
  const { payments = {}, sellDrafts } = await savedIn("swap-nvt-payments");
  // The swap under the old address, its copy under the new one, and the other account's payment. A
  // fourth would mean that the similar address was taken for the upgraded one.
  expect(Object.keys(payments)).toHaveLength(3);
  // The address is part of both the draft's key and its scope, and both have to change. The path
  // is an array so that the key is taken literally, whatever characters it contains.
  expect(sellDrafts).toHaveProperty(
    [swapNvtSellDraftKey(networkMode, renamed.accountAddress), "scope"],
    { ...scope, ...renamed },
  );

  // The payment and the choice about gas are kept under the same key, so both have to move.
  const key = toviPaymentKey({ ...order, ...renamed });
  expect(await savedIn("tovi-buy-payments")).toMatchObject({
    payments: { [key]: { txHash: TXID } },
    gaslessChoices: { [key]: true },
  });
});
