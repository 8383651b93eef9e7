import { act, waitFor } from "@testing-library/react";
import { useEffect } from "react";
import { privateKeyToAddress } from "viem/accounts";
import { confirmedPayment } from "../../../../tools/test/confirmedPayment";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { openScreens } from "../../../../tools/test/openScreens";
import { useOtherAssetsSendFlowStore } from "../../store/useOtherAssetsSendFlowStore";
import { useSendRun } from "./useSendRun";

const net = localNetwork();
const privateKey = "7".repeat(64);

let run: ReturnType<typeof useSendRun> | undefined;
let hasResult = false;

/** The summary of a payment in USDT that needs an approval first. Returns its fee. */
async function openSummary(method: "direct" | "relayV1") {
  for (const level of ["warn", "error"] as const) jest.spyOn(console, level).mockReturnValue();
  await loadMainNetConfig();
  net.evmNodes.change({ welcomeCoins: false });
  const to = privateKeyToAddress(`0x${privateKey}`);
  await net.evmNodes.pay({ to, amount: String(10n ** 18n) });
  await net.evmNodes.pay({ to, amount: "9000000", token: "USDT" });
  const { shown, ...payment } = await confirmedPayment(method, privateKey);
  const fee = {
    fee: shown,
    replace: (next) => {
      fee.fee = next;
    },
  } as Parameters<typeof useSendRun>[0]["fee"];
  hasResult = false;
  openScreens({
    otherAssetsSendSummary: function Summary() {
      run = useSendRun({
        ...payment,
        fee,
        earlier: {
          isOutcomeUnknown: false,
          fee: undefined,
          submission: undefined,
          refresh: () => undefined,
        },
        recheck: () => undefined,
      });
      return null;
    },
    otherAssetsSendProgress: function Progress() {
      const { completionCallback, consumeCompletion } = useOtherAssetsSendFlowStore();
      useEffect(() => {
        if (completionCallback) consumeCompletion();
      });
      return null;
    },
    otherAssetsTransactionStatus: function Result() {
      useEffect(() => {
        hasResult = true;
      });
      return null;
    },
  });
  return fee;
}

const receiptCall = { method: "eth_getTransactionReceipt" };
const broadcastCall = { method: "eth_sendRawTransaction" };

/** The user confirms the payment, but the approval's receipt can't be fetched. */
async function confirmWithoutReceipt() {
  net.evmNodes.holdBlocks({ hold: true });
  // One request for the receipt, and its retry.
  net.next({ ...receiptCall, status: 503, times: 2 });
  await act(() => run!.freezeTerms());
  act(() => run!.send());
  await waitFor(() => expect(run!.view.isUnapproved).toBe(true));
}

async function mineUntilPaid() {
  net.evmNodes.holdBlocks({ hold: false });
  await act(() => net.evmNodes.mine());
  await waitFor(() => expect(hasResult).toBe(true));
}

test("retrying an approval waits for the first one instead of sending another, even if the user presses twice", async () => {
  await openSummary("relayV1");
  await confirmWithoutReceipt();
  const callCount = net.calls(receiptCall).length;
  act(() => {
    run!.send();
    run!.send();
  });
  await waitFor(() => expect(net.calls(receiptCall).length).toBeGreaterThan(callCount));
  await mineUntilPaid();
  expect(net.calls(broadcastCall)).toHaveLength(1);
  expect(net.calls({ path: "/api/relay" })).toHaveLength(1);
  expect(run!.view).toEqual({});
});

test("if gas has become much more expensive during an approval, the user confirms the new fee first", async () => {
  const summaryFee = await openSummary("direct");
  await confirmWithoutReceipt();
  await net.evmNodes.mine();
  const { maxFeePerGas } = summaryFee.fee!.gas!;
  await net.evmNodes.changeFees({ baseFee: String(maxFeePerGas * 5n) });
  act(() => run!.send());
  await waitFor(() => expect(summaryFee.fee!.gas!.maxFeePerGas).toBeGreaterThan(maxFeePerGas * 5n));
  expect(net.calls(broadcastCall)).toHaveLength(1);
  await act(() => run!.freezeTerms());
  act(() => run!.send());
  await mineUntilPaid();
  expect(net.calls(broadcastCall)).toHaveLength(2);
});
