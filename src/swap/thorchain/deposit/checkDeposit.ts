// Coins are only sent as the order says. The relay's deposit instructions are compared with the order, with the relay's
// own decoded copy of them, and with the paying wallet. If anything disagrees, the deposit stops before anything is
// signed.
import { bn } from "@/base/amounts/decimal";
import type { NetworkMode } from "@/base/config/networkModes";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import type { ThorchainCustomerDeposit } from "../relay/thorchainClient";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { ThorchainDepositError } from "./depositFailure";

/** With less time left, the deposit might not reach the chain before the order expires. */
export const MIN_TIME_LEFT_MS = 90_000;

export type Instruction = {
  networkMode: NetworkMode;
  payload: ThorchainCustomerDeposit;
  order: ThorchainOrder;
  /** The account's wallet on the coin's chain. */
  signer: string;
};

export type CheckedDeposit = {
  to: string;
  /** In base units. */
  amount: bigint;
  memo: Uint8Array;
  changeBeforeMemo: boolean;
};

type Text = string | undefined;

export type DepositRules = {
  /** Values of the instructions' `family` that stand for other kinds of chains. */
  foreignFamilies: readonly string[];
  /** Normalizes an address for comparison. Returns undefined for an invalid one, except on EVM chains. */
  addressOf(address: string, networkMode: NetworkMode): Text;
  /** Checks what's specific to this chain's instructions. Returns the recipient and the memo. */
  parse(instruction: Instruction): { to: string; memo: string };
  /** The order must say which address receives the swapped coins. */
  needsLegAddress?: boolean;
  /** Checks the payer first, then the time left. If both are wrong, this decides which error is thrown. */
  isPayerFirst?: boolean;
  maxMemoBytes: number;
};

export function assert(
  condition: unknown,
  reason: ThorchainDepositError["reason"] = "invalid_deposit",
): asserts condition {
  if (!condition) throw new ThorchainDepositError(reason);
}

const trimmed = (text: Text) => text?.trim() ?? "";
export const isSameText = (one: Text, other: Text): boolean =>
  trimmed(one).toLowerCase() === trimmed(other).toLowerCase();

const isSameNumber = (text: Text, expected: Text): boolean => {
  const [one, other] = [text, expected].map((side) => bn(trimmed(side) || NaN));
  return one!.isFinite() && one!.eq(other!);
};

const hasEvmFormat = (address: string) => /^0x[0-9a-f]{40}$/i.test(address.trim());

/**
 * The memo's third part is the address that receives the swapped coins. The fourth is the minimum that it must receive.
 * If the swap yields less, Thorchain refunds the deposit.
 */
function assertRoute(memo: string, { payload, order }: Instruction, needsLegAddress?: boolean) {
  const [, , destination, limit] = memo.split(":");
  const { destination_deposit_address: decodedDestination = "", limit_1e8: decodedLimit } =
    payload.decoded ?? {};
  assert(trimmed(decodedDestination) !== "" && isSameText(destination, decodedDestination));
  const own = order.legs?.nvt?.deposit_address;
  assert(own || !needsLegAddress);
  // Addresses in different formats may stand for the same destination, so they're only compared if the chain requires
  // the order's address.
  const isComparable =
    needsLegAddress || (own && hasEvmFormat(own) === hasEvmFormat(decodedDestination));
  assert(!isComparable || isSameText(own, decodedDestination));
  assert(isSameNumber(limit || "0", decodedLimit));
  const least = order.terms?.minimum_stable_1e8;
  assert(!least || isSameNumber(least, decodedLimit));
}

export function checkDeposit(instruction: Instruction, rules: DepositRules): CheckedDeposit {
  const { networkMode, payload, order, signer } = instruction;
  const { foreignFamilies, maxMemoBytes, isPayerFirst, needsLegAddress } = rules;
  const isForeign = foreignFamilies.includes(trimmed(payload.family).toLowerCase());
  assert(!isForeign, "unsupported_chain");
  const { to, memo } = rules.parse(instruction);

  const { value, decoded, deposit_expiry: expiry } = payload;
  const amounts = [decoded?.amount, order.terms?.amount_in, order.amount_in];
  assert(amounts.every((amount) => isSameNumber(amount, value)));
  assertRoute(memo, instruction, needsLegAddress);

  const orderEnd = Date.parse(order.expires_at ?? "");
  assert(expiry !== undefined && expiry === Math.floor(orderEnd / 1000));
  const assertPayer = () => {
    const payer = rules.addressOf(signer, networkMode);
    assert(payer && payer === rules.addressOf(order.coin_address ?? "", networkMode));
  };
  const assertTimeLeft = () =>
    assert(expiry * 1000 - swapRelayNow(networkMode) >= MIN_TIME_LEFT_MS, "expired");
  for (const step of isPayerFirst ? [assertPayer, assertTimeLeft] : [assertTimeLeft, assertPayer])
    step();

  const bytes = new TextEncoder().encode(memo.trim());
  assert(bytes.length > 0 && bytes.length <= maxMemoBytes);
  assert(/^\d+$/.test(value ?? ""));
  const changeBeforeMemo = payload.change_before_memo === true;
  return { to, amount: BigInt(value!), memo: bytes, changeBeforeMemo };
}

type TransferParserOptions = Pick<DepositRules, "addressOf"> & {
  /** The relay's name for the chain. */
  chain: string;
  isChainExact?: boolean;
  /** The memo is case-sensitive. */
  isMemoExact?: boolean;
  /** A deposit can have change, which must go back to the payer. */
  givesChange?: boolean;
};

/** For chains on which the deposit is a transfer with a memo. */
export const createTransferParser =
  ({
    addressOf,
    chain,
    isChainExact,
    isMemoExact,
    givesChange,
  }: TransferParserOptions): DepositRules["parse"] =>
  ({ networkMode, payload, order, signer }) => {
    const isExpectedChain = (name: string) =>
      isChainExact ? name === chain : isSameText(name, chain);
    const named = [payload.chain ?? order.coin_chain, order.coin_chain];
    assert(named.every(isExpectedChain), "unsupported_chain");

    const { decoded } = payload;
    const change = givesChange ? trimmed(payload.change_address) : "";
    const to = addressOf(payload.to ?? "", networkMode);
    assert(to);
    const isReceiver = (address: string) => addressOf(address, networkMode) === to;
    assert(!trimmed(decoded?.vault) || isReceiver(decoded!.vault!));
    const payer = addressOf(signer, networkMode);
    assert(change === "" || (payer && addressOf(change, networkMode) === payer));
    assert(trimmed(decoded?.asset) && isSameText(decoded!.asset, order.terms?.source_asset));

    const memo = trimmed(decoded?.memo ?? payload.memo);
    const isMemo = (text: string) => (isMemoExact ? text.trim() === memo : isSameText(text, memo));
    const statedMemos = [decoded?.memo, payload.memo].filter((text) => text !== undefined);
    assert(memo && statedMemos.every((text) => !text.trim() || isMemo(text)));
    return { to, memo };
  };
