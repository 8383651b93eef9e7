// Signs and sends transactions on the EVM chains. Nothing is signed or sent until the node has shown that it serves the
// configured chain. A signed transfer is always resent as the same bytes, so it can only go through once.
import {
  type Address,
  encodeFunctionData,
  erc20Abi,
  type Hex,
  keccak256,
  parseTransaction,
} from "viem";
import { checkedEvmAddress } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { readEVMChainId } from "../../endpoints/chainGuards";
import { createEVMPublicClient, createEVMWalletClient } from "../../endpoints/evmClients";
import { rememberNonce } from "../../kept/nextNonce";
import { evmAccountOf } from "../../keys/evmAccount";
import { normalizePrivateKey } from "../privateKey";
import { bufferEvmGas } from "./evmFees";
import { isAlreadyKnown } from "./evmNodeErrors";
import { getEVMGasPrice, getEVMPendingNonce, isEvmTxKnown } from "./evmReads";

type Fees = { maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };
type Signing = {
  network: OtherAssetsNetwork;
  privateKey: string;
  /** Without a safety margin. */
  estimatedGas: bigint;
};
type Payment = { to: string; amount: bigint };
type EvmTransfer = Signing & Payment & Fees & { nonce: number };
type Erc20Transfer = EvmTransfer & { contractAddress: string };

type SignedEvmTransfer = {
  serialized: Hex;
  /** The transaction hash that the transfer will have on the chain. */
  hash: Hex;
};

type EvmCall = { to: Address; value: bigint; data?: Hex };

// Without a recipient, the chain would create a new contract, and the coins would be lost in it.
const coinCall = ({ to, amount }: Payment): EvmCall => ({
  to: checkedEvmAddress(to),
  value: amount,
});

const tokenCall = ({
  to,
  amount,
  contractAddress,
}: Payment & { contractAddress: string }): EvmCall => ({
  to: checkedEvmAddress(contractAddress),
  value: 0n,
  data: encodeFunctionData({
    abi: erc20Abi,
    functionName: "transfer",
    args: [checkedEvmAddress(to), amount],
  }),
});

/** In gas, without a safety margin. Rejects if the node knows that the call would fail. */
export const estimateEvmCall = (
  networkMode: NetworkMode,
  { network, from }: { network: OtherAssetsNetwork; from: string },
  call: EvmCall,
): Promise<bigint> =>
  createEVMPublicClient(networkMode, network).estimateGas({ ...call, account: from as Address });

export async function signEvmCall(
  networkMode: NetworkMode,
  {
    network,
    privateKey,
    estimatedGas,
    maxFeePerGas,
    maxPriorityFeePerGas,
    nonce,
  }: Signing & Fees & { nonce: number },
  call: EvmCall,
): Promise<SignedEvmTransfer> {
  const account = evmAccountOf(normalizePrivateKey(privateKey));
  const client = createEVMPublicClient(networkMode, network);
  const chainId = await readEVMChainId(networkMode, network, client);
  const serialized = await account.signTransaction({
    type: "eip1559",
    ...call,
    chainId,
    nonce,
    gas: bufferEvmGas(estimatedGas),
    maxFeePerGas,
    maxPriorityFeePerGas,
  });
  return { serialized, hash: keccak256(serialized) };
}

export const signEVMTransfer = async (networkMode: NetworkMode, transfer: EvmTransfer) =>
  signEvmCall(networkMode, transfer, coinCall(transfer));

export const signErc20Transfer = async (networkMode: NetworkMode, transfer: Erc20Transfer) =>
  signEvmCall(networkMode, transfer, tokenCall(transfer));

/**
 * If the node rejects the transfer, the error contains the node's message, which shows whether the transfer may have
 * arrived anyway.
 */
export async function broadcastSignedEvmTransfer(
  networkMode: NetworkMode,
  { network, serialized }: { network: OtherAssetsNetwork; serialized: string },
): Promise<{ hash: Hex }> {
  const client = createEVMPublicClient(networkMode, network);
  const chainId = await readEVMChainId(networkMode, network, client);
  const serializedTransaction = serialized as Hex;
  if (parseTransaction(serializedTransaction).chainId !== chainId) {
    throw new Error("UNSUPPORTED_CHAIN");
  }
  const hash = keccak256(serializedTransaction);
  // A response without the transfer's hash, say from a proxy in front of the node, must not count as a sent transfer.
  if ((await client.sendRawTransaction({ serializedTransaction })) !== hash) {
    throw new Error("The node didn't respond with the transfer's hash");
  }
  return { hash };
}

/** Without fees or a nonce, the node's current ones are used. */
type Sending = Signing & Partial<Fees> & { nonce?: number };

/**
 * Signs and sends in one call, for callers that don't save signed transfers. If the response is lost, this checks
 * whether the chain has the transfer.
 */
export async function sendEvmCall(
  networkMode: NetworkMode,
  transfer: Sending,
  call: EvmCall,
): Promise<{ hash: Hex }> {
  const { network, privateKey, maxFeePerGas, maxPriorityFeePerGas } = transfer;
  const { account } = createEVMWalletClient({
    networkMode,
    network,
    privateKey: normalizePrivateKey(privateKey),
  });
  const fees =
    maxFeePerGas === undefined || maxPriorityFeePerGas === undefined
      ? await getEVMGasPrice(networkMode, network)
      : { maxFeePerGas, maxPriorityFeePerGas };
  const nonce =
    transfer.nonce ??
    (await getEVMPendingNonce(networkMode, { network, address: account.address }));
  const { serialized, hash } = await signEvmCall(
    networkMode,
    { ...transfer, ...fees, nonce },
    call,
  );
  const deliver = async () => {
    try {
      return await broadcastSignedEvmTransfer(networkMode, { network, serialized });
    } catch (error) {
      if (isAlreadyKnown(error)) return { hash };
      if (await isEvmTxKnown(networkMode, { network, hash })) return { hash };
      throw error;
    }
  };
  // After an error, the caller would sign again and might pay twice. So resend the same bytes first, since they can
  // only go through once.
  const sent = await deliver().catch(deliver);
  await rememberNonce({ networkMode, network, address: account.address }, nonce);
  return sent;
}

/** Doesn't save the transfer, so retrying after a lost response may pay twice. Use `runTransfer` for payments. */
export const sendEVMTransaction = async (
  networkMode: NetworkMode,
  transfer: Sending & Payment & Fees,
) => sendEvmCall(networkMode, transfer, coinCall(transfer));

/** Doesn't save the transfer, so retrying after a lost response may pay twice. Use `runTransfer` for payments. */
export const sendErc20Transaction = async (
  networkMode: NetworkMode,
  transfer: Sending & Payment & { contractAddress: string },
) => sendEvmCall(networkMode, transfer, tokenCall(transfer));
