import { screen, waitFor } from "@testing-library/react";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import {
  lazyOrderPlugin,
  type PaymentOrders,
  setOrderPlugins,
} from "@/chain/payment/confirm/orderPlugin";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { signInToCard } from "../../../tools/test/signInToCard";
import { localNetwork } from "../../../tools/test/localNetwork";
import { openPaymentScreens, press } from "../../../tools/test/paymentScreens";
import { waitUntil } from "../../../tools/test/waitUntil";
import { BREL_INTENT_PENDING } from "../client/cardSchemas";
import { brelCreateApplyIntent, brelCreateTopupIntent } from "../client/cardCalls";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { useFundingPlugin } from "./useFundingPlugin";

const net = localNetwork();

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
});
afterEach(() => jest.restoreAllMocks());

type Order = PaymentOrders["cardFunding"];

/** Opens the summary of a deposit of this many tokens. The payer has 50 of them, and no KELV. */
async function openDeposit(
  amount: number,
  isSponsored: boolean,
  request: (payer: string) => Order | Promise<Order> = () => ({ id: "1", of: "apply" }),
) {
  net.mainChain.change({ welcomeCoins: false });
  const payer = await createTestAccount();
  net.mainChain.pay({ to: payer.shortAddress, asset: "DOLV", amount: "5000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(payer);
  const identifier = DOLV_IDENTIFIERS.main;
  const offer = { identifier, isGaslessTriggerVisible: isSponsored, fixedFee: 0 };
  useServerConfigStore.getState().setServerConfig({
    isNVTEnabled: true,
    nvtConfig: [offer],
    creditCardMainnetUrl: `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/main/card`,
  });
  setOrderPlugins({ cardFunding: lazyOrderPlugin(async () => useFundingPlugin) } as never);
  const order = { kind: "cardFunding", ...(await request(payer.shortAddress)) };
  const params = {
    identifier,
    symbol: "TOVI",
    unitScale: 100,
    amountDisplay: String(amount),
    amountSubUnit: String(amount * 100),
    recipient: payer.shortAddress,
    order,
  };
  openPaymentScreens(() => ({ name: "nvtSendSummary", params }));
  await press("Pay");
}

test.each([
  ["no KELV is needed if a sponsor pays the fee for free", 4, true, undefined],
  ["KELV is needed without a sponsor", 4, false, /KELV to pay|deposit KELV/i],
  ["the tokens must cover the deposit even with a sponsor", 51, true, /^Insufficient/i],
])("a deposit for the card service: %s", async (_, amount, isSponsored, problem) => {
  await openDeposit(amount, isSponsored);
  if (problem) await screen.findByText(problem);
  const next = await screen.findByRole("button", { name: "Continue" });
  await waitFor(() => expect(net.calls({ method: "kelvsnp_nvtView" }).length).toBeGreaterThan(0));
  await waitFor(() => expect(next.getAttribute("aria-disabled") === "true").toBe(!!problem));
});

test.each(["apply", "topup"] as const)(
  "no deposit is sent if its intent can't be checked or has expired: %s",
  async (of) => {
    const email = "ada@example.org";
    await openDeposit(20, true, async (payer) => {
      const { cards } = net.card.account({ email, cards: [{ balance: "1.00" }] });
      const [cardId = ""] = cards;
      await signInToCard(net, email);
      if (of === "apply") return { of, id: (await brelCreateApplyIntent(payer)).id };
      return { of, cardId, id: (await brelCreateTopupIntent(cardId, "20", payer)).id };
    });
    const pay = async () => {
      await press("Continue");
      await press("Confirm");
    };
    net.next({ method: "GET", path: `/${of}-intents`, status: 503 });
    await pay();
    await screen.findByText(/^Network connection is unstable/);

    net.card.expire({ what: "intents" });
    await waitUntil(() => net.card.records({ email }).intents[0]?.status !== BREL_INTENT_PENDING);
    await pay();
    await screen.findByText(/^Payment details changed/);
    expect(net.calls({ method: "kelvsnp_txSend" })).toEqual([]);
  },
);

test("after a deposit that's missing from the history, another one is only sent if the node lacks it, too", async () => {
  const email = "ada@example.org";
  await openDeposit(20, true, async (payer) => {
    net.card.account({ email });
    await signInToCard(net, email);
    net.card.change({ isHeld: true });
    const made = await brelCreateApplyIntent(payer);
    const subUnits = String(Number(made.required_tovi) * 100);
    const to = made.deposit_address ?? "";
    const { txid } = net.mainChain.pay({ to, asset: "DOLV", amount: subUnits });
    net.mainChain.mine();
    const at = Date.now() - 400_000;
    useBrelCardStore.setState({ applyFunding: { intentId: made.id, subUnits, at, txid } });
    return { of: "apply", id: (await brelCreateApplyIntent(payer)).id };
  });
  const pay = async () => {
    await press("Continue");
    await press("Confirm");
  };
  const payInVain = async () => {
    await pay();
    await screen.findByText(/^The previous transfer is still unconfirmed/);
    expect(net.calls({ method: "kelvsnp_txSend" })).toEqual([]);
  };
  await payInVain();
  // The service credits the first deposit while the summary of the second one is open.
  net.card.change({ isHeld: false });
  await waitUntil(() => net.card.records({ email }).cards.length === 1);
  await payInVain();
  const { applyFunding } = useBrelCardStore.getState();
  useBrelCardStore.setState({ applyFunding: { ...applyFunding!, txid: "f".repeat(64) } });
  await pay();
  await waitUntil(() => net.calls({ method: "kelvsnp_txSend" }).length === 1);
});
