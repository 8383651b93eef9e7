import {
  useOtherAssetsSendFlowStore,
  type OtherAssetsPendingSend,
} from "./useOtherAssetsSendFlowStore";

const flow = () => useOtherAssetsSendFlowStore.getState();
const send = (given: Partial<OtherAssetsPendingSend> = {}): OtherAssetsPendingSend => ({
  assetSymbol: "USDT",
  network: "ethereum",
  loadingText: "…",
  step: 1,
  ...given,
});

beforeEach(() => flow().hidePending());

test.each([
  ["ignores an earlier step of the same transfer", send(), send({ step: 0 }), send()],
  [
    "shows an earlier step once the transfer is completed",
    send({ completed: true }),
    send({ step: 0 }),
    send({ step: 0 }),
  ],
  [
    "switches to another asset",
    send(),
    send({ assetSymbol: "USDC", step: 0 }),
    send({ assetSymbol: "USDC", step: 0 }),
  ],
  [
    "keeps showing that the chain is being checked while the step stays the same",
    send({ verifyingOnChain: true }),
    send({ loadingText: "b" }),
    send({ loadingText: "b", verifyingOnChain: true }),
  ],
  [
    "stops showing that the chain is being checked in the next step",
    send({ verifyingOnChain: true }),
    send({ step: 2 }),
    send({ step: 2 }),
  ],
])("the progress page %s", (_, current, next, shown) => {
  flow().showPending(current);
  flow().showPending(next);
  expect(flow().pendingTransaction).toEqual(shown);
});

test("listeners aren't notified of unchanged progress or an earlier step", () => {
  flow().showPending(send());
  const heard = jest.fn();
  const stop = useOtherAssetsSendFlowStore.subscribe(heard);
  flow().showPending(send());
  flow().setPendingStep(0, true);
  stop();
  expect(heard).not.toHaveBeenCalled();
  flow().setPendingStep(2, false);
  expect(flow().pendingTransaction).toMatchObject({ step: 2, approving: false });
});

test("the completion callback runs once: after the last step was shown, or immediately if no progress is shown", () => {
  const done = jest.fn();
  flow().markPendingCompleted(done);
  expect(done).toHaveBeenCalledTimes(1);
  flow().showPending(send());
  flow().markPendingCompleted(done);
  expect(done).toHaveBeenCalledTimes(1);
  flow().consumeCompletion();
  flow().consumeCompletion();
  expect(done).toHaveBeenCalledTimes(2);
});
