/*
 * Checks that a payment, or a failure showing that an approval already exists, refreshes the
 * cached answer on whether the next approval is free. Each case asks for the answer, pays through
 * `createTransferRun` against a local network, and asks again. The query cache and the saved
 * submission outlive a test, so both are cleared before each one.
 */
import type * as WaitModule from "@/base/async/wait";
import { queryClient } from "@/base/query/queryClient";
import { fundSender, gaslessTransfer, sender } from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { removeGaslessSubmission } from "../saved/submissionStore";
import { transferSubmissionKey } from "../saved/transferKey";
import { executeTransferGasless } from "../transfer/executeTransferGasless";
import { transferEligibilityQuery } from "../transfer/queries";
import { createTransferRun } from "./createTransferRun";

// Waits take a hundredth of their time, and the signal is passed on so that they can still be
// aborted.
jest.mock("@/base/async/wait", () => {
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 100, signal) };
});

const net = localNetwork();
const forget = () => removeGaslessSubmission(transferSubmissionKey("MAIN_NET", "ethereum", sender));

beforeEach(async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  queryClient.clear();
  await forget();
  net.evmNodes.change({ welcomeCoins: false });
  net.transferRelay.change({ pause: 10 });
  await loadMainNetConfig();
  await fundSender(net);
});

/** Like the send form, accepts a cached response that's a few seconds old. */
async function offersFreeApproval() {
  const question = { chain: "ethereum", token: "usdt", fromAddress: sender } as const;
  const answer = await queryClient.fetchQuery(transferEligibilityQuery("MAIN_NET", question));
  return answer.approval_sponsorship_available;
}

test.each([
  ["this device", "paid"],
  ["another device", "paid"],
  ["another device, even if the allowance can't be read", "ALLOWANCE_NOT_ZERO"],
])(
  "the form no longer offers a free approval after the first payment by %s",
  async (payer, end) => {
    // Built before any payment, so it still includes the sponsored approval after the other device
    // has paid.
    const transfer = await gaslessTransfer();
    expect([transfer.includeSponsoredApprove, await offersFreeApproval()]).toEqual([true, true]);
    // Paying without `createTransferRun` leaves this device's cached answer outdated, and
    // forgetting the submission removes what only the other device would have saved.
    if (payer !== "this device") {
      await executeTransferGasless(transfer);
      await forget();
    }
    if (end !== "paid") net.next({ method: "eth_call", status: 503 });
    const run = createTransferRun("Ada").pay({
      transfer,
      assetSymbol: "USDT",
      amount: "2",
      onStage: () => undefined,
      check: () => undefined,
      onSubmitted: () => undefined,
    });
    // Turns a rejection into its message, so that both endings compare as text. The second
    // question is asked only after the run has ended.
    const ended = run.then(
      () => "paid",
      (error: Error) => error.message,
    );
    expect([await ended, await offersFreeApproval()]).toEqual([end, false]);
  },
);
