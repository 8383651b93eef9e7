// A buy's deposit on an EVM chain whose network fee is paid in the stablecoin. The relay prepares the request; nothing
// of it is signed before each member agrees with the order, with the wallet and with the app's own configuration.
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import { SwapGaslessValidationError } from "@/otherassets/relays/swap/SwapGaslessValidationError";
import { isSwapGaslessGasPaymentMethod, type SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";

/** The time that has to be left for a deposit, without and with an approval before it. */
const SECONDS_LEFT = 240n;
const SECONDS_LEFT_WITH_APPROVAL = 360n;

const FORWARDER_NAME = "GaslessRelay";
const FORWARDER_VERSION = "1";

export const SWAP_GASLESS_FORWARD_REQUEST_TYPES = {
  ForwardRequest: [
    { name: "from", type: "address" },
    { name: "to", type: "address" },
    { name: "tokenAddress", type: "address" },
    { name: "transferAmount", type: "uint256" },
    { name: "fee", type: "uint256" },
    { name: "nonce", type: "uint256" },
    { name: "deadline", type: "uint256" },
  ],
} as const;

export const SWAP_GASLESS_PERMIT_TYPES = {
  Permit: [
    { name: "owner", type: "address" },
    { name: "spender", type: "address" },
    { name: "value", type: "uint256" },
    { name: "nonce", type: "uint256" },
    { name: "deadline", type: "uint256" },
  ],
} as const;

type Address = `0x${string}`;
type Domain = { name: string; version: string; chainId: number; verifyingContract: Address };

/** What may be signed. Addresses with their checksum, amounts in base units. */
export type SwapGaslessPayload = {
  gasless: SwapGaslessDetail;
  domain: Domain;
  request: {
    from: Address;
    to: Address;
    tokenAddress: Address;
    transferAmount: bigint;
    fee: bigint;
    nonce: bigint;
    deadline: bigint;
  };
  totalAmount: bigint;
  approvalSpender?: Address;
  requiredAllowance?: bigint;
  approvalGasLimit?: bigint;
  permit?: {
    domain: Domain;
    message: { owner: Address; spender: Address; value: bigint; nonce: bigint; deadline: bigint };
  };
};

type Code =
  | "GASLESS_REQUEST_INVALID"
  | "GASLESS_DETAIL_UNAVAILABLE"
  | "GASLESS_SIGNATURE_EXPIRED"
  | "GASLESS_DEADLINE_TOO_CLOSE"
  | "GASLESS_APPROVAL_SPONSORSHIP_USED";

function demand(isSound: boolean, code: Code = "GASLESS_REQUEST_INVALID"): asserts isSound {
  if (!isSound) throw new SwapGaslessValidationError(code);
}

type Amount = string | number | undefined;

function parseUnsignedInteger(value: Amount): bigint {
  const isDigits = typeof value === "string" && /^\d+$/.test(value);
  demand(isDigits || (Number.isSafeInteger(value) && (value as number) >= 0));
  return BigInt(value!);
}

function addressOf(text: string | undefined): Address {
  // In capitals alone it has no checksum, but nobody writes it so.
  const isPlain = text === text?.toLowerCase();
  demand(text !== undefined && isEvmAddress(text) && (isPlain || withEvmChecksum(text) === text));
  return withEvmChecksum(text) as Address;
}

export const isUsdtGaslessSwapOrder = (
  order: Pick<SwapOrder, "gas_payment_method"> | undefined,
  gasless: SwapGaslessDetail | undefined,
): boolean => {
  const method = order?.gas_payment_method;
  return method !== "native" && (isSwapGaslessGasPaymentMethod(method) || gasless !== undefined);
};

export function swapGaslessMethodForToken(token: string | undefined): "usdt" | "usdc" | undefined {
  const method = token?.toLowerCase();
  return isSwapGaslessGasPaymentMethod(method) ? method : undefined;
}

/** Both times in seconds of the chain's clock. */
export function assertSwapGaslessDeadline(
  deadline: bigint,
  chainTime: bigint,
  hasApproval: boolean,
): void {
  const least = hasApproval ? SECONDS_LEFT_WITH_APPROVAL : SECONDS_LEFT;
  demand(chainTime > 0n && deadline - chainTime > least, "GASLESS_DEADLINE_TOO_CLOSE");
}

type Terms = {
  order: SwapOrder;
  gasless: SwapGaslessDetail | undefined;
  /** The same three times, from three places. */
  walletAddress: string;
  networkAccountAddress: string;
  privateKeyAddress: string;
  /** Both as the app's own configuration has them. */
  tokenAddress: string;
  chainId: number;
  expectedTokenDecimals: number;
  nowSeconds: bigint;
  /** An earlier request needs its approval signed once more. */
  recoveringApproval?: boolean;
};

function permitOf(
  { permit, approval_required: needsApproval, relay_address: relay }: SwapGaslessDetail,
  { order, walletAddress, chainId, recoveringApproval }: Terms,
  request: SwapGaslessPayload["request"],
  totalAmount: bigint,
): SwapGaslessPayload["permit"] {
  if (!permit) return undefined;
  const { primary_type: type, domain, message } = permit;
  demand(order.gas_payment_method === "usdc" && !recoveringApproval && !needsApproval);
  demand(type === "Permit" && domain !== undefined && message !== undefined);
  demand(domain.name !== "" && domain.version !== "" && domain.chainId === chainId);
  const verifyingContract = addressOf(domain.verifyingContract);
  const signed = {
    owner: addressOf(message.owner),
    spender: addressOf(message.spender),
    value: parseUnsignedInteger(message.value),
    nonce: parseUnsignedInteger(message.nonce),
    deadline: parseUnsignedInteger(message.deadline),
  };
  demand(verifyingContract === request.tokenAddress);
  demand(signed.owner === addressOf(walletAddress) && signed.spender === addressOf(relay));
  demand(signed.value === totalAmount && signed.deadline === request.deadline);
  return { domain: { ...domain, verifyingContract }, message: signed };
}

/** Throws unless all of it may be signed. */
export function validateSwapGaslessPayload(terms: Terms): SwapGaslessPayload {
  const { order, gasless, chainId, nowSeconds, recoveringApproval = false } = terms;
  const { domain, forward_request: asked } = gasless ?? {};
  demand(
    gasless !== undefined && domain !== undefined && asked !== undefined,
    "GASLESS_DETAIL_UNAVAILABLE",
  );
  const { status = "", approval_required: needsApproval = false } = gasless;
  const method = order.gas_payment_method;
  demand(order.direction === "buy_nvt" && isSwapGaslessGasPaymentMethod(method));
  demand(order.token.toLowerCase() === method);
  demand(
    recoveringApproval
      ? status === "approval_signature_required"
      : ["awaiting_signature", "failed"].includes(status),
  );
  demand(domain.name === FORWARDER_NAME && domain.version === FORWARDER_VERSION);
  demand(Number.isSafeInteger(chainId) && chainId > 0);
  const { token_decimals: decimals = -1 } = gasless;
  demand(Number.isInteger(decimals) && decimals >= 0 && decimals === terms.expectedTokenDecimals);

  const wallet = addressOf(terms.walletAddress);
  const others = [terms.networkAccountAddress, terms.privateKeyAddress, order.user_evm_address];
  const [ofNetwork, ofKey, ofOrder] = others.map(addressOf);
  const token = addressOf(terms.tokenAddress);
  const deposit = addressOf(order.deposit_address);
  const from = addressOf(asked.from);
  const to = addressOf(asked.to);
  const tokenAddress = addressOf(asked.tokenAddress);
  const detailToken = addressOf(gasless.token_address);
  const relay = addressOf(gasless.relay_address);
  const verifyingContract = addressOf(domain.verifyingContract);
  demand([ofNetwork, ofKey, ofOrder, from].every((address) => address === wallet));
  demand(deposit === to && token === tokenAddress && detailToken === tokenAddress);
  demand(relay === verifyingContract);
  demand(gasless.chain_id === chainId && domain.chainId === chainId);

  const request = {
    from,
    to,
    tokenAddress,
    transferAmount: parseUnsignedInteger(asked.transferAmount),
    fee: parseUnsignedInteger(asked.fee),
    nonce: parseUnsignedInteger(asked.nonce),
    deadline: parseUnsignedInteger(asked.deadline),
  };
  const totalAmount = parseUnsignedInteger(gasless.total_amount);
  demand(request.transferAmount === parseUnsignedInteger(gasless.net_amount));
  demand(request.transferAmount === parseUnsignedInteger(order.amount_in));
  demand(request.fee === parseUnsignedInteger(gasless.fee));
  demand(totalAmount === request.transferAmount + request.fee && totalAmount > 0n);

  demand(request.deadline > nowSeconds, "GASLESS_SIGNATURE_EXPIRED");
  assertSwapGaslessDeadline(request.deadline, nowSeconds, needsApproval);

  const { approval_spender, required_allowance, approval_gas_limit: gasLimit = -1 } = gasless;
  const approvalSpender = approval_spender === undefined ? undefined : addressOf(approval_spender);
  const requiredAllowance =
    required_allowance === undefined ? undefined : parseUnsignedInteger(required_allowance);
  if (needsApproval) {
    const isPaidFor = recoveringApproval || gasless.approval_sponsorship_available === true;
    demand(isPaidFor, "GASLESS_APPROVAL_SPONSORSHIP_USED");
    const isWhole =
      Number.isSafeInteger(gasLimit) &&
      gasLimit > 0 &&
      approvalSpender !== undefined &&
      requiredAllowance !== undefined;
    demand(isWhole, "GASLESS_DETAIL_UNAVAILABLE");
  }
  demand(requiredAllowance === undefined || requiredAllowance === totalAmount);
  demand(approvalSpender === undefined || approvalSpender === relay);
  return {
    gasless,
    domain: { ...domain, verifyingContract },
    request,
    totalAmount,
    approvalSpender,
    requiredAllowance,
    approvalGasLimit:
      Number.isSafeInteger(gasLimit) && gasLimit >= 0 ? BigInt(gasLimit) : undefined,
    permit: permitOf(gasless, terms, request, totalAmount),
  };
}

const lower = (value: string | number | undefined) =>
  value === undefined ? undefined : String(value).toLowerCase();

/** A new detail for the same transfer may differ in its nonce alone. */
export function assertSwapGaslessNonceRefresh(
  before: SwapGaslessDetail,
  after: SwapGaslessDetail,
): void {
  const [one, other] = [before, after].map(({ forward_request: request, domain }) => {
    demand(request !== undefined && domain !== undefined);
    const amount = request.transferAmount ?? request.amount;
    return { request, domain, amount: parseUnsignedInteger(amount) };
  }) as [Read, Read];
  type Read = {
    request: NonNullable<SwapGaslessDetail["forward_request"]>;
    domain: NonNullable<SwapGaslessDetail["domain"]>;
    amount: bigint;
  };
  const isSame = (a: Amount, b: Amount) => lower(a) === lower(b);
  const isEqual = (a: Amount, b: Amount) => parseUnsignedInteger(a) === parseUnsignedInteger(b);

  demand(isSame(one.request.from, other.request.from) && isSame(one.request.to, other.request.to));
  demand(isSame(one.request.tokenAddress, other.request.tokenAddress));
  demand(one.amount === other.amount);
  demand(isEqual(one.request.fee, other.request.fee));
  demand(isEqual(one.request.deadline, other.request.deadline));
  demand(one.domain.name === other.domain.name && one.domain.version === other.domain.version);
  demand(one.domain.chainId === other.domain.chainId);
  demand(isSame(one.domain.verifyingContract, other.domain.verifyingContract));
  for (const name of ["fee", "total_amount", "net_amount", "required_allowance"] as const) {
    const [a, b] = [before[name], after[name]];
    demand((a === undefined && b === undefined) || isEqual(a, b));
  }
  const texts = [
    "chain_id",
    "token_decimals",
    "relay_address",
    "token_address",
    "approval_spender",
  ] as const;
  demand(texts.every((name) => isSame(before[name], after[name])));
}
