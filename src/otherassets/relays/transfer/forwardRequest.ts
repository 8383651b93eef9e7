// Builds and signs the parts of a transfer for the transfer relay. A request is valid for one chain, one forwarder, and
// one nonce, until its deadline by the chain's own clock.
import { maxUint256, parseAbi, type Address, type Hex } from "viem";
import { isSameAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { randomUuid } from "@/base/encoding/randomUuid";
import { normalizePrivateKey } from "../../chains/privateKey";
import { readEVMChainId, requireOtherAssetsChainId } from "../../endpoints/chainGuards";
import { createEVMPublicClient, createEVMWalletClient } from "../../endpoints/evmClients";
import { evmAccountOf } from "../../keys/evmAccount";
import { readApprovalTerms, signApproval } from "../evmApprovals";
import { isSignedApproval } from "../isSignedApproval";
import { gaslessRPCChain } from "../gasData";
import { transferGaslessTokenForSymbol } from "./transferPath";
import type {
  ForwardRequest,
  TransferGaslessAsset,
  TransferGaslessReference,
  TransferGaslessSubmitBody,
} from "./transferRecords";

const VALIDITY_SECONDS = 1200;

export const TRANSFER_GASLESS_FORWARD_REQUEST_TYPES = {
  ForwardRequest: [
    { name: "from", type: "address" },
    { name: "to", type: "address" },
    { name: "tokenAddress", type: "address" },
    { name: "amount", type: "uint256" },
    { name: "nonce", type: "uint256" },
    { name: "deadline", type: "uint256" },
  ],
} as const;

const FORWARDER = parseAbi(["function getNonce(address from) view returns (uint256)"]);

/** A transfer that can't be signed as it is. */
export class TransferGaslessSignerError extends Error {
  override readonly name = "TransferGaslessSignerError";
}

const makeError = (reason: string) => new TransferGaslessSignerError(reason);

function addressIn(field: string, text = ""): Address {
  const isAddress = /^0x[0-9a-f]{40}$/i.test(text);
  const checked = isAddress ? withEvmChecksum(text) : undefined;
  if (!checked || (text !== text.toLowerCase() && text !== checked)) {
    throw makeError(`Invalid ${field}`);
  }
  return checked as Address;
}

const isPositive = (value: number | undefined): value is number =>
  Number.isSafeInteger(value) && value! > 0;

type Place = { networkMode: NetworkMode; network: OtherAssetsNetwork };

/** Returns the chain ID to sign for. Throws if the relay's asset is for another chain than the configured one. */
export function assertTransferGaslessChain(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  asset: TransferGaslessAsset,
): number {
  const chainId = requireOtherAssetsChainId(networkMode, network);
  const isSame =
    asset.chain === gaslessRPCChain(network) &&
    asset.chain_id === chainId &&
    asset.transfer_eip712.chain_id === chainId;
  if (!isSame) throw makeError("UNSUPPORTED_CHAIN");
  return chainId;
}

/** In Unix seconds. */
export async function readTransferChainTimestamp({ networkMode, network }: Place): Promise<number> {
  const client = createEVMPublicClient(networkMode, network);
  const [{ timestamp }] = await Promise.all([
    client.getBlock(),
    readEVMChainId(networkMode, network, client),
  ]);
  const seconds = Number(timestamp);
  if (!isPositive(seconds)) throw makeError("Invalid chain timestamp");
  return seconds;
}

/** The nonce of the sender's next request. */
export const readTransferRelayNonce = ({
  networkMode,
  network,
  from,
  verifyingContract,
}: Place & { from: string; verifyingContract: string }): Promise<bigint> =>
  createEVMPublicClient(networkMode, network).readContract({
    address: verifyingContract as Address,
    abi: FORWARDER,
    functionName: "getNonce",
    args: [from as Address],
  });

export function buildTransferForwardRequest({
  from,
  to,
  tokenAddress,
  totalAmount,
  nonce,
  chainTimestampSeconds,
}: Pick<ForwardRequest, "from" | "to" | "tokenAddress"> & {
  totalAmount: bigint;
  nonce: bigint;
  chainTimestampSeconds: number;
}): ForwardRequest {
  if (totalAmount <= 0n) throw makeError("Invalid transfer amount");
  if (nonce < 0n || nonce > BigInt(Number.MAX_SAFE_INTEGER)) throw makeError("Invalid relay nonce");
  if (!isPositive(chainTimestampSeconds)) throw makeError("Invalid chain timestamp");
  return {
    from,
    to,
    tokenAddress,
    amount: totalAmount.toString(),
    nonce: Number(nonce),
    deadline: chainTimestampSeconds + VALIDITY_SECONDS,
  };
}

type Signing = Place & { privateKey: string; asset: TransferGaslessAsset };

export async function signTransferGaslessForwardRequest({
  networkMode,
  network,
  privateKey,
  asset,
  forwardRequest,
}: Signing & { forwardRequest: ForwardRequest }): Promise<Hex> {
  const wallet = createEVMWalletClient({
    networkMode,
    network,
    privateKey: normalizePrivateKey(privateKey),
  });
  const from = addressIn("from", forwardRequest.from);
  if (!isSameAddress(wallet.account.address, from)) throw makeError("Signer mismatch");
  const { name, version, verifying_contract, primary_type } = asset.transfer_eip712;
  if (primary_type !== "ForwardRequest") throw makeError("Unsupported EIP-712 primary type");
  await readEVMChainId(networkMode, network, wallet);
  const chainId = assertTransferGaslessChain(networkMode, network, asset);
  const verifyingContract = addressIn("verifying_contract", verifying_contract);
  return wallet.signTypedData({
    domain: { name, version, chainId, verifyingContract },
    types: TRANSFER_GASLESS_FORWARD_REQUEST_TYPES,
    primaryType: "ForwardRequest",
    message: {
      from,
      to: addressIn("to", forwardRequest.to),
      tokenAddress: addressIn("tokenAddress", forwardRequest.tokenAddress),
      amount: BigInt(forwardRequest.amount),
      nonce: BigInt(forwardRequest.nonce),
      deadline: BigInt(forwardRequest.deadline),
    },
  });
}

/** Signs an approval that lets the relay's contract spend any amount of the token. The relay broadcasts it. */
export async function buildTransferSponsoredApproveTx({
  networkMode,
  network,
  privateKey,
  asset,
  from,
}: Signing & { from: string }): Promise<Hex> {
  const account = evmAccountOf(normalizePrivateKey(privateKey));
  if (!isSameAddress(account.address, from)) throw makeError("Signer mismatch");
  if (!isPositive(asset.approval_gas_limit)) throw makeError("Invalid approval gas limit");
  const token = addressIn("token", asset.address);
  const spender = addressIn("approval_spender", asset.approval_spender);
  const client = createEVMPublicClient(networkMode, network);
  const chainId = assertTransferGaslessChain(networkMode, network, asset);
  const place = { networkMode, network, client };
  const [{ nonce, gasPrice }] = await Promise.all([
    readApprovalTerms({ relay: "transfer", ...place, owner: account.address }),
    readEVMChainId(networkMode, network, client),
  ]);
  if (gasPrice <= 0n) throw makeError("Invalid gas price");
  const signed = await signApproval(account, {
    networkMode,
    network,
    chainId,
    token,
    spender,
    amount: maxUint256,
    nonce,
    gasPrice,
    gas: BigInt(asset.approval_gas_limit),
  });
  if (!signed) throw makeError("Invalid approval transaction");
  return signed;
}

export function buildTransferGaslessSubmitBody({
  asset,
  forwardRequest,
  signature,
  approvalTransactions,
  reference,
}: {
  asset: TransferGaslessAsset;
  forwardRequest: ForwardRequest;
  signature: string;
  approvalTransactions: string[];
  reference?: TransferGaslessReference;
}): TransferGaslessSubmitBody {
  if (!signature.startsWith("0x")) throw makeError("Invalid signature");
  if (approvalTransactions.length > (asset.max_approval_transactions ?? 0)) {
    throw makeError("Too many approval transactions");
  }
  if (!approvalTransactions.every(isSignedApproval))
    throw makeError("Invalid approval transaction");
  const token = transferGaslessTokenForSymbol(asset.symbol);
  if (!token) throw makeError("Unsupported transfer token");
  if (reference && (reference.type !== "swap_order" || !reference.id.trim())) {
    throw makeError("Invalid transfer reference");
  }
  return {
    chain: asset.chain,
    token,
    gas_payment_method: token,
    forward_request: forwardRequest,
    signature,
    approval_transactions: approvalTransactions,
    ...(reference && { reference: { type: reference.type, id: reference.id } }),
  };
}

export const createTransferGaslessIdempotencyKey = randomUuid;
