import { HttpError } from "@/base/http/httpError";
import { mapTransferGaslessError, TransferGaslessExecutionError } from "./errors";
import {
  buildTransferForwardRequest,
  buildTransferGaslessSubmitBody,
  TRANSFER_GASLESS_FORWARD_REQUEST_TYPES,
} from "./forwardRequest";
import {
  resolveTransferGaslessSendPath,
  scaleTokenAmountRaw,
  transferGaslessFeeRaw,
} from "./transferPath";
import type { TransferGaslessAsset } from "./transferRecords";

const asset = (more: Partial<TransferGaslessAsset> = {}): TransferGaslessAsset => ({
  chain: "ethereum",
  chain_id: 1,
  symbol: "USDT",
  address: `0x${"5".repeat(40)}`,
  decimals: 6,
  gas_payment_methods: ["usdt"],
  transfer_eip712: {
    name: "Forwarder",
    version: "1",
    chain_id: 1,
    verifying_contract: `0x${"6".repeat(40)}`,
    primary_type: "ForwardRequest",
  },
  max_approval_transactions: 1,
  ...more,
});

test.each([
  [true, "ELIGIBLE", undefined, 5n, "first"],
  [true, "ELIGIBLE", "5", 5n, "subsequent"],
  [true, "ELIGIBLE", "5", 6n, "needs_onchain_approve"],
  [true, "eligible", "0", 1n, "needs_onchain_approve"],
  [true, "ELIGIBLE", "much", 1n, "needs_onchain_approve"],
  [false, "ELIGIBLE", "0", 1n, "needs_onchain_approve"],
])(
  "with sponsorship %p (%s) and an allowance of %p, a transfer of %p takes the path %p",
  (isSponsored, reason, allowance, spendAmount, path) => {
    const eligibility = {
      approval_sponsorship_available: isSponsored,
      approval_sponsorship_reason: reason,
      allowance,
    };
    const question = { useGasless: true, transferAsset: asset(), eligibility, spendAmount };
    expect(resolveTransferGaslessSendPath(question)).toBe(path);
  },
);

test("an invalid fee counts as zero, and amounts are rounded down when they lose decimals", () => {
  const fees = ["500000", "-3", "1.5", undefined].map((gasless_fee_value) =>
    transferGaslessFeeRaw(asset({ gasless_fee_value })),
  );
  expect(fees).toEqual([500_000n, 0n, 0n, 0n]);
  expect(scaleTokenAmountRaw(99n, 4, 2)).toBe(0n);
  expect(scaleTokenAmountRaw(150n, 4, 2)).toBe(1n);
  expect(scaleTokenAmountRaw(5n, 2, 4)).toBe(500n);
});

test("a request's nonce must be a safe integer, and its deadline is 20 minutes after the chain's time", () => {
  const build = (totalAmount: bigint, nonce: bigint) =>
    buildTransferForwardRequest({
      from: "0xa",
      to: "0xb",
      tokenAddress: "0xc",
      totalAmount,
      nonce,
      chainTimestampSeconds: 1000,
    });
  expect(build(1n, 2n ** 53n - 1n)).toMatchObject({ nonce: 2 ** 53 - 1, deadline: 2200 });
  expect(() => build(1n, 2n ** 53n)).toThrow("Invalid relay nonce");
  expect(() => build(0n, -1n)).toThrow("Invalid transfer amount");
  expect(TRANSFER_GASLESS_FORWARD_REQUEST_TYPES.ForwardRequest).toHaveLength(6);
});

test.each([
  [{ approvalTransactions: ["0x1", "0x2"] }, "Too many approval transactions"],
  [{ approvalTransactions: ["0x1 "] }, "Invalid approval transaction"],
  [{ asset: asset({ symbol: "usdt" }) }, "Unsupported transfer token"],
  [{ reference: { type: "swap_order" as const, id: "  " } }, "Invalid transfer reference"],
  [{ signature: "12" }, "Invalid signature"],
])("a submission is rejected if it has %j", (change, refusal) => {
  const forwardRequest = { from: "", to: "", tokenAddress: "", amount: "1", nonce: 0, deadline: 1 };
  const body = { asset: asset(), forwardRequest, signature: "0x1", approvalTransactions: [] };
  expect(() => buildTransferGaslessSubmitBody({ ...body, ...change })).toThrow(refusal);
});

const answered = (status: number, data: unknown) =>
  new HttpError("ERR_BAD_STATUS", `Answered with status ${status}`, {
    status,
    headers: {},
    data,
  });
const execution = (message: string, code?: TransferGaslessExecutionError["code"]) =>
  new TransferGaslessExecutionError(message, code);

test.each([
  [answered(429, undefined), "RATE_LIMITED", "rateLimited", "retry"],
  [answered(400, { code: "UNSUPPORTED_TOKEN" }), "UNSUPPORTED_ASSET", "unsupported", "refresh"],
  [answered(500, "too many: RATE_LIMITED now"), "RATE_LIMITED", "rateLimited", "retry"],
  [
    answered(422, { code: "ALLOWANCE_NOT_ZERO" }),
    "ALLOWANCE_NOT_ZERO",
    "needsOnchainApprove",
    "needs_onchain_approve",
  ],
  [
    execution("RELAYER_UNAVAILABLE", "FAILED"),
    "RELAYER_UNAVAILABLE",
    "relayerUnavailable",
    "refresh",
  ],
  [execution("out of luck", "FAILED"), "FAILED", "failed", "retry"],
  [execution("FAILED", "POLL"), "POLL_TIMEOUT", "timeout", "do_not_retry"],
  [
    execution("ALREADY_EXECUTED", "ALREADY_EXECUTED"),
    "ALREADY_EXECUTED",
    "unknown",
    "do_not_retry",
  ],
  [execution("Invalid amount", "SIGN"), "GENERIC", "generic", "retry"],
  [new Error("GASLESS_SUBMISSION_BUSY"), "GENERIC", "generic", "retry"],
  [new HttpError("ETIMEDOUT", "No response"), "POLL_TIMEOUT", "timeout", "retry"],
])("%p maps to code %s, message %s, and action %s", (error, code, messageKey, action) => {
  const allowRetry = action !== "do_not_retry" && action !== "needs_onchain_approve";
  expect(mapTransferGaslessError(error)).toEqual({ code, messageKey, action, allowRetry });
});

test("a transfer that the relay has accepted can't be retried after a timeout", () => {
  const slow = new HttpError("ETIMEDOUT", "No response");
  const told = mapTransferGaslessError(slow, { transferAdmitted: true });
  expect(told).toMatchObject({ action: "do_not_retry", allowRetry: false });
});
