// Signs and sends on the EVM chains. Nothing is signed or sent before the node has shown that it
// serves the configured chain; a signed transfer is always sent as the same bytes, so it can only be paid once.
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
import { evmAccountOf } from "../../keys/evmAccount";
import { normalizePrivateKey } from "../privateKey";
import { bufferEvmGas } from "./evmFees";
import { isAlreadyKnown } from "./evmNodeErrors";
import { getEVMGasPrice, getEVMPendingNonce, isEvmTxKnown } from "./evmReads";

type Fees = { maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };
type Signing = {
  network: OtherAssetsNetwork;
  privateKey: string;
  /** Without reserve. */
  estimatedGas: bigint;
};
type Payment = { to: string; amount: bigint };
type EvmTransfer = Signing & Payment & Fees & { nonce: number };
type Erc20Transfer = EvmTransfer & { contractAddress: string };

type SignedEvmTransfer = {
  serialized: Hex;
  /** By which the chain will know the transfer. */
  hash: Hex;
};

type EvmCall = { to: Address; value: bigint; data?: Hex };

// Without a receiver the chain would take the payment for a new contract, and the coins would be lost in it.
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

/** Without reserve, in gas. Rejects when the node knows that the call would fail. */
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

/** A refusal is the node's own: its text tells whether the transfer may have arrived after all. */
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
  // An answer that doesn't name it, from whatever stands before the node, must not pass for a sent transfer.
  if ((await client.sendRawTransaction({ serializedTransaction })) !== hash) {
    throw new Error("The node doesn't name the transfer that it was sent");
  }
  return { hash };
}

/** Without fees or nonce the node's own are taken. */
type Sending = Signing & Partial<Fees> & { nonce?: number };

/**
 * Signs and sends in one go, for callers that keep no signed transfer: when the answer is lost, the chain tells
 * whether it was taken.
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
  // The caller would sign anew. The same bytes are paid only once, so that they can be sent again in case of doubt.
  return deliver().catch(deliver);
}

/** Keeps nothing: who pays again after a lost answer may pay twice. Payments go through `runTransfer`. */
export const sendEVMTransaction = async (
  networkMode: NetworkMode,
  transfer: Sending & Payment & Fees,
) => sendEvmCall(networkMode, transfer, coinCall(transfer));

/** Keeps nothing: who pays again after a lost answer may pay twice. Payments go through `runTransfer`. */
export const sendErc20Transaction = async (
  networkMode: NetworkMode,
  transfer: Sending & Payment & { contractAddress: string },
) => sendEvmCall(networkMode, transfer, tokenCall(transfer));
