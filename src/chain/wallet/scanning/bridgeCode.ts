// A bridge code asks the account to pay KELV to the bridge, which then credits wrapped coins to an account on the
// layer-2 chain. The code is JSON, and contains the memo to send with the payment.
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import {
  convertDecimalStringToKelv,
  toSubUnits,
  type Coins,
  type SubUnits,
} from "@/base/amounts/kelv";
import { encodeMemoToBase64 } from "@/base/memo/memo";
import { isRecord, parseJsonRecord } from "@/contacts/parseJsonRecord";
import type { TransactionSummaryParams } from "../../payment/confirm/paymentSummary";

export type KelvBridgeMemo = {
  /** The short address that must pay. */
  from: string;
  to: string;
  /** The address that the bridge credits on the layer-2 chain. */
  recipient: string;
  /** In KELV. */
  value: string;
  action?: unknown;
};

export type KelvBridgeQr =
  | { kind: "ok"; memo: KelvBridgeMemo; targetChainId?: number }
  | { kind: "notJson" | "missingMemo" | "invalid" };

const REQUIRED_FIELDS = ["from", "to", "recipient", "value"] as const;

export function parseKelvBridgeQr(text: string): KelvBridgeQr {
  const code = parseJsonRecord(text);
  if (!code) return { kind: "notJson" };
  const { memo, targetChainId } = code;
  if (!isRecord(memo)) return { kind: "missingMemo" };
  const isComplete = REQUIRED_FIELDS.every(
    (key) => typeof memo[key] === "string" && memo[key] !== "",
  );
  if (!isComplete) return { kind: "invalid" };
  return {
    kind: "ok",
    memo: memo as unknown as KelvBridgeMemo,
    targetChainId: typeof targetChainId === "number" ? targetChainId : undefined,
  };
}

/**
 * In codes with this action, `from` doesn't have to be the payer, and `recipient` doesn't have to be a layer-2 address.
 */
export const isNativeToKelvBridge = ({ action }: KelvBridgeMemo): boolean =>
  typeof action === "string" && /^native_to_kelv(:|$)/.test(action);

/**
 * Coins that are paid to another network's address, or credited to an invalid one, are lost. `kelvAddress` matches the
 * main chain's addresses in the current network mode.
 */
export const hasValidAddresses = (memo: KelvBridgeMemo, kelvAddress: RegExp): boolean =>
  kelvAddress.test(memo.to) &&
  (isNativeToKelvBridge(memo) || /^0x[0-9a-f]{40}$/i.test(memo.recipient));

const isSame = (first: string, second: string) => first.toLowerCase() === second.toLowerCase();

/** The code is meant for another account. */
export const bridgeSenderMismatch = (memo: KelvBridgeMemo, shortAddress?: string): boolean =>
  !!shortAddress && !isNativeToKelvBridge(memo) && !isSame(memo.from, shortAddress);

export type BridgeVexaGate =
  | { reason: "notLinked"; requiredVexaAddress: string }
  | { reason: "mismatch"; currentVexaAddress: string; requiredVexaAddress: string };

/** What the user must confirm before paying, if the coins would go to a layer-2 account that isn't the linked one. */
export function bridgeVexaGate(
  memo: KelvBridgeMemo,
  vexaAddress: string | undefined,
): BridgeVexaGate | null {
  if (isNativeToKelvBridge(memo)) return null;
  const requiredVexaAddress = memo.recipient;
  if (!vexaAddress) return { reason: "notLinked", requiredVexaAddress };
  if (isSame(requiredVexaAddress, vexaAddress)) return null;
  return { reason: "mismatch", currentVexaAddress: vexaAddress, requiredVexaAddress };
}

export type KelvBridgeScanResult = {
  amount: Coins;
  amountBaseUnits: SubUnits;
  recipient: string;
  memoBase64: string;
};

/** Null if the amount is invalid. */
export function buildKelvBridgeScanResult(memo: KelvBridgeMemo): KelvBridgeScanResult | null {
  try {
    const { kelv, baseUnits, valueWithPrefix } = convertDecimalStringToKelv(memo.value);
    return {
      amount: kelv,
      amountBaseUnits: baseUnits,
      recipient: memo.to,
      memoBase64: encodeMemoToBase64({ ...memo, value: valueWithPrefix }),
    };
  } catch {
    return null;
  }
}

/** What the payment costs the account. `amount` and `fee` are in KELV. */
export const bridgeCost = (amount: DecimalInput, fee: DecimalInput): SubUnits =>
  toSubUnits(bn(amount).plus(bn(fee)));

/** A payment to the bridge must leave something in the account, so a balance that covers it exactly is insufficient. */
export const bridgeInsufficientBalance = (
  amount: DecimalInput,
  fee: DecimalInput,
  spendable: DecimalInput,
): boolean => bn(spendable).lte(bridgeCost(amount, fee));

/** Null if the amount is zero. */
export function bridgeSummaryParams(
  { amount, amountBaseUnits, recipient, memoBase64 }: KelvBridgeScanResult,
  fee: DecimalInput,
): TransactionSummaryParams | null {
  if (!bn(amountBaseUnits).gt(0)) return null;
  return {
    amount,
    gasFee: toSubUnits(fee),
    receiveAddress: { address: recipient },
    sendValue: { address: recipient.replace(/^0x/, ""), amount: amountBaseUnits },
    txMemo: memoBase64,
  };
}
