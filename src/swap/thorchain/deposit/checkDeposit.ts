// Coins leave only as the order says. The relay's instruction is held against the order, against the relay's own reading
// of it, and against the wallet that pays; whatever disagrees stops the deposit before anything is signed.
import { bn } from "@/base/amounts/decimal";
import type { NetworkMode } from "@/base/config/networkModes";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import type { ThorchainCustomerDeposit } from "../relay/thorchainClient";
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { ThorchainDepositError } from "./depositFailure";

/** Less than this would not reach the chain in time. */
export const LEAST_TIME_LEFT_MS = 90_000;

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
  /** Families that say that another kind of chain is meant. */
  foreignFamilies: readonly string[];
  /** An address in the one spelling that is compared; nothing for what is none on this chain. */
  addressOf(address: string, networkMode: NetworkMode): Text;
  /** What only this chain's instructions have. Gives the receiver, and the memo as it will be signed. */
  read(instruction: Instruction): { to: string; memo: string };
  /** The order has to name where the swapped coins go. */
  needsLegAddress?: boolean;
  /** Whose wallet pays is looked at before the time. */
  isPayerFirst?: boolean;
  longestMemo: number;
};

export function demand(
  holds: unknown,
  reason: ThorchainDepositError["reason"] = "invalid_deposit",
): asserts holds {
  if (!holds) throw new ThorchainDepositError(reason);
}

const trimmed = (text: Text) => text?.trim() ?? "";
export const isSameText = (one: Text, other: Text): boolean =>
  trimmed(one).toLowerCase() === trimmed(other).toLowerCase();

const isNumber = (text: Text, expected: Text): boolean => {
  const [one, other] = [text, expected].map((side) => bn(trimmed(side) || NaN));
  return one!.isFinite() && one!.eq(other!);
};

const hasEvmForm = (address: string) => /^0x[0-9a-f]{40}$/i.test(address.trim());

/** Thorchain sends what it has swapped to the third part, and gives the coins back below the fourth. */
function demandRoute(memo: string, { payload, order }: Instruction, needsLegAddress?: boolean) {
  const [, , destination, limit] = memo.split(":");
  const { destination_deposit_address: told = "", limit_1e8: toldLimit } = payload.decoded ?? {};
  demand(trimmed(told) !== "" && isSameText(destination, told));
  const own = order.legs?.nvt?.deposit_address;
  demand(own || !needsLegAddress);
  // Addresses of different forms may name the same place.
  const isComparable = needsLegAddress || (own && hasEvmForm(own) === hasEvmForm(told));
  demand(!isComparable || isSameText(own, told));
  demand(isNumber(limit || "0", toldLimit));
  const least = order.terms?.minimum_stable_1e8;
  demand(!least || isNumber(least, toldLimit));
}

export function checkDeposit(instruction: Instruction, rules: DepositRules): CheckedDeposit {
  const { networkMode, payload, order, signer } = instruction;
  const { foreignFamilies, longestMemo, isPayerFirst, needsLegAddress } = rules;
  const isForeign = foreignFamilies.includes(trimmed(payload.family).toLowerCase());
  demand(!isForeign, "unsupported_chain");
  const { to, memo } = rules.read(instruction);

  const { value, decoded, deposit_expiry: expiry } = payload;
  const amounts = [decoded?.amount, order.terms?.amount_in, order.amount_in];
  demand(amounts.every((amount) => isNumber(amount, value)));
  demandRoute(memo, instruction, needsLegAddress);

  const orderEnd = Date.parse(order.expires_at ?? "");
  demand(expiry !== undefined && expiry === Math.floor(orderEnd / 1000));
  const demandPayer = () => {
    const payer = rules.addressOf(signer, networkMode);
    demand(payer && payer === rules.addressOf(order.coin_address ?? "", networkMode));
  };
  const demandTime = () =>
    demand(expiry * 1000 - swapRelayNow(networkMode) >= LEAST_TIME_LEFT_MS, "expired");
  for (const step of isPayerFirst ? [demandPayer, demandTime] : [demandTime, demandPayer]) step();

  const bytes = new TextEncoder().encode(memo.trim());
  demand(bytes.length > 0 && bytes.length <= longestMemo);
  demand(/^\d+$/.test(value ?? ""));
  const changeBeforeMemo = payload.change_before_memo === true;
  return { to, amount: BigInt(value!), memo: bytes, changeBeforeMemo };
}

type PlainReading = Pick<DepositRules, "addressOf"> & {
  /** As the relay names it. */
  chain: string;
  isChainExact?: boolean;
  /** The case of its letters counts. */
  isMemoExact?: boolean;
  /** What is left of the spent coins goes back to the payer. */
  givesChange?: boolean;
};

/** For chains on which the deposit is a transfer with a memo. */
export const readTransfer =
  ({
    addressOf,
    chain,
    isChainExact,
    isMemoExact,
    givesChange,
  }: PlainReading): DepositRules["read"] =>
  ({ networkMode, payload, order, signer }) => {
    const isIt = (name: string) => (isChainExact ? name === chain : isSameText(name, chain));
    const named = [payload.chain ?? order.coin_chain, order.coin_chain];
    demand(named.every(isIt), "unsupported_chain");

    const { decoded } = payload;
    const change = givesChange ? trimmed(payload.change_address) : "";
    const to = addressOf(payload.to ?? "", networkMode);
    demand(to);
    const isReceiver = (address: string) => addressOf(address, networkMode) === to;
    demand(!trimmed(decoded?.vault) || isReceiver(decoded!.vault!));
    const payer = addressOf(signer, networkMode);
    demand(change === "" || (payer && addressOf(change, networkMode) === payer));
    demand(trimmed(decoded?.asset) && isSameText(decoded!.asset, order.terms?.source_asset));

    const memo = trimmed(decoded?.memo ?? payload.memo);
    const isMemo = (text: string) => (isMemoExact ? text.trim() === memo : isSameText(text, memo));
    const told = [decoded?.memo, payload.memo].filter((text) => text !== undefined);
    demand(memo && told.every((text) => !text.trim() || isMemo(text)));
    return { to, memo };
  };
