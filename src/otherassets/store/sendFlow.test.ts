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
  ["an earlier stage of the same transfer", send(), send({ step: 0 }), send()],
  [
    "an earlier stage once it is done",
    send({ completed: true }),
    send({ step: 0 }),
    send({ step: 0 }),
  ],
  [
    "another asset",
    send(),
    send({ assetSymbol: "USDC", step: 0 }),
    send({ assetSymbol: "USDC", step: 0 }),
  ],
  [
    "the same stage after the chain was asked",
    send({ verifyingOnChain: true }),
    send({ loadingText: "b" }),
    send({ loadingText: "b", verifyingOnChain: true }),
  ],
  [
    "the next stage after it",
    send({ verifyingOnChain: true }),
    send({ step: 2 }),
    send({ step: 2 }),
  ],
])("progress takes %s as it should", (_, current, next, shown) => {
  flow().showPending(current);
  flow().showPending(next);
  expect(flow().pendingTransaction).toEqual(shown);
});

test("news without news redraw nobody, and a stage is never taken back", () => {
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

test("what follows a transfer runs once: after its last stage, or at once when none is shown", () => {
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
