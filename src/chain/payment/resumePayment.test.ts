/*
 * Follows one KELV payment whose first send fails with a 502, then resumes it four times through
 * `resumePayment` while another account is current. With only a txid, the node is merely asked;
 * with the signed bytes, the payment is sent again. The recorder supplies the saved payment and
 * collects the outcomes, and the account list changes between the calls to cover a locked and an
 * upgraded signer.
 */
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import type { UnsignedTransaction } from "../node/dazTransaction";
import type { PaymentRecorder, SignedPayment } from "./recorder";
import { kelvPaymentSteps } from "./kelvPayment";
import { createPayment } from "./makeSignSend";
import {
  selectNvtTransferInFlight,
  useNvtTransferFlightStore,
} from "./outputs/useNvtTransferFlightStore";
import { resumePayment } from "./resumePayment";

const net = localNetwork();
const SEND = "kelvsnp_txSend";

test("a saved payment is resumed with the account that signed it, on its network, even if another account is current", async () => {
  const payer = await createTestAccount();
  const { shortAddress: accountAddress, networkMode } = payer;
  let saved: SignedPayment | undefined;
  const heard: unknown[] = [];
  const recorder: PaymentRecorder = {
    save: (signed) => void (saved = signed),
    settle: (txid, outcome) => {
      // Read at the moment of settling, to show that a resumed payment still holds back merges and
      // splits while its outcome is being recorded.
      const isPaying = selectNvtTransferInFlight(useNvtTransferFlightStore.getState());
      heard.push([txid === saved?.txid, outcome, isPaying]);
    },
  };
  const { shortAddress: recipient } = await createTestAccount("Cy");
  const recipients = [{ amount: "7", recipient }];
  const steps = kelvPaymentSteps(payer, { fee: "200000", recipients });
  // A 502 doesn't tell whether the node took the transaction, so the run fails but the payment
  // stays open.
  net.next({ method: SEND, status: 502 });
  const run = createPayment<UnsignedTransaction>().run("", steps, { recorder });
  await expect(run).rejects.toThrow("502");

  const other = await createTestAccount("Bo", DEFAULT_NETWORK_MODE.TEST_NET_2);
  makeCurrent(other);
  const { txid } = saved!;
  const resume = (signed: { txid: string }) =>
    resumePayment({ accountAddress, networkMode, signed, recorder });
  expect(await resume({ txid })).toMatchObject({ outcome: "unknown" });
  // The device has lost the account's spend key, but a signed transaction can be sent without it.
  const { spendKeyRootSeed: _, ...locked } = payer;
  useUserStore.setState({ accounts: [other, locked] });
  // Drops what was heard so far, so that the final check covers only the three resumes that
  // follow.
  heard.length = 0;
  expect(await resume({ txid })).toMatchObject({ outcome: "unknown" });
  // Still just the failed send: both resumes without signed bytes only looked the transaction up.
  expect(net.calls({ method: SEND })).toHaveLength(1);
  expect(await resume(saved!)).toMatchObject({ outcome: "submitted" });
  // After the upgrade, no account has the old address as its `shortAddress`, so the signer is
  // found by the second search, with `isAddressOf`.
  const upgraded = { shortAddress: "kel1new", pseudonymShortAddressLegacy: accountAddress };
  useUserStore.setState({ accounts: [other, { ...locked, ...upgraded }] });
  expect(await resume({ txid })).toMatchObject({ outcome: "submitted" });
  expect(heard).toEqual(["unknown", "submitted", "submitted"].map((end) => [true, end, true]));
  expect(net.calls({ method: SEND, path: "/net/test/" })).toHaveLength(0);
  expect(net.mainChain.payments({ address: recipient }).map((paid) => paid.txid)).toContain(txid);
});
