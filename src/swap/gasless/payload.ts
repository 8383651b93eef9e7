// Checks deposits on EVM chains whose network fee is paid in the stablecoin. The relay prepares the request, so it has
// to match the order, the wallet, and the app's own configuration before anything is signed.
import { isEvmAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import { SwapGaslessValidationError } from "@/otherassets/relays/swap/SwapGaslessValidationError";
import { isSwapGaslessGasPaymentMethod, type SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";

/** The minimum time left until a request's deadline. It's longer if the token has to be approved first. */
const MIN_SECONDS_LEFT = 240n;
const MIN_SECONDS_LEFT_WITH_APPROVAL = 360n;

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

/** A validated request, ready to be signed. Addresses have checksums, and amounts are in base units. */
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

function assert(condition: boolean, code: Code = "GASLESS_REQUEST_INVALID"): asserts condition {
  if (!condition) throw new SwapGaslessValidationError(code);
}

type Amount = string | number | undefined;

function parseUnsignedInteger(value: Amount): bigint {
  const isDigits = typeof value === "string" && /^\d+$/.test(value);
  assert(isDigits || (Number.isSafeInteger(value) && (value as number) >= 0));
  return BigInt(value!);
}

function parseAddress(text: string | undefined): Address {
  // All-lowercase addresses have no checksum. Nor do all-uppercase ones, but no one uses those, so they're rejected.
  const isLowerCase = text === text?.toLowerCase();
  assert(
    text !== undefined && isEvmAddress(text) && (isLowerCase || withEvmChecksum(text) === text),
  );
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

/** Both times are in seconds, by the chain's clock. */
export function assertSwapGaslessDeadline(
  deadline: bigint,
  chainTime: bigint,
  hasApproval: boolean,
): void {
  const least = hasApproval ? MIN_SECONDS_LEFT_WITH_APPROVAL : MIN_SECONDS_LEFT;
  assert(chainTime > 0n && deadline - chainTime > least, "GASLESS_DEADLINE_TOO_CLOSE");
}

type Terms = {
  order: SwapOrder;
  gasless: SwapGaslessDetail | undefined;
  /** These three come from different places and must be the same address. */
  walletAddress: string;
  networkAccountAddress: string;
  privateKeyAddress: string;
  /** The token's address and the chain's ID, from the app's own configuration. */
  tokenAddress: string;
  chainId: number;
  expectedTokenDecimals: number;
  nowSeconds: bigint;
  /** An earlier request was submitted, but its approval has to be signed again. */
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
  assert(order.gas_payment_method === "usdc" && !recoveringApproval && !needsApproval);
  assert(type === "Permit" && domain !== undefined && message !== undefined);
  assert(domain.name !== "" && domain.version !== "" && domain.chainId === chainId);
  const verifyingContract = parseAddress(domain.verifyingContract);
  const permitMessage = {
    owner: parseAddress(message.owner),
    spender: parseAddress(message.spender),
    value: parseUnsignedInteger(message.value),
    nonce: parseUnsignedInteger(message.nonce),
    deadline: parseUnsignedInteger(message.deadline),
  };
  assert(verifyingContract === request.tokenAddress);
  assert(
    permitMessage.owner === parseAddress(walletAddress) &&
      permitMessage.spender === parseAddress(relay),
  );
  assert(permitMessage.value === totalAmount && permitMessage.deadline === request.deadline);
  return { domain: { ...domain, verifyingContract }, message: permitMessage };
}

/** Throws unless the whole request may be signed. */
export function validateSwapGaslessPayload(terms: Terms): SwapGaslessPayload {
  const { order, gasless, chainId, nowSeconds, recoveringApproval = false } = terms;
  const { domain, forward_request: forwardRequest } = gasless ?? {};
  assert(
    gasless !== undefined && domain !== undefined && forwardRequest !== undefined,
    "GASLESS_DETAIL_UNAVAILABLE",
  );
  const { status = "", approval_required: needsApproval = false } = gasless;
  const method = order.gas_payment_method;
  assert(order.direction === "buy_nvt" && isSwapGaslessGasPaymentMethod(method));
  assert(order.token.toLowerCase() === method);
  assert(
    recoveringApproval
      ? status === "approval_signature_required"
      : ["awaiting_signature", "failed"].includes(status),
  );
  assert(domain.name === FORWARDER_NAME && domain.version === FORWARDER_VERSION);
  assert(Number.isSafeInteger(chainId) && chainId > 0);
  const { token_decimals: decimals = -1 } = gasless;
  assert(Number.isInteger(decimals) && decimals >= 0 && decimals === terms.expectedTokenDecimals);

  const wallet = parseAddress(terms.walletAddress);
  const others = [terms.networkAccountAddress, terms.privateKeyAddress, order.user_evm_address];
  const [ofNetwork, ofKey, ofOrder] = others.map(parseAddress);
  const token = parseAddress(terms.tokenAddress);
  const deposit = parseAddress(order.deposit_address);
  const from = parseAddress(forwardRequest.from);
  const to = parseAddress(forwardRequest.to);
  const tokenAddress = parseAddress(forwardRequest.tokenAddress);
  const detailToken = parseAddress(gasless.token_address);
  const relay = parseAddress(gasless.relay_address);
  const verifyingContract = parseAddress(domain.verifyingContract);
  assert([ofNetwork, ofKey, ofOrder, from].every((address) => address === wallet));
  assert(deposit === to && token === tokenAddress && detailToken === tokenAddress);
  assert(relay === verifyingContract);
  assert(gasless.chain_id === chainId && domain.chainId === chainId);

  const request = {
    from,
    to,
    tokenAddress,
    transferAmount: parseUnsignedInteger(forwardRequest.transferAmount),
    fee: parseUnsignedInteger(forwardRequest.fee),
    nonce: parseUnsignedInteger(forwardRequest.nonce),
    deadline: parseUnsignedInteger(forwardRequest.deadline),
  };
  const totalAmount = parseUnsignedInteger(gasless.total_amount);
  assert(request.transferAmount === parseUnsignedInteger(gasless.net_amount));
  assert(request.transferAmount === parseUnsignedInteger(order.amount_in));
  assert(request.fee === parseUnsignedInteger(gasless.fee));
  assert(totalAmount === request.transferAmount + request.fee && totalAmount > 0n);

  assert(request.deadline > nowSeconds, "GASLESS_SIGNATURE_EXPIRED");
  assertSwapGaslessDeadline(request.deadline, nowSeconds, needsApproval);

  const { approval_spender, required_allowance, approval_gas_limit: gasLimit = -1 } = gasless;
  const approvalSpender =
    approval_spender === undefined ? undefined : parseAddress(approval_spender);
  const requiredAllowance =
    required_allowance === undefined ? undefined : parseUnsignedInteger(required_allowance);
  if (needsApproval) {
    const isSponsored = recoveringApproval || gasless.approval_sponsorship_available === true;
    assert(isSponsored, "GASLESS_APPROVAL_SPONSORSHIP_USED");
    const isComplete =
      Number.isSafeInteger(gasLimit) &&
      gasLimit > 0 &&
      approvalSpender !== undefined &&
      requiredAllowance !== undefined;
    assert(isComplete, "GASLESS_DETAIL_UNAVAILABLE");
  }
  assert(requiredAllowance === undefined || requiredAllowance === totalAmount);
  assert(approvalSpender === undefined || approvalSpender === relay);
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

/** Throws unless both requests are for the same transfer. Their nonces may differ. */
export function assertSwapGaslessNonceRefresh(
  before: SwapGaslessDetail,
  after: SwapGaslessDetail,
): void {
  const [one, other] = [before, after].map(({ forward_request: request, domain }) => {
    assert(request !== undefined && domain !== undefined);
    const amount = request.transferAmount ?? request.amount;
    return { request, domain, amount: parseUnsignedInteger(amount) };
  }) as [Parsed, Parsed];
  type Parsed = {
    request: NonNullable<SwapGaslessDetail["forward_request"]>;
    domain: NonNullable<SwapGaslessDetail["domain"]>;
    amount: bigint;
  };
  const isSame = (a: Amount, b: Amount) => lower(a) === lower(b);
  const isEqual = (a: Amount, b: Amount) => parseUnsignedInteger(a) === parseUnsignedInteger(b);

  assert(isSame(one.request.from, other.request.from) && isSame(one.request.to, other.request.to));
  assert(isSame(one.request.tokenAddress, other.request.tokenAddress));
  assert(one.amount === other.amount);
  assert(isEqual(one.request.fee, other.request.fee));
  assert(isEqual(one.request.deadline, other.request.deadline));
  assert(one.domain.name === other.domain.name && one.domain.version === other.domain.version);
  assert(one.domain.chainId === other.domain.chainId);
  assert(isSame(one.domain.verifyingContract, other.domain.verifyingContract));
  for (const name of ["fee", "total_amount", "net_amount", "required_allowance"] as const) {
    const [a, b] = [before[name], after[name]];
    assert((a === undefined && b === undefined) || isEqual(a, b));
  }
  const texts = [
    "chain_id",
    "token_decimals",
    "relay_address",
    "token_address",
    "approval_spender",
  ] as const;
  assert(texts.every((name) => isSame(before[name], after[name])));
}
