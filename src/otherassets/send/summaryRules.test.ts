import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import type { TransferGaslessAsset } from "../relays/transfer/transferRecords";
import type { SendMethod, SummaryTransfer } from "./confirm/useSummaryTransfer";
import { approvalDue, startProblemOf, type SummaryPayment } from "./summaryRules";

const optionOf = (id: string) => SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find((one) => one.id === id);
const relayAsset = { address: "0xAb", decimals: 6 } as TransferGaslessAsset;

/** 2 USDC, whose fee of 1 is paid in USDC, from a wallet that has 3. */
const paymentBy = (
  method: SendMethod,
  more: Partial<SummaryPayment> = {},
  summary: Partial<SummaryTransfer> = {},
): SummaryPayment => ({
  params: {
    network: "ethereum",
    assetId: "usdc-erc20",
    assetSymbol: "USDC",
    address: "0xb",
    amount: "2",
    decimals: 6,
    useGasless: method !== "direct",
  },
  summary: {
    name: "Ada",
    networkMode: "MAIN_NET",
    account: {},
    asset: optionOf("usdc-erc20"),
    native: optionOf("eth"),
    transfer: { from: "0xa", contract: "0xaB", amount: 2_000_000n, spenderToApprove: "0xc" },
    privateKey: "11",
    balance: 3_000_000n,
    nativeBalance: 0n,
    method,
    transferRelay: method === "transferRelay" ? "https://relay.example" : undefined,
    records: { relayAsset, support: { supported: true } },
    ...summary,
  } as SummaryTransfer,
  shown: { fee: 1_000_000n, reservedFee: 0n, isInToken: true },
  isRepeated: false,
  isBlocked: false,
  ...more,
});

const recordsWith = (asset: Partial<TransferGaslessAsset>) =>
  ({ relayAsset: { ...relayAsset, ...asset } }) as SummaryTransfer["records"];
const poor = { balance: 2_999_999n };
const order = { ...paymentBy("relayV1").params, buyOrderId: "1" };

test.each<[string, SummaryPayment, string | undefined]>([
  ["what is all right", paymentBy("transferRelay"), undefined],
  [
    "a transfer behind another one",
    paymentBy("transferRelay", { isBlocked: true }),
    "previousTransferPendingHint",
  ],
  [
    "a relay that counts in other units",
    paymentBy("transferRelay", {}, { records: recordsWith({ decimals: 18 }) }),
    "transferGaslessAssetMismatch",
  ],
  [
    "a relay that moves another token",
    paymentBy("transferRelay", {}, { records: recordsWith({ address: "0xd" }) }),
    "transferGaslessAssetMismatch",
  ],
  [
    "an order by a relay that can't name it",
    paymentBy("relayV1", { params: order }),
    "transferGaslessEligibilityUnavailable",
  ],
  [
    "the old relay where there is a new one",
    paymentBy("relayV1", {}, { transferRelay: "https://relay.example" }),
    "transferGaslessEligibilityUnavailable",
  ],
  ["too little for the fee", paymentBy("relayV1", {}, poor), "amountPlusGasExceedsBalance"],
  [
    "coins that an earlier try has spent, perhaps",
    paymentBy("relayV1", { isRepeated: true }, poor),
    undefined,
  ],
])("%s: why is nothing begun?", (_, payment, reason) => {
  expect(startProblemOf(payment)?.key.split(/[:.]/).at(-1)).toBe(reason);
});

test("the old relay is allowed amount and fee, and only for what is signed anew", () => {
  expect(approvalDue(paymentBy("relayV1"))).toMatchObject({ requiredAllowance: 3_000_000n });
  expect(approvalDue(paymentBy("direct"))).toMatchObject({ requiredAllowance: 2_000_000n });
  expect(approvalDue(paymentBy("relayV1", { isRepeated: true }))).toBeUndefined();
  expect(approvalDue(paymentBy("transferRelay"))).toBeUndefined();
});
