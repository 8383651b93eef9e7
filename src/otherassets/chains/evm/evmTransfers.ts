// Signs and sends on Ethereum and BNB Smart Chain. Nothing is signed or sent before the node has shown that it
// serves the configured chain; a signed transfer is always sent as the same bytes, so it can only be paid once.
import {
  type Address,
  encodeFunctionData,
  erc20Abi,
  getAddress,
  type Hex,
  keccak256,
  parseTransaction,
} from "viem";
import { privateKeyToAccount } from "viem/accounts";
import type { NetworkMode } from "@/app/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/app/base/config/otherAssets";
import { readEVMChainId } from "../../endpoints/chainGuards";
import { createEVMPublicClient, createEVMWalletClient } from "../../endpoints/evmClients";
import { normalizePrivateKey } from "../privateKey";
import { bufferEvmGas } from "./evmFees";
import { getEVMGasPrice, getEVMPendingNonce, isEvmTxKnown } from "./evmReads";

type Fees = { maxFeePerGas: bigint; maxPriorityFeePerGas: bigint };
type Common = {
  network: OtherAssetsNetwork;
  privateKey: string;
  to: string;
  amount: bigint;
  /** Without reserve. */
  estimatedGas: bigint;
};
export type EvmTransfer = Common & Fees & { nonce: number };
export type Erc20Transfer = EvmTransfer & { contractAddress: string };

export type SignedEvmTransfer = {
  serialized: Hex;
  /** By which the chain will know the transfer. */
  hash: Hex;
};

type Call = { to: Address; value: bigint; data?: Hex };

const coinCall = ({ to, amount }: Common): Call => ({ to: to as Address, value: amount });

const tokenCall = ({
  to,
  amount,
  contractAddress,
}: Common & { contractAddress: string }): Call => ({
  to: contractAddress as Address,
  value: 0n,
  data: encodeFunctionData({
    abi: erc20Abi,
    functionName: "transfer",
    args: [getAddress(to), amount],
  }),
});

async function sign(
  networkMode: NetworkMode,
  { network, privateKey, estimatedGas, maxFeePerGas, maxPriorityFeePerGas, nonce }: EvmTransfer,
  call: Call,
): Promise<SignedEvmTransfer> {
  const account = privateKeyToAccount(normalizePrivateKey(privateKey));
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
  sign(networkMode, transfer, coinCall(transfer));

export const signErc20Transfer = async (networkMode: NetworkMode, transfer: Erc20Transfer) =>
  sign(networkMode, transfer, tokenCall(transfer));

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
  return { hash: await client.sendRawTransaction({ serializedTransaction }) };
}

type Unsure = Common & Partial<Fees> & { nonce?: number };

/** For callers that keep no signed transfer: when the answer is lost, the chain tells whether it was taken. */
async function signAndSend(
  networkMode: NetworkMode,
  transfer: Unsure,
  call: Call,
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
  const { serialized, hash } = await sign(networkMode, { ...transfer, ...fees, nonce }, call);
  try {
    return await broadcastSignedEvmTransfer(networkMode, { network, serialized });
  } catch (error) {
    if (await isEvmTxKnown(networkMode, { network, hash })) return { hash };
    throw error;
  }
}

export const sendEVMTransaction = async (
  networkMode: NetworkMode,
  transfer: Common & Fees & { nonce?: number },
) => signAndSend(networkMode, transfer, coinCall(transfer));

export const sendErc20Transaction = async (
  networkMode: NetworkMode,
  transfer: Unsure & { contractAddress: string },
) => signAndSend(networkMode, transfer, tokenCall(transfer));
