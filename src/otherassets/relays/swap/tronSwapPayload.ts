// A swap deposit on Tron whose fee is paid in USDT. The swap relay prepares it, and nothing is signed unless it matches
// the order, the wallet, and the forwarder in the app's own configuration (if one is configured).
import type { NetworkMode } from "@/base/config/networkModes";
import { otherAssetsSection } from "../../endpoints/urls";
import { assertOtherAssetsChainId, readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import {
  readTronAllowance,
  readTronTime,
  signTronApproval,
  signTronRequest,
  tronAddressOfKey,
} from "../tron/tronContractCalls";
import { TRON_GASLESS_DOMAIN_NAME, TRON_GASLESS_DOMAIN_VERSION } from "../tron/tronForwarder";
import {
  isTronAddressString,
  resolveTronGaslessContracts,
  TRON_GASLESS_MAX_NONCE,
  TRON_GASLESS_MAX_UINT256,
} from "../tron/tronRules";

export const TRON_APPROVAL_FEE_LIMIT_SUN = 20_000_000;
export const TRON_APPROVAL_EXTENSION_SECONDS = 540;
/** The minimum time left before the deadline, without and with an approval before the deposit. */
const MIN_SECONDS_LEFT = 180n;
const MIN_SECONDS_LEFT_WITH_APPROVAL = 300n;

type Code = "GASLESS_REQUEST_INVALID" | "GASLESS_DETAIL_UNAVAILABLE" | "GASLESS_DEADLINE_TOO_CLOSE";

export class SwapGaslessTronError extends Error {
  override readonly name = "SwapGaslessTronError";

  constructor(readonly code: Code) {
    super(code);
  }
}

const invalid = () => new SwapGaslessTronError("GASLESS_REQUEST_INVALID");
const unavailable = () => new SwapGaslessTronError("GASLESS_DETAIL_UNAVAILABLE");

function assert(isValid: boolean): void {
  if (!isValid) throw invalid();
}

/** A whole number, as a string of digits or as a number. */
type Amount = string | number | null;

function parseUint(value: Amount | undefined): bigint {
  const isDigits = typeof value === "string" && /^\d+$/.test(value);
  const isCount = Number.isSafeInteger(value) && (value as number) >= 0;
  if (!isDigits && !isCount) throw invalid();
  return BigInt(value!);
}

/** The fields of an order that are used here. */
type Order = {
  direction: string;
  gas_payment_method?: string;
  token: string;
  /** For orders on Tron, this is the user's Tron address. */
  user_evm_address?: string | null;
  deposit_address: string;
  amount_in: Amount;
};

type TronSwapApproval = Partial<{
  owner_address: string;
  contract_address: string;
  spender_address: string;
  amount: string;
  fee_limit_sun: number;
  expiration_extension_seconds: number;
}>;

/** The fields of an order's gasless details that are used here. */
export type TronSwapGaslessDetail = Partial<{
  status: string;
  domain: { name: string; version: string; chainId: number; verifyingContract: string };
  forward_request: {
    from: string;
    to: string;
    amount?: Amount;
    transferAmount?: Amount;
    fee: Amount;
    nonce: Amount;
    deadline: Amount;
  };
  token_address: string;
  relay_address: string;
  chain_id: number;
  token_decimals: number;
  fee_type: string;
  fee: Amount;
  fee_value: Amount;
  total_amount: Amount;
  net_amount: Amount;
  required_allowance: Amount;
  approval_required: boolean;
  approval: TronSwapApproval;
}>;

/** In Unix seconds. */
export async function readTronSwapChainTimestamp(networkMode: NetworkMode): Promise<bigint> {
  const client = createTronPublicClient(networkMode);
  const [seconds] = await Promise.all([readTronTime(client), readTronChainId(networkMode, client)]);
  assert(Number.isSafeInteger(seconds) && seconds > 0);
  return BigInt(seconds);
}

export async function readTronSwapGaslessAllowance({
  networkMode,
  tokenAddress,
  owner,
  spender,
}: {
  networkMode: NetworkMode;
  tokenAddress: string;
  owner: string;
  spender: string;
}): Promise<bigint> {
  assert([tokenAddress, owner, spender].every(isTronAddressString));
  const client = createTronPublicClient(networkMode);
  return readTronAllowance(client, { token: tokenAddress, owner, spender }, invalid);
}

const STATUSES = ["awaiting_signature", "failed", "approval_signature_required"];

function amountOf(request: NonNullable<TronSwapGaslessDetail["forward_request"]>) {
  const amount = request.amount ?? request.transferAmount;
  if (!amount) throw unavailable();
  return amount;
}

const hasRightTerms = ({
  amount,
  fee_limit_sun,
  expiration_extension_seconds,
}: TronSwapApproval): boolean =>
  amount === TRON_GASLESS_MAX_UINT256 &&
  fee_limit_sun === TRON_APPROVAL_FEE_LIMIT_SUN &&
  expiration_extension_seconds === TRON_APPROVAL_EXTENSION_SECONDS;

const configuredContracts = (networkMode: NetworkMode) =>
  resolveTronGaslessContracts(networkMode, otherAssetsSection());

/**
 * Throws unless the request is safe to sign, and so is the approval if one is required. Amounts are in USDT's base
 * units.
 */
export function validateTronSwapGaslessPayload({
  networkMode,
  order,
  gasless,
  walletAddress,
  tokenAddress,
  tokenDecimals,
  chainId,
  nowSeconds,
}: {
  networkMode: NetworkMode;
  order: Order;
  gasless: TronSwapGaslessDetail;
  walletAddress: string;
  tokenAddress: string;
  tokenDecimals: number;
  chainId: number;
  nowSeconds: bigint;
}) {
  const { domain, forward_request: request, relay_address: relay, token_address: token } = gasless;
  if (!domain || !request) throw unavailable();
  const { direction, gas_payment_method: method } = order;
  assert(direction === "buy_nvt" && method === "usdt" && order.token.toLowerCase() === "usdt");
  assert(STATUSES.includes(gasless.status ?? ""));

  const user = order.user_evm_address || walletAddress;
  const { from, to } = request;
  if (!isTronAddressString(relay) || !isTronAddressString(token)) throw invalid();
  assert(
    [walletAddress, user, from, to, tokenAddress, domain.verifyingContract].every(
      isTronAddressString,
    ),
  );
  assert(walletAddress === user && walletAddress === from);
  assert(to === order.deposit_address && token === tokenAddress);
  assert(relay === domain.verifyingContract);
  // Without this check, the relay could name any contract, and the wallet would let that contract take all of the
  // user's USDT.
  assert(relay === (configuredContracts(networkMode)?.forwarderAddress ?? relay));
  assert(domain.chainId === chainId && gasless.chain_id === chainId);
  assert(domain.name === TRON_GASLESS_DOMAIN_NAME);
  assert(domain.version === TRON_GASLESS_DOMAIN_VERSION);
  assert(tokenDecimals === 6 && gasless.token_decimals === 6 && gasless.fee_type === "flat");
  assert(gasless.fee_value === gasless.fee && request.fee === gasless.fee);

  const amount = parseUint(amountOf(request));
  const fee = parseUint(request.fee);
  const total = parseUint(gasless.total_amount);
  const net = parseUint(gasless.net_amount);
  const ordered = parseUint(order.amount_in);
  const allowance = parseUint(gasless.required_allowance);
  const deadline = parseUint(request.deadline);
  const nonce = parseUint(request.nonce);
  assert(nonce <= TRON_GASLESS_MAX_NONCE);
  assert(amount === total && net === ordered && total === net + fee);
  assert(allowance === total && total > fee);

  const left = gasless.approval_required ? MIN_SECONDS_LEFT_WITH_APPROVAL : MIN_SECONDS_LEFT;
  if (deadline - nowSeconds < left) throw new SwapGaslessTronError("GASLESS_DEADLINE_TOO_CLOSE");
  if (gasless.approval_required) {
    const { approval } = gasless;
    if (!approval) throw unavailable();
    assert(approval.owner_address === from && approval.contract_address === token);
    assert(approval.spender_address === relay && hasRightTerms(approval));
  }
  return { from, relay, token, amount, total, nonce, deadline };
}

const withoutPrefix = (key: string) => key.replace(/^0x/i, "");

/**
 * Checks the approval's terms again, since `validateTronSwapGaslessPayload` skips them if the relay says that no
 * approval is required.
 */
export async function buildSignedTronSwapApproval({
  networkMode,
  privateKey,
  approval,
}: {
  networkMode: NetworkMode;
  privateKey: string;
  approval: TronSwapApproval;
}): Promise<{ tx_id: string; raw_data_hex: string; signature: string }> {
  const { owner_address: owner, contract_address: token, spender_address: spender } = approval;
  if (!isTronAddressString(owner) || !isTronAddressString(token) || !isTronAddressString(spender))
    throw invalid();
  const key = withoutPrefix(privateKey);
  assert(owner === tronAddressOfKey(key) && hasRightTerms(approval));
  const contracts = configuredContracts(networkMode);
  if (contracts) {
    assert(spender === contracts.forwarderAddress && token === contracts.tokenAddress);
  }
  const { txID, rawDataHex, signature } = await signTronApproval(
    {
      networkMode,
      privateKey: key,
      token,
      owner,
      spender,
      feeLimit: TRON_APPROVAL_FEE_LIMIT_SUN,
      extensionSeconds: TRON_APPROVAL_EXTENSION_SECONDS,
    },
    invalid,
  );
  assert(/^[0-9a-f]{64}$/i.test(txID) && /^[0-9a-f]+$/i.test(rawDataHex));
  return { tx_id: txID.toLowerCase(), raw_data_hex: rawDataHex.toLowerCase(), signature };
}

/** Only for details that `validateTronSwapGaslessPayload` has accepted. */
export function signTronSwapGaslessPayload({
  networkMode,
  privateKey,
  gasless: { domain, forward_request: request, chain_id: chainId },
}: {
  networkMode: NetworkMode;
  privateKey: string;
  gasless: TronSwapGaslessDetail;
}): string {
  if (!domain || !request) throw unavailable();
  assertOtherAssetsChainId(networkMode, "tron", domain.chainId);
  assertOtherAssetsChainId(networkMode, "tron", chainId ?? 0);
  const key = withoutPrefix(privateKey);
  assert(tronAddressOfKey(key) === request.from);
  const message = {
    from: request.from,
    to: request.to,
    amount: String(amountOf(request)),
    fee: String(request.fee),
    nonce: String(request.nonce),
    deadline: String(request.deadline),
  };
  return signTronRequest(domain, message, key).signature;
}
