// For sending USDT on Tron without TRX, through a forwarder contract. The owner approves the contract once, then signs
// a request for each transfer. The forwarder accepts each nonce only once, and no request after its deadline.
import { randomBytes } from "@noble/hashes/utils.js";
import type { TronWeb } from "tronweb";
import type { NetworkMode } from "@/base/config/networkModes";
import { assertOtherAssetsChainId, readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import {
  addressParam,
  readTronAllowance,
  readTronContract,
  readTronTime,
  signTronApproval,
  signTronRequest,
  tronAddressOfKey,
  uint256Param,
} from "./tronContractCalls";
import type {
  SignedTronApprove,
  SignedTronForwardRequest,
  TronForwardRequest,
} from "./tronRecords";
import {
  isTronAddressString,
  isUint256,
  isUint64,
  TRON_GASLESS_APPROVE_FEE_LIMIT,
  TRON_GASLESS_VALIDITY_SECONDS,
  type TronGaslessContracts,
} from "./tronRules";

/**
 * The name, version, chain ID and forwarder address together form the typed-data domain that is
 * hashed into every digest. Changing the name or version changes both the signature and the
 * request's ID, so they must match what the forwarder contract uses.
 */
export const TRON_GASLESS_DOMAIN_NAME = "USDTForwarder";
export const TRON_GASLESS_DOMAIN_VERSION = "2";

/** The app picks its nonces from 2^41 up to, but not including, 2^41 + 2^32. */
export const TRON_GASLESS_NONCE_BASE = 2n ** 41n;
/**
 * Equals the number of values that four random bytes can hold. `allocateTronGaslessNonce` draws
 * those bytes without reading this constant, so the two must change together.
 */
export const TRON_GASLESS_NONCE_RANGE = 2n ** 32n;
/**
 * Each attempt costs one contract read, and the attempts run one after another.
 */
export const TRON_GASLESS_NONCE_MAX_ATTEMPTS = 5;

/** The transfer can't be signed as it is, or the chain can't be read. */
export class TronGaslessSignerError extends Error {
  override readonly name = "TronGaslessSignerError";
}

/**
 * Handed to the shared contract helpers too, so that their own failures surface as this class. An
 * error thrown by TronWeb itself passes through unchanged.
 */
const makeError = (reason: string) => new TronGaslessSignerError(reason);

function assertAddress(text: string, role: string): void {
  if (!isTronAddressString(text)) throw makeError(`Invalid ${role} address`);
}

function assertContracts({ tokenAddress, forwarderAddress }: TronGaslessContracts): void {
  assertAddress(tokenAddress, "token contract");
  assertAddress(forwarderAddress, "forwarder");
}

/**
 * A caller that makes several reads can pass its `client` to share it. Otherwise one is created
 * for the network mode.
 */
type NonceParams = {
  networkMode: NetworkMode;
  owner: string;
  forwarderAddress: string;
  client?: TronWeb;
};

/**
 * A failed or malformed read throws instead of returning false, so an unreadable nonce is never
 * taken for an unused one.
 */
export async function readTronGaslessNonceUsed({
  networkMode,
  owner,
  nonce,
  forwarderAddress,
  client = createTronPublicClient(networkMode),
}: NonceParams & { nonce: string }): Promise<boolean> {
  assertAddress(owner, "owner");
  assertAddress(forwarderAddress, "forwarder");
  if (!isUint64(nonce)) throw makeError("Nonce must be a uint64 decimal string");
  const call = {
    contract: forwarderAddress,
    signature: "isNonceUsed(address,uint256)",
    parameters: [addressParam(owner), uint256Param(nonce)],
    caller: owner,
  };
  // The contract's boolean arrives as a 32-byte word, which is 1 for true.
  return (await readTronContract(client, call, makeError)) === 1n;
}

/** Picks a nonce that the forwarder hasn't seen yet. */
export async function allocateTronGaslessNonce(params: NonceParams): Promise<string> {
  for (let attempt = 0; attempt < TRON_GASLESS_NONCE_MAX_ATTEMPTS; attempt += 1) {
    // Reads from the start of the underlying buffer, which relies on `randomBytes` returning an
    // array that doesn't sit inside a larger buffer. For example, the bytes 00 00 01 00 give 256,
    // and so the nonce 2199023255808.
    const random = new DataView(randomBytes(4).buffer).getUint32(0);
    const nonce = String(TRON_GASLESS_NONCE_BASE + BigInt(random));
    // Only a used nonce leads to another attempt. A read that throws ends the loop at once.
    // Reading a nonce doesn't reserve it.
    if (!(await readTronGaslessNonceUsed({ ...params, nonce }))) return nonce;
  }
  throw makeError("Failed to allocate an unused nonce");
}

type Account = { networkMode: NetworkMode; from: string; contracts: TronGaslessContracts };

const readFlatFee = (client: TronWeb, { from, contracts }: Account): Promise<bigint> =>
  readTronContract(
    client,
    {
      contract: contracts.forwarderAddress,
      signature: "flatFee()",
      parameters: [],
      caller: from,
    },
    makeError,
  );

/** Amounts in USDT's base units. */
export type TronGaslessEligibilityState = Record<"allowance" | "balance" | "flatFee", string>;

export async function readTronGaslessEligibilityState(
  account: Account,
): Promise<TronGaslessEligibilityState> {
  const { networkMode, from, contracts } = account;
  assertAddress(from, "sender");
  assertContracts(contracts);
  const client = createTronPublicClient(networkMode);
  const { tokenAddress: token, forwarderAddress: spender } = contracts;
  const balanceOf = {
    contract: token,
    signature: "balanceOf(address)",
    parameters: [addressParam(from)],
    caller: from,
  };
  // The reads run in parallel, and if one fails, the whole call fails, so there is never a partial
  // state.
  const [allowance, balance, flatFee] = await Promise.all([
    readTronAllowance(client, { token, owner: from, spender }, makeError),
    readTronContract(client, balanceOf, makeError),
    readFlatFee(client, account),
  ]);
  return {
    allowance: allowance.toString(),
    balance: balance.toString(),
    flatFee: flatFee.toString(),
  };
}

/**
 * What has to be read before signing. `buildTronGaslessForwardRequest` takes the fee, nonce and
 * time from it, while `signTronGaslessForwardRequest` needs the chain ID.
 */
export type TronGaslessForwardSigningState = {
  flatFee: string;
  nonce: string;
  chainId: number;
  chainTimestampSeconds: number;
};

/** Picks a new nonce, unless the request must have a given one. */
export async function readTronGaslessForwardSigningState(
  account: Account,
  givenNonce?: string,
): Promise<TronGaslessForwardSigningState> {
  const { networkMode, from, contracts } = account;
  assertAddress(from, "sender");
  assertContracts(contracts);
  const client = createTronPublicClient(networkMode);
  const { forwarderAddress } = contracts;
  // A given nonce is passed through without asking the forwarder whether it's used. The time comes
  // from the chain, so a wrong device clock can't shift the deadline.
  const [flatFee, nonce, chainId, chainTimestampSeconds] = await Promise.all([
    readFlatFee(client, account),
    givenNonce ?? allocateTronGaslessNonce({ networkMode, owner: from, forwarderAddress, client }),
    readTronChainId(networkMode, client),
    readTronTime(client),
  ]);
  return { flatFee: flatFee.toString(), nonce, chainId, chainTimestampSeconds };
}

/** Returns the sender's key without "0x", as TronWeb expects it. */
function checkedPrivateKey(from: string, privateKey: string): string {
  assertAddress(from, "sender");
  const key = privateKey.replace(/^0x/, "");
  if (!/^[0-9a-f]{64}$/i.test(key)) throw makeError("Invalid private key format");
  // Also catches a key for which no address can be derived, since `tronAddressOfKey` then returns
  // undefined.
  if (tronAddressOfKey(key) !== from) throw makeError("Private key does not match sender address");
  return key;
}

/**
 * Checks the key and both contract addresses before anything goes over the network. The result is
 * signed but not broadcast.
 */
export async function buildSignedTronGaslessApprove({
  networkMode,
  privateKey,
  from,
  contracts,
}: Account & { privateKey: string }): Promise<SignedTronApprove> {
  const key = checkedPrivateKey(from, privateKey);
  assertContracts(contracts);
  const approval = {
    networkMode,
    privateKey: key,
    token: contracts.tokenAddress,
    owner: from,
    spender: contracts.forwarderAddress,
    feeLimit: TRON_GASLESS_APPROVE_FEE_LIMIT,
    extensionSeconds: TRON_GASLESS_VALIDITY_SECONDS,
  };
  const { txID, ...signed } = await signTronApproval(approval, makeError);
  return { txId: txID, ...signed };
}

function assertRequest({ from, to, amount, fee, nonce, deadline }: TronForwardRequest): void {
  assertAddress(from, "sender");
  assertAddress(to, "recipient");
  // Must come before the comparison below, because `BigInt` throws its own error on text that
  // isn't a number.
  if (![amount, fee, nonce, deadline].every(isUint256)) {
    throw makeError("ForwardRequest values must be uint256 decimal strings");
  }
  if (!isUint64(nonce)) throw makeError("Nonce must fit in uint64");
  // The amount includes the fee, so equal values would leave the recipient nothing. With an amount
  // of 5000000 and a fee of 1000000, the recipient gets 4000000.
  if (BigInt(amount) <= BigInt(fee)) throw makeError("Amount must be greater than fee");
}

/**
 * `totalAmount` is everything that leaves the sender's balance, not what the recipient gets. The
 * fee isn't added on top.
 */
export function buildTronGaslessForwardRequest({
  from,
  to,
  totalAmount,
  signingState: { flatFee, nonce, chainTimestampSeconds },
}: {
  from: string;
  to: string;
  totalAmount: string;
  signingState: TronGaslessForwardSigningState;
}): TronForwardRequest {
  assertAddress(from, "sender");
  assertAddress(to, "recipient");
  if (![totalAmount, flatFee].every(isUint256)) {
    throw makeError("Amount and fee must be uint256 decimal strings");
  }
  if (!isUint64(nonce)) throw makeError("Nonce must be a uint64 decimal string");
  // Rules out NaN and fractions, which would otherwise end up in the deadline's text.
  if (!Number.isSafeInteger(chainTimestampSeconds) || chainTimestampSeconds < 0) {
    throw makeError("Invalid chain timestamp");
  }
  const deadline = String(chainTimestampSeconds + TRON_GASLESS_VALIDITY_SECONDS);
  const request = { from, to, amount: totalAmount, fee: flatFee, nonce, deadline };
  assertRequest(request);
  return request;
}

/**
 * Works without network access. The key must belong to the request's `from`, and the request is
 * checked again because it may not come straight from `buildTronGaslessForwardRequest`.
 */
export function signTronGaslessForwardRequest({
  networkMode,
  privateKey,
  request,
  contracts: { forwarderAddress },
  chainId,
}: {
  networkMode: NetworkMode;
  privateKey: string;
  request: TronForwardRequest;
  contracts: TronGaslessContracts;
  chainId: number;
}): SignedTronForwardRequest {
  const key = checkedPrivateKey(request.from, privateKey);
  assertOtherAssetsChainId(networkMode, "tron", chainId);
  assertRequest(request);
  assertAddress(forwarderAddress, "forwarder");
  const domain = {
    name: TRON_GASLESS_DOMAIN_NAME,
    version: TRON_GASLESS_DOMAIN_VERSION,
    chainId,
    verifyingContract: forwarderAddress,
  };
  const { digest, signature } = signTronRequest(domain, request, key);
  // 65 bytes as hex, with the "0x" that `signTronRequest` adds when it's absent.
  if (!/^0x[0-9a-f]{130}$/i.test(signature)) throw makeError("Invalid ForwardRequest signature");
  if (!/^0x[0-9a-f]{64}$/i.test(digest)) throw makeError("Invalid ForwardRequest digest");
  // The digest depends only on the domain and the request, so signing the same request again gives
  // the same ID. `fetchTronRelayStatus` later looks the transfer up by it.
  return { id: digest, request, signature };
}
