import { screen, waitFor } from "@testing-library/react";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { errandOf, setOrderErrands } from "@/chain/payment/confirm/orderErrand";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { openPaymentScreens, press } from "../../../tools/test/paymentScreens";
import { useFundingErrand } from "./useFundingErrand";

const net = localNetwork();

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
});
afterEach(() => jest.restoreAllMocks());

/** The summary of a deposit of so many tokens, of which the payer has 50, and no KELV. */
async function openDeposit(amount: number, isSponsored: boolean) {
  net.mainChain.change({ welcomeCoins: false });
  const payer = await openAccount();
  net.mainChain.pay({ to: payer.shortAddress, asset: "DOLV", amount: "5000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(payer);
  const identifier = DOLV_IDENTIFIERS.main;
  const offer = { identifier, isGaslessTriggerVisible: isSponsored, fixedFee: 0 };
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true, nvtConfig: [offer] });
  setOrderErrands({ cardFunding: errandOf(async () => useFundingErrand) } as never);
  const params = {
    identifier,
    symbol: "TOVI",
    unitScale: 100,
    amountDisplay: String(amount),
    amountSubUnit: String(amount * 100),
    recipient: payer.shortAddress,
    order: { kind: "cardFunding", id: "1", of: "topup" },
  };
  openPaymentScreens(() => ({ name: "nvtSendSummary", params }));
  await press("Pay");
}

test.each([
  ["with a sponsor who takes nothing, no KELV is needed", 4, true, undefined],
  ["without one it is", 4, false, /KELV to pay|deposit KELV/i],
  ["and the tokens must do in any case", 51, true, /^Insufficient/i],
])("a deposit for the card: %s", async (_, amount, isSponsored, problem) => {
  await openDeposit(amount, isSponsored);
  if (problem) await screen.findByText(problem);
  const next = await screen.findByRole("button", { name: "Continue" });
  await waitFor(() => expect(net.calls({ method: "kelvsnp_nvtView" }).length).toBeGreaterThan(0));
  await waitFor(() => expect(next.getAttribute("aria-disabled") === "true").toBe(!!problem));
});
