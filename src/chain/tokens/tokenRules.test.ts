/*
 * Checks the rules for token amounts, balances, waiting times, merging, recorded fees and
 * registration, mostly as tables of inputs and expected results. The functions are called
 * directly, without rendering a screen. The waiting time and balance tables share one sample
 * token, and each row overrides just the fields that matter to it, so a change to the sample
 * affects many rows at once.
 */
import type { Coins, SubUnits } from "@/base/amounts/kelv";
import { ENV_CONFIG } from "@/base/config/env";
import type { Translate } from "@/i18n/keys";
import { resolveAutoConsolidatedIdentifiers } from "../payment/outputs/autoConsolidated";
import { classifyKelvGasShortfall } from "../payment/shortfall";
import { paymentBalanceProblem, type FeeOnTop } from "./paymentBalance";
import { validateRegistration } from "./registration";
import { estimateNvtSpendWait, nvtItemFromKelvStatus, spendWaitMinutesLeft } from "./spendWait";
import { isWholeTokenAmount, nvtAmountInputDecimals, tokenSubUnits } from "./tokenAmount";
import type { NvtItem } from "./tokenClient";
import { nvtGasFeeKey, useNvtGasFeeStore } from "./useNvtGasFeeStore";

// A scale of 150 has a base-10 logarithm of about 2.18, which rounds to 2 decimals, yet the
// conversion still uses 150: 0.5 becomes 75. A scale of 100000000 would allow 8 decimals, but the
// form stops at 4. The conversion has no such limit, so 0.00000001 is still 1 sub-unit. 1.999 at a
// scale of 100 is 199.9, cut to 199.
test.each([
  ["1", 0, "5", "5"],
  ["100", 2, "0.29", "29"],
  ["100", 2, "1.999", "199"],
  ["100000000", 4, "0.00000001", "1"],
  ["150", 2, "0.5", "75"],
  [undefined, 4, "7", "7"],
])(
  "at a scale of %s, the form accepts %i decimals, and %s tokens are %s sub-units",
  (scale, digits, tokens, subUnits) => {
    expect(nvtAmountInputDecimals(scale)).toBe(digits);
    expect(tokenSubUnits(tokens, scale)).toBe(subUnits);
  },
);

test("an amount that isn't a whole number of sub-units can't be sent", () => {
  // At a scale of 150, these are 75, 76.5 and 0.15 sub-units, then zero and an empty input. Only
  // the first is both whole and above 0.
  const amounts = ["0.5", "0.51", "0.001", "0", ""];
  expect(amounts.map((amount) => isWholeTokenAmount(amount, "150"))).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
});

// The fee counts as locked if the total covers it but the spendable part doesn't. With an unknown
// total, a known shortage is "insufficient", whereas an unknown spendable balance reports nothing.
test.each([
  ["0", "5000000", "locked"],
  ["0", undefined, "insufficient"],
  ["199999", "199999", "insufficient"],
  ["200000", "200000", undefined],
  [undefined, "5000000", undefined],
])(
  "with %s of %s KELV sub-units spendable, the shortfall for a fee of 200000 is: %s",
  (spendable, total, shortfall) => {
    expect(classifyKelvGasShortfall({ spendable, total, required: "200000" })).toBe(shortfall);
  },
);

/**
 * A fixed time keeps the results independent of the clock.
 */
const NOW = 1_700_000_000_000;
/**
 * Of 1000 sub-units, 400 can be spent now and 600 are pending. Three outputs are few enough that
 * no merge is planned, so these rows expect 0 stages.
 */
const token = {
  identifier: "d1",
  unitScale: "100",
  totalBalance: "1000" as SubUnits,
  pendingBalance: "600" as SubUnits,
  txMaxSpendable: "400" as SubUnits,
  totalNumOfUTXO: 3,
};
const kelv = nvtItemFromKelvStatus({
  totalBalance: "50",
  pendingBalance: "10",
  txMaxSpendable: "40",
})!;

// Each expected pair is minutes and merge stages. Pending change waits 3 blocks: 180 s at 60 s a
// block, so 3 minutes. If a merge was sent 100 s ago, 80 s are left, which rounds up to 2 minutes;
// after 170 s, the polling interval sets the minimum. An unknown block time counts as 200 s, which
// gives 10 minutes for KELV. With 30 outputs, two merge stages are added to the wait for the
// pending balance.
test.each([
  ["30 outputs, block time unknown", { nvt: { ...token, totalNumOfUTXO: 30 } }, [32, 2]],
  [
    "30 outputs, one block a minute",
    { nvt: { ...token, totalNumOfUTXO: 30 }, avgBlockTimeSec: 60 },
    [11, 2],
  ],
  ["change from a payment", { nvt: token, avgBlockTimeSec: 60 }, [3, 0]],
  [
    "a merge sent 100 s ago",
    { nvt: token, avgBlockTimeSec: 60, stageSentAt: NOW - 100_000 },
    [2, 0],
  ],
  [
    "a merge sent 170 s ago",
    { nvt: token, avgBlockTimeSec: 60, stageSentAt: NOW - 170_000 },
    [1, 0],
  ],
  ["pending KELV, block time unknown", { nvt: kelv }, [10, 0]],
  ["KELV with nothing pending", { nvt: { ...kelv, pendingBalance: "0" as SubUnits } }, undefined],
  ["a token that the wallet doesn't merge", { nvt: token, autoConsolidates: false }, undefined],
  ["a fee as high as the balance", { nvt: token, feeSubUnit: "1000" }, undefined],
  [
    "everything spendable already",
    { nvt: { ...token, txMaxSpendable: token.totalBalance } },
    undefined,
  ],
])("wait until the full balance can be spent: %s", (_, situation, expected) => {
  // The row is spread last, so it can override `autoConsolidates`.
  const wait = estimateNvtSpendWait({ autoConsolidates: true, now: NOW, ...situation });
  expect(wait && [wait.minutes, wait.stages]).toEqual(expected);
});

test("the minutes left are rounded up", () => {
  // 1.5 minutes become 2, and half a minute still shows as 1.
  const left = [90_000, 60_000, 30_000].map((ms) => spendWaitMinutesLeft(NOW + ms, NOW));
  expect(left).toEqual([2, 1, 1]);
});

test("the remote configuration decides which tokens are merged, but with preview data, the user can turn merging on or off", () => {
  const config = { nvtConfig: [{ identifier: "a", autoConsolidate: true }, { identifier: "b" }] };
  const merged = (usePreviewData: boolean, previewToviAutoConsolidation: boolean) =>
    resolveAutoConsolidatedIdentifiers(
      { usePreviewData, previewToviAutoConsolidation },
      "Third",
      config,
    );
  // "b" is left out because it doesn't set `autoConsolidate`. With preview data, the switch
  // decides even over the configuration: off empties the list, on adds a token to it.
  expect(merged(false, false)).toEqual(["a"]);
  expect(merged(true, false)).toEqual([]);
  expect(merged(true, true)).toEqual(["a", ENV_CONFIG.DOLV_IDENTIFIER_TESTNET2]);
});

test("a fee paid in tokens is recorded once per transaction, and only if it's valid", async () => {
  const { remember } = useNvtGasFeeStore.getState();
  const fee = { feeSubUnit: "10", symbol: " TOVI ", unitScale: 100 };
  const paid = { networkMode: "MAIN_NET", accountAddress: "kel", ...fee };
  // "0XAB" and "ab" are the same transaction, so the second call must not replace the fee of 10
  // with 20. The calls are awaited in turn, which makes the first one win.
  await remember({ ...paid, txHash: "0XAB" });
  await remember({ ...paid, txHash: "ab", feeSubUnit: "20" });
  // The last three are refused: for a scale of 150, for a fraction of a sub-unit, and for a
  // missing account address.
  await remember({ ...paid, txHash: "c1", unitScale: 150 });
  await remember({ ...paid, txHash: "c2", feeSubUnit: "1.5" });
  await remember({ ...paid, txHash: "c3", accountAddress: "" });
  expect(useNvtGasFeeStore.getState().records).toEqual({
    [nvtGasFeeKey("MAIN_NET", "kel", "ab")]: { ...fee, symbol: "TOVI" },
  });
});

const units = (amount: string) => amount as SubUnits;
/**
 * The spendable 400 sub-units are exactly the 4 tokens paid below, so any fee in the token tips
 * the balance over.
 */
const held = { ...token, txMaxSpendable: units("400"), availableBalance: units("400") };
const inKelv = { inKelv: "0.02" as Coins };

// A fee of 5 raises the need to 405 sub-units. With 600 pending, the user is told to wait for
// change. With 1000 available and nothing pending, one transaction still can't spend more than
// 400, hence 4.05 against 4. The fee of 0.02 KELV is 200000 sub-units. A token whose scale differs
// from the payment's counts as having no known balance.
test.each<[string, FeeOnTop, object, object | undefined, string | undefined]>([
  ["exactly enough spendable tokens", undefined, held, undefined, undefined],
  [
    "the tokens for the fee still pending",
    { inToken: "5" },
    held,
    undefined,
    "wallet:send.changePending",
  ],
  [
    "more outputs than one transaction can spend",
    { inToken: "5" },
    { ...held, availableBalance: "1000", pendingBalance: "0" },
    undefined,
    "wallet:paymentSend.insufficientTotal 4.05 4",
  ],
  [
    "a total balance lower than the spendable one",
    undefined,
    { ...held, totalBalance: "399" },
    undefined,
    undefined,
  ],
  [
    "a balance that doesn't cover the fee",
    { inToken: "5" },
    { ...held, totalBalance: "400", pendingBalance: "0" },
    undefined,
    "wallet:send.insufficientFunds",
  ],
  ["enough KELV for the fee", inKelv, held, { txMaxSpendable: "200000" }, undefined],
  [
    "the KELV for the fee still pending",
    inKelv,
    held,
    { txMaxSpendable: "0", totalBalance: "200000" },
    "wallet:spendableBalance.gasLocked",
  ],
  ["an unknown KELV balance", inKelv, held, undefined, "wallet:paymentSend.balanceUnavailable"],
  [
    "a scale that the token doesn't have",
    undefined,
    { ...held, unitScale: "1000" },
    undefined,
    "wallet:paymentSend.balanceUnavailable",
  ],
])("checking the balances for a payment of 4 tokens: %s", (_, fee, token, kelv, problem) => {
  const payment = { identifier: "d1", unitScale: 100, amountSubUnit: "400", symbol: "TOVI" };
  const t = (key: string, { required, available }: Partial<Record<string, string>> = {}) =>
    required ? `${key} ${required} ${available}` : key;
  const told = paymentBalanceProblem(t as Translate, payment, fee, {
    token: token as NvtItem,
    kelv,
  });
  expect(told).toBe(problem);
});

// The supply is multiplied by the scale: 1.1 at 100 gives 110 sub-units. Exponents are accepted,
// but separators, spaces, signs and a missing leading digit aren't. The limit applies to
// sub-units, and 2251799813685247 is the highest that passes. An empty supply gives neither terms
// nor a problem.
test.each([
  ["100", "21000000", [100, 2_100_000_000]],
  ["1e2", "2.1e7", [100, 2_100_000_000]],
  ["100", "1.1", [100, 110]],
  ["1", "2251799813685247", [1, 2_251_799_813_685_247]],
  ["1", "2251799813685248", "wallet:nvt.plannedTotalSupplyTooLarge"],
  ["0.5", "1", "wallet:nvt.plannedTotalSupplyTooSmall"],
  ["100", "1,000", "wallet:nvt.plannedTotalSupplyRequired"],
  ["100", " 5", "wallet:nvt.plannedTotalSupplyRequired"],
  ["100", "-5", "wallet:nvt.plannedTotalSupplyRequired"],
  ["", ".5", "wallet:nvt.plannedTotalSupplyRequired"],
  ["0", "", "wallet:nvt.unitScaleRequired"],
  ["100", "", undefined],
])(
  "registering a token with a scale of %s and a supply of %s results in %j",
  (unitScale, plannedTotalSupply, expected) => {
    const names = { name: "Rain", symbol: "R", baseUnitName: "drop", subUnitName: "mist" };
    const { terms, problems } = validateRegistration({ ...names, unitScale, plannedTotalSupply });
    // Only the first problem is compared, so the order in which problems are listed matters here.
    const [problem] = Object.values(problems ?? {});
    expect(terms ? [terms.unitScale, terms.plannedTotalSupply] : problem).toEqual(expected);
    // A blank name must prevent registration whatever the numbers are, even in rows that are
    // otherwise valid.
    const unnamed = { ...names, name: " ", unitScale, plannedTotalSupply };
    expect(validateRegistration(unnamed).terms).toBeUndefined();
  },
);
