/*
 * Checks both sides of the agreement between payments and transactions that an account sends to
 * itself. The first test runs a real merge and a token payment against a local network, where the
 * merge has to give way after the transaction it has already begun. The second replaces both with
 * plain promises and records the order in which they end, to show which scopes make a payment
 * wait.
 */
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { transferSteps } from "../../tokens/tokenPayment";
import type { UnsignedTokenTransaction } from "../../tokens/tokenTransactions";
import { consolidateToviCycle } from "../../utxo/merge/toviCycle";
import { createPayment } from "../makeSignSend";
import {
  withPaymentPriority,
  selectNvtTransferInFlight,
  withOutputsReserved,
  useNvtTransferFlightStore,
} from "./useNvtTransferFlightStore";

const net = localNetwork();
const DOLV = DOLV_IDENTIFIERS.main;
const SEND = "kelvsnp_txSend";
const SIGN = "kelvsnp_txSign";

jest.spyOn(console, "log").mockImplementation(() => undefined);

const isPaying = () => selectNvtTransferInFlight(useNvtTransferFlightStore.getState());

test("a payment that starts during a merge doesn't spend the same outputs", async () => {
  const account = await createTestAccount();
  const { shortAddress: recipient } = await createTestAccount("Bo");
  net.mainChain.seed({ to: account.shortAddress, amount: "700", asset: "DOLV", outputs: 96 });
  net.next({ method: SEND, delay: 100 });
  const merging = consolidateToviCycle(account, DOLV, isPaying);
  // The merge has to be at its first signature before the payment starts. Otherwise, `isPaying`
  // could already be true before it has anything under way.
  await waitUntil(() => net.calls({ method: SIGN }).length === 1);
  // Delays the payment, so that the merge is sent first.
  net.next({ method: SIGN, delay: 300 });
  const recipients = [{ amount: "500", recipient }];
  const steps = transferSteps(account, { identifier: DOLV, recipients, fee: "200000" });
  const payment = createPayment<UnsignedTokenTransaction>();
  await withPaymentPriority({ owner: account.shortAddress, token: DOLV }, () =>
    payment.run("", steps),
  );
  // 96 outputs are enough for a full stage of ten transactions, so a single txid shows that the
  // merge stopped early for the payment.
  expect((await merging).txids).toHaveLength(1);
  expect(net.calls({ method: SEND })).toHaveLength(2);
});

test("a payment waits only for transactions that may spend the same outputs", async () => {
  const ended: string[] = [];
  const end = (name: string) => async () => void ended.push(name);
  let finish = () => {};
  const run = () => new Promise<void>((resolve) => (finish = resolve));
  // `withOutputsReserved` calls `run` synchronously, so `finish` is already the real resolver and
  // the reservation is registered before the next line.
  const merge = withOutputsReserved({ owner: "Ada", token: DOLV }, run);
  await withPaymentPriority({ owner: "Ada" }, end("KELV"));
  await withPaymentPriority({ owner: "Ada", token: "another" }, end("another token"));
  await withPaymentPriority({ owner: "Bo", token: DOLV }, end("another account"));
  // Not awaited, since this payment has the same owner and token as the merge and can't go on
  // until `finish` is called. Work that only reserves outputs never waits here, so "other work"
  // ends first.
  const paid = withPaymentPriority({ owner: "Ada", token: DOLV }, end("payment"));
  await withOutputsReserved({ owner: "Ada", token: "another" }, end("other work"));
  finish();
  await Promise.all([merge, paid]);
  expect(ended).toEqual(["KELV", "another token", "another account", "other work", "payment"]);
});
