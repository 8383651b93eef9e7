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

test("retrying an approval waits for the first one instead of sending another, even if the user presses twice", async () => {
  for (const level of ["warn", "error"] as const) jest.spyOn(console, level).mockReturnValue();
  await loadMainNetConfig();
  net.evmNodes.change({ welcomeCoins: false });
  const to = privateKeyToAddress(`0x${privateKey}`);
  await net.evmNodes.pay({ to, amount: String(10n ** 18n) });
  await net.evmNodes.pay({ to, amount: "9000000", token: "USDT" });
  const { shown, ...payment } = await confirmedPayment("relayV1", privateKey);

  let run: ReturnType<typeof useSendRun> | undefined;
  let hasResult = false;
  openScreens({
    otherAssetsSendSummary: function Summary() {
      run = useSendRun({
        ...payment,
        fee: { fee: shown } as Parameters<typeof useSendRun>[0]["fee"],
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

  const receiptCall = { method: "eth_getTransactionReceipt" };
  net.evmNodes.holdBlocks({ hold: true });
  // One request for the receipt, and its retry.
  net.next({ ...receiptCall, status: 503, times: 2 });
  await act(() => run!.freezeTerms());
  act(() => run!.send());
  await waitFor(() => expect(run!.view.isUnapproved).toBe(true));
  const callCount = net.calls(receiptCall).length;
  act(() => {
    run!.send();
    run!.send();
  });
  await waitFor(() => expect(net.calls(receiptCall).length).toBeGreaterThan(callCount));
  net.evmNodes.holdBlocks({ hold: false });
  await act(() => net.evmNodes.mine());
  await waitFor(() => expect(hasResult).toBe(true));
  expect(net.calls({ method: "eth_sendRawTransaction" })).toHaveLength(1);
  expect(net.calls({ path: "/api/relay" })).toHaveLength(1);
  expect(run!.view).toEqual({});
});
