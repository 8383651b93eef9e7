import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import type { TransferGaslessAsset } from "../relays/transfer/transferRecords";
import type { PlannedTransfer } from "../transfers/plannedTransfer";
import type { SendMethod, SummaryTransfer } from "./confirm/useSummaryTransfer";
import { approvalDue, startProblemOf, type SummaryPayment } from "./summaryRules";

const optionOf = (id: string) => SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find((one) => one.id === id);
const relayAsset = { address: "0xAb", decimals: 6 } as TransferGaslessAsset;

/** Sends 2 USDC with a fee of 1 USDC, from a wallet that has 3. */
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
  ["nothing", paymentBy("transferRelay"), undefined],
  [
    "another transfer that has to end first",
    paymentBy("transferRelay", { isBlocked: true }),
    "previousTransferPendingHint",
  ],
  [
    "a token whose contract isn't configured, even if an earlier attempt may have paid",
    paymentBy("direct", { isRepeated: true }, { transfer: { from: "0xa" } as PlannedTransfer }),
    "networkUnstable",
  ],
  [
    "a relay that uses other decimals",
    paymentBy("transferRelay", {}, { records: recordsWith({ decimals: 18 }) }),
    "transferGaslessAssetMismatch",
  ],
  [
    "a relay for another token",
    paymentBy("transferRelay", {}, { records: recordsWith({ address: "0xd" }) }),
    "transferGaslessAssetMismatch",
  ],
  [
    "an order that would go through the v1 relay",
    paymentBy("relayV1", { params: order }),
    "transferGaslessEligibilityUnavailable",
  ],
  [
    "the v1 relay, if there's a newer one",
    paymentBy("relayV1", {}, { transferRelay: "https://relay.example" }),
    "transferGaslessEligibilityUnavailable",
  ],
  [
    "a balance that doesn't cover the fee",
    paymentBy("relayV1", {}, poor),
    "amountPlusGasExceedsBalance",
  ],
  [
    "nothing, if an earlier attempt may have spent the balance",
    paymentBy("relayV1", { isRepeated: true }, poor),
    undefined,
  ],
])("finds what keeps a payment from starting: %s", (_, payment, reason) => {
  expect(startProblemOf(payment)?.key.split(/[:.]/).at(-1)).toBe(reason);
});

test("the v1 relay is approved for the amount and the fee, but not again when an earlier attempt is continued", () => {
  expect(approvalDue(paymentBy("relayV1"))).toMatchObject({ requiredAllowance: 3_000_000n });
  expect(approvalDue(paymentBy("direct"))).toMatchObject({ requiredAllowance: 2_000_000n });
  expect(approvalDue(paymentBy("relayV1", { isRepeated: true }))).toBeUndefined();
  expect(approvalDue(paymentBy("transferRelay"))).toBeUndefined();
});
