// Pays deposits through the forwarder on the local network's chains. A run is cut off after one of its steps, or fails
// there, and then the order is opened again.
import { TronWeb } from "tronweb";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { secureStore } from "@/platform/secureStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { sender } from "../../../tools/test/gaslessTransfer";
import { waitUntil } from "../../../tools/test/waitUntil";
import type { Session } from "./depositSession";
import type * as Run from "./forwardDeposit";

/**
 * Checks that an order is paid at most once, however its run is disturbed. Tests create an order
 * on the local network, pay it with some steps of the run replaced, open it again and count the
 * deposits that arrived. `pay` does what opening an order does: it loads the store, reads the
 * order, asks whether it may run, and returns the session for the next attempt. `mockPlace` and
 * `isOtherInFront` are shared with the running deposit, so a test can change them midway; they're
 * reset before each test.
 */
let mockPlace = "active";
let isOtherInFront = false;
// Jest moves this call above the imports and lets the factory use outer variables only if their
// names start with `mock`. `current` reads the variable on every call, so a change takes effect
// during a run.
jest.mock("@/platform/appState", () => ({
  appState: { current: () => mockPlace, onChange: () => () => undefined },
}));

const net = localNetwork();
const MODE = "MAIN_NET";
const accountName = "Ada";
const privateKey = "11".repeat(32);
/**
 * Matches the calls that submit a request, so that tests can drop a response or count submissions.
 */
const SUBMISSION = { method: "POST", path: "/swap/gasless/" };

/**
 * Both addresses have to belong to the private key above, since a deposit is only signed if the
 * key fits the request's sender.
 */
const CHAINS = {
  ethereum: { assetId: "usdt-erc20", standard: "erc20", address: sender },
  tron: {
    assetId: "usdt-trc20",
    standard: "trc20",
    address: TronWeb.address.fromPrivateKey(privateKey) as string,
  },
} as const;
type Chain = keyof typeof CHAINS;

beforeEach(async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  mockPlace = "active";
  isOtherInFront = false;
  net.evmNodes.change({ welcomeCoins: false });
  net.tron.change({ welcomeCoins: false });
  net.swapRelay.change({ pause: 20 });
  await loadMainNetConfig();
});

/** An order for 10 USDT, and a wallet with enough USDT to pay it twice. */
async function makeOrder(chain: Chain): Promise<string> {
  const { address: wallet } = CHAINS[chain];
  // This is 30 USDT at 6 decimals. A second payment wouldn't fail for lack of funds, so a count of
  // 1 shows that the wallet held back.
  const funds = { to: wallet, amount: "30000000", token: "USDT" } as const;
  await (chain === "tron" ? net.tron.pay(funds) : net.evmNodes.pay({ ...funds, chain }));
  const account = `kel01007${"a".repeat(128)}`;
  return (await net.swapRelay.create({ chain, wallet, account, gas: "usdt" })).id;
}

/**
 * The steps of a run, which tests can replace one by one.
 */
type Steps = typeof Run.FORWARD_STEPS;

/**
 * Opens the order, and pays it if that's allowed. The modules are imported here, so that they start fresh inside
 * `jest.isolateModulesAsync`, as after a restart of the app.
 */
async function pay(
  id: string,
  chain: Chain,
  change: (steps: Steps) => Partial<Steps> = () => ({}),
  before?: Session,
) {
  const { isGaslessSwapPollOnly, useOtherAssetsStore } =
    await import("@/user/otherAssets/useOtherAssetsStore");
  const { useServerConfigStore } = await import("@/base/config/useServerConfigStore");
  const { getOtherAssetsChainId } = await import("@/otherassets/endpoints/chainGuards");
  const { getContractAddressByAssetId } = await import("@/otherassets/assets/tokenContracts");
  const { getSwapOrder } = await import("../relay/swapRelayClient");
  const { FORWARD_STEPS, payThroughForwarder } = await import("./forwardDeposit");
  const { FRESH_SESSION, sessionAfter, depositStatusOf } = await import("./depositSession");
  const { canCancelSwapSnapshot } = await import("./recovery");

  // The poll-only flag comes from the stored state. Read too early, an order flagged before a
  // restart would look as if it could be paid.
  await useOtherAssetsStore.persist.whenLoaded();
  const { order } = await getSwapOrder(MODE, id);
  const gasless = order.gasless!;
  const pollOnly = isGaslessSwapPollOnly(accountName, MODE, id);
  // Without an earlier session, only the stored flag and the relay's order tell what happened
  // before.
  const session = before ?? FRESH_SESSION;
  const facts = { session, chain: { hasPassed: true }, order, gasless, pollOnly };
  // Worked out before the run, so it tells whether the order could be canceled when it was opened.
  const mayCancel = canCancelSwapSnapshot({
    order,
    isGasless: true,
    submissionMayBeUnknown: pollOnly,
  });
  if (!depositStatusOf(facts).mayRun) return { mayRun: false, mayCancel, session };

  const { serverConfig } = useServerConfigStore.getState();
  const { address, assetId, standard } = CHAINS[chain];
  const end = await payThroughForwarder(
    {
      accountName,
      networkMode: MODE,
      network: chain,
      order,
      gasless,
      replacements: session.replacements,
      walletAddress: address,
      networkAccount: { network: chain, address, assets: {} },
      privateKey,
      asset: { balance: "0", decimals: 6, standard, symbol: "USDT" },
      tokenAddress: getContractAddressByAssetId(MODE, assetId, serverConfig?.otherAssets)!,
      tokenDecimals: 6,
      chainId: getOtherAssetsChainId(serverConfig, MODE, chain)!,
    },
    {
      // Opening another order is reported here, while leaving the app is reported through
      // `mockPlace`, so the two can be tested apart.
      isCurrent: () => !isOtherInFront,
      hasLeft: () => false,
      onPhase: () => undefined,
      onSubmissionMayBeUnknown: () => undefined,
      onSuccessfulTronSubmission: () => undefined,
    },
    { ...FORWARD_STEPS, ...change(FORWARD_STEPS) },
  );
  // The session carries what is only kept in memory, such as the number of replaced requests. A
  // test passes it on as `before` for the next attempt.
  return { mayRun: true, mayCancel, end, session: sessionAfter(end, session) };
}

/** The relay's own record of the order's request. */
const forwardOf = (id: string) => net.swapRelay.orders().find((order) => order.id === id)?.forward;

/** How many deposits reach the order. If a request is in progress, this waits until it's confirmed. */
async function deposits(id: string): Promise<number> {
  // An order whose request was never submitted is still at "awaiting_signature", so the wait ends
  // at once instead of timing out.
  await waitUntil(() => ["awaiting_signature", "confirmed"].includes(forwardOf(id)?.status ?? ""));
  return (await net.swapRelay.deposits({ id })).length;
}

/** Stops the run right after the step, as if the page had been closed. */
function cutOffAfter(step: string) {
  let close: () => void;
  const isClosed = new Promise<void>((resolve) => (close = resolve));
  // The real step is completed, then the wrapper never settles. A rejection would let the run's
  // own error handling clean up, which a closed page can't do.
  const last =
    <T extends unknown[]>(work: (...given: T) => Promise<unknown>) =>
    async (...given: T): Promise<never> => {
      await work(...given);
      close();
      return new Promise<never>(() => undefined);
    };
  const change = (steps: Steps): Partial<Steps> => ({
    // Signing is only reachable through the code that this step loads, so "signed" wraps the inner
    // function. For "fetched", the entry below replaces this one as a whole.
    fetchSigning: async () => {
      const { signDeposit } = await steps.fetchSigning();
      return { signDeposit: step === "signed" ? last(signDeposit) : signDeposit };
    },
    ...(step === "fetched" && { fetchSigning: last(steps.fetchSigning) }),
    ...(step === "marked" && { mark: last(steps.mark) }),
    ...(step === "submitted" && { submit: last(steps.submit) }),
  });
  return { change, isClosed };
}

describe.each(["ethereum", "tron"] as const)("on %s", (chain) => {
  // Each row has the last completed step, what the next opening must report, and the final number
  // of deposits. The first two stop before the flag is set, so the second run pays. After
  // "submitted", the one deposit is the first run's.
  test.each([
    ["fetched", { mayRun: true }, 1],
    ["signed", { mayRun: true }, 1],
    // The wallet can't tell anymore whether the deposit was submitted. It doesn't pay again, but the order can be
    // canceled.
    ["marked", { mayRun: false, mayCancel: true }, 0],
    ["submitted", { mayRun: false, mayCancel: false }, 1],
  ])(
    "a deposit is paid at most once if the run is cut off after this step: %s",
    async (step, then, count) => {
      const id = await makeOrder(chain);
      const { change, isClosed } = cutOffAfter(step);
      // The run that was cut off never settles, so `isClosed` ends the wait in its place.
      await Promise.race([pay(id, chain, change), isClosed]);
      // With fresh modules, nothing in memory is left of the first run; the second knows only what
      // the device stored and what the relay says. The configuration has to be loaded again for
      // the same reason.
      await jest.isolateModulesAsync(async () => {
        await (await import("../../../tools/test/localNetwork")).loadMainNetConfig();
        expect(await pay(id, chain)).toMatchObject(then);
      });
      expect(await deposits(id)).toBe(count);
    },
  );
});

function cannotSave() {
  // Only the next save fails; later ones work again. The empty object leaves all steps as they
  // are, so the function can be passed as `change`.
  jest.spyOn(secureStore, "setItem").mockRejectedValueOnce(new Error("The disk is full"));
  return {};
}

test("a deposit whose approval has to be signed again is paid once, with its first signature", async () => {
  const id = await makeOrder("ethereum");
  net.swapRelay.wish({ id, newApproval: true });
  await pay(id, "ethereum");
  await waitUntil(() => forwardOf(id)?.status === "approval_signature_required");
  const signature = forwardOf(id)?.signature;
  // This renewal fails before it's submitted. The saved request has to survive that, or the third
  // attempt would have no first signature to use.
  const failed = await pay(id, "ethereum", cannotSave);
  expect(failed.end).toMatchObject({ failure: { code: "SWAP_NVT_GAS_STORAGE" } });
  // The flag from the first run is still set, so only the approval may be signed.
  const last = await pay(id, "ethereum", undefined, failed.session);
  expect(last).toMatchObject({ mayRun: true, end: { kind: "taken" } });
  expect(await deposits(id)).toBe(1);
  // The relay must still hold the signature it got first, so the renewal hasn't turned into a
  // different request.
  expect(forwardOf(id)?.signature).toBe(signature);
});

test("a Tron approval is only signed for the deposit's own forwarder, even if the configuration doesn't include one", async () => {
  const { serverConfig, setServerConfig } = useServerConfigStore.getState();
  // Without this address in the configuration, the spender can only be checked against the
  // deposit's own request.
  const { tronMainnetRelayForwarderV2Address: _, ...otherAssets } = serverConfig!.otherAssets!;
  setServerConfig({ ...serverConfig!, otherAssets });
  const id = await makeOrder("tron");
  const { end } = await pay(id, "tron", (steps) => ({
    fetchSigning: async () => {
      const { signDeposit } = await steps.fetchSigning();
      return {
        signDeposit: ({ gasless, ...deposit }, callbacks) => {
          // A well-formed address of another key, so it's refused for being the wrong spender and
          // not for its format.
          const stranger = TronWeb.address.fromPrivateKey("22".repeat(32)) as string;
          const approval = { ...gasless.approval, spender_address: stranger };
          // The request also claims that no approval is needed, which must not let the foreign
          // spender through.
          const changed = { ...gasless, approval_required: false, approval };
          return signDeposit({ ...deposit, gasless: changed }, callbacks);
        },
      };
    },
  }));
  expect(end).toMatchObject({ kind: "failed", failure: { code: "GASLESS_REQUEST_INVALID" } });
  // Tron nodes build contract transactions with this call. None was made, so the run stopped
  // before there was an approval to sign.
  expect(net.calls({ path: "triggersmartcontract" })).toHaveLength(0);
});

/** Runs `happens` after the deposit is signed and before it's submitted. */
const whenSigned = (happens: () => void) => (steps: Steps) => ({
  fetchSigning: async () => {
    const { signDeposit } = await steps.fetchSigning();
    return {
      signDeposit: async (...given: Parameters<typeof signDeposit>) => {
        const signed = await signDeposit(...given);
        happens();
        // The event comes after the last check inside `signDeposit`, so the run is asked once more
        // whether it's still wanted.
        given[1].assertCurrent();
        return signed;
      },
    };
  },
});
const refused = (code: string) => () => {
  // Only one submission is refused, so the second attempt can go through.
  net.swapRelay.refuseNext({ at: "submit", code });
  return {};
};

// Each row has a disturbance and how the first attempt must end. In the last one, the empty
// `replacement` matches any object: the relay's request with a new nonce has to be there, whatever
// it contains.
test.each([
  [
    "the signing code can't be loaded",
    () => ({ fetchSigning: () => Promise.reject(new Error("Loading chunk 7 failed")) }),
    { kind: "failed", failure: { code: "SWAP_NETWORK" } },
  ],
  [
    "the user leaves the app",
    whenSigned(() => (mockPlace = "background")),
    { kind: "interrupted" },
  ],
  ["another order is opened", whenSigned(() => (isOtherInFront = true)), { kind: "dropped" }],
  [
    "the device can't save the flag",
    whenSigned(() => {
      // Set up only after signing, so that writing the flag fails and not an earlier save.
      const flush = jest.spyOn(useOtherAssetsStore.persist, "flush");
      flush.mockRejectedValueOnce(new Error("The disk is full"));
    }),
    { kind: "failed", failure: { code: "SWAP_NVT_GAS_STORAGE" } },
  ],
  [
    "the device can't save the signed request",
    cannotSave,
    { kind: "failed", failure: { code: "SWAP_NVT_GAS_STORAGE" } },
  ],
  [
    "the relay rejects the signature",
    refused("GASLESS_SIGNATURE_INVALID"),
    { kind: "failed", failure: { code: "GASLESS_SIGNATURE_INVALID" } },
  ],
  [
    "the nonce was already used",
    refused("GASLESS_NONCE_STALE"),
    { kind: "failed", failure: { code: "GASLESS_NONCE_STALE" }, replacement: {} },
  ],
])("nothing is paid until the next attempt if %s", async (_, change, end) => {
  const id = await makeOrder("ethereum");
  const first = await pay(id, "ethereum", change);
  expect(first.end).toMatchObject(end);
  expect(await deposits(id)).toBe(0);
  // Undoes what the row may have changed, as if the user had come back to the order.
  mockPlace = "active";
  isOtherInFront = false;
  const second = await pay(id, "ethereum", undefined, first.session);
  expect(second.end).toMatchObject({ kind: "taken" });
  expect(await deposits(id)).toBe(1);
});

test.each<[string, (steps: Steps) => Partial<Steps>]>([
  [
    "the relay's response is lost",
    () => {
      // The relay still handles the request, and only its response is lost. The wallet sees a
      // failed call although the deposit is paid.
      net.next({ ...SUBMISSION, drop: true });
      return {};
    },
  ],
  [
    "the relay's response is unclear and the user was away",
    ({ submit }) => ({
      // The relay really gets the deposit, but the wallet is told a status that looks as if
      // nothing had arrived.
      submit: async (...given) => {
        await submit(...given);
        mockPlace = "background";
        return { gasless_status: "awaiting_signature" };
      },
    }),
  ],
])("a deposit is neither reported as failed nor paid again if %s", async (_, change) => {
  const id = await makeOrder("ethereum");
  const { end, session } = await pay(id, "ethereum", change);
  // `toEqual` would also notice a `failure` beside the kind, which `toMatchObject` would let pass.
  expect(end).toEqual({ kind: "uncertain" });
  expect(await pay(id, "ethereum", undefined, session)).toMatchObject({ mayRun: false });
  expect(await deposits(id)).toBe(1);
});

test("two pages that pay the same order at the same time pay it only once", async () => {
  const id = await makeOrder("ethereum");
  const ends = await Promise.all([pay(id, "ethereum"), pay(id, "ethereum")]);
  expect(ends.filter(({ end }) => end?.kind === "taken")).toHaveLength(1);
  // Counting the calls as well shows that the second page sent nothing, rather than that its
  // request was turned down.
  expect(net.calls(SUBMISSION)).toHaveLength(1);
  expect(await deposits(id)).toBe(1);
});
