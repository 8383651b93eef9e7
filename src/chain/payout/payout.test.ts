import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { buildPavroBinding, pavroProfileFor, type PayoutAddresses } from "./binding";
import { retryAfterDelayMs, type PavroResponse } from "./payoutClient";
import { pavroServices, registerPavroPayout } from "./registerPavroPayout";

const net = localNetwork();
const CHALLENGE = "/payout-addresses/challenge";
const LOGON = "/payout-addresses/logon";
const ETH = "0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed";

beforeAll(() => jest.spyOn(console, "info").mockImplementation(() => undefined));

type Change = (url: string, answer: PavroResponse) => PavroResponse | undefined;

/**
 * Creates the current account. `changeResponses` sets a function that may change the service's responses. If it returns
 * undefined, the run ends as if the app had been closed.
 */
async function account() {
  makeCurrent(await createTestAccount());
  const audience = `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/main/pavro/`;
  useServerConfigStore.getState().setServerConfig({ pavroMainnetUrl: audience });
  let addresses: PayoutAddresses = {};
  let change: Change = (_, answer) => answer;
  const pauses: number[] = [];
  const services = pavroServices(() => addresses);
  return {
    pauses,
    move: (next: PayoutAddresses) => (addresses = next),
    changeResponses: (next: Change = (_, answer) => answer) => (change = next),
    register: (options?: { force?: boolean }) =>
      registerPavroPayout(
        {
          ...services,
          sleep: async (ms) => void pauses.push(ms),
          post: async (url, ...request) => {
            const answer = change(url, await services.post(url, ...request));
            if (!answer) throw new Error("The app was closed");
            return answer;
          },
        },
        options,
      ),
  };
}
const seen = (path: string) => net.calls({ path }).length;
const signed = () => net.calls({ method: "kelvsnp_messageSign" }).length;

test("the addresses are registered once, again when they change, and again when forced", async () => {
  const { register, move } = await account();
  await register();
  await register();
  expect([seen(CHALLENGE), seen(LOGON)]).toEqual([1, 1]);
  move({ eth: ETH });
  await register();
  expect(net.payoutRegistration.registered()).toMatchObject([
    { revision: 2, binding: { eth: ETH } },
  ]);
  await register({ force: true });
  expect(seen(LOGON)).toBe(3);
});

test("an interrupted logon is sent again with the same bytes, and without a new challenge", async () => {
  const { register, changeResponses } = await account();
  changeResponses((url, answer) => (url.endsWith(LOGON) ? undefined : answer));
  await register();
  changeResponses();
  await register();
  const [first, second] = net.calls({ path: LOGON });
  expect(second!.body).toEqual(first!.body);
  expect([seen(CHALLENGE), seen(LOGON)]).toEqual([1, 2]);
  await register();
  expect(seen(LOGON)).toBe(2);
});

test("calls during a run lead to one more run, which is forced if any of them was", async () => {
  const { register } = await account();
  await Promise.all([register(), register(), register({ force: true }), register()]);
  expect([seen(CHALLENGE), seen(LOGON)]).toEqual([2, 2]);
});

test.each<[string, (data: Record<string, unknown>) => object]>([
  ["another message", ({ message }) => ({ message: `A${String(message).slice(1)}` })],
  ["another network", () => ({ network: "testnet2" })],
  ["an expiry time in the past", () => ({ expires_at: 1 })],
])("a challenge with %s isn't signed", async (_, change) => {
  const { register, changeResponses } = await account();
  changeResponses((url, answer) => {
    const data = answer.data as Record<string, unknown>;
    return url.endsWith(CHALLENGE) ? { ...answer, data: { ...data, ...change(data) } } : answer;
  });
  await register();
  expect([seen(CHALLENGE), signed(), seen(LOGON)]).toEqual([1, 0, 0]);
});

test.each([
  // The fault, then the total number of challenge and logon requests after the first run, and after the second.
  ["a temporary failure", { path: LOGON, status: 503, times: 5 }, [1, 5], [1, 6]],
  ["an outdated challenge", { path: LOGON, status: 409, times: 2 }, [3, 3], [3, 3]],
  ["a refused logon", { path: LOGON, status: 403 }, [1, 1], [1, 1]],
  ["a refused challenge", { path: CHALLENGE, status: 404 }, [1, 0], [1, 0]],
])("registration is retried the right number of times after %s", async (_, fault, now, later) => {
  const { register, pauses } = await account();
  net.next(fault);
  await register();
  expect([seen(CHALLENGE), seen(LOGON)]).toEqual(now);
  expect(pauses).toEqual(fault.status === 503 ? [2000, 4000, 8000, 16_000] : []);
  await register();
  expect([seen(CHALLENGE), seen(LOGON)]).toEqual(later);
});

test.each([
  ["1.5", 1500],
  ["300", 120_000],
  ["Wed, 21 Oct 2026 07:28:00 GMT", undefined],
  ["-1", undefined],
  ["", undefined],
])("a Retry-After header of %p means a delay of %p ms", (header, ms) => {
  expect(retryAfterDelayMs(header)).toBe(ms);
});

test.each([
  [ETH, true],
  [ETH.toLowerCase(), true],
  [ETH.replace("aA", "AA"), false],
  ["0x12", false],
])("whether a binding can contain the Ethereum address %s: %p", (eth, isBound) => {
  const keys = { detectorRootKey: "d", kelvAddress: "k" };
  expect(buildPavroBinding(keys, { eth }) !== undefined).toBe(isBound);
});

test.each([
  ["MAIN_NET", "https://pay.example//", "https://pay.example"],
  ["MAIN_NET", "http://pay.example", undefined],
  ["MAIN_NET", "http://localhost:80@pay.example", undefined],
  ["MAIN_NET", "", undefined],
  ["Home", "https://pay.example", undefined],
])("on %s, the service's URL %p becomes %p", (networkMode, baseUrl, audience) => {
  expect(pavroProfileFor(networkMode, baseUrl)?.audience).toBe(audience);
});
