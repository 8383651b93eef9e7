// Signs for the layer-2 chain, in the form that transactions had before EIP-1559. Nothing is sent from here: the
// same bytes can be sent again and are paid only once. Load this module only where something is signed.
import { encodeFunctionData, erc20Abi, keccak256, parseEther, type Address, type Hex } from "viem";
import { checkedEvmAddress } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { getVexaChainByNetworkMode } from "@/base/network/vexaNetwork";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { createVexaClient } from "./vexaClient";

export type VexaSignedTransaction = {
  serialized: Hex;
  /** By which the chain will know it. */
  hash: Hex;
};

export type VexaCall = { to: Address; value: bigint; data?: Hex };

type Signing = {
  /** "0x" and 64 hexadecimal digits. */
  privateKey: string;
  networkMode: NetworkMode;
  nonce: number;
  gas: bigint;
  /** In wei. */
  gasPrice: bigint;
};

export async function signVexaCall(
  { privateKey, networkMode, nonce, gas, gasPrice }: Signing,
  call: VexaCall,
): Promise<VexaSignedTransaction> {
  const { id: chainId } = getVexaChainByNetworkMode(networkMode);
  const account = evmAccountOf(privateKey as Hex);
  const serialized = await account.signTransaction({
    type: "legacy",
    ...call,
    chainId,
    nonce,
    gas,
    gasPrice,
  });
  return { serialized, hash: keccak256(serialized) };
}

/** `amount` in coins. Without a receiver the chain would take a payment for a new contract. */
const coinTransfer = (to: string, amount: string): VexaCall => ({
  to: checkedEvmAddress(to),
  value: parseEther(amount),
});

/** `amountUnits` in the token's base units. */
export const tokenTransfer = (tokenAddress: string, to: string, amountUnits: bigint): VexaCall => ({
  to: checkedEvmAddress(tokenAddress),
  value: 0n,
  data: encodeFunctionData({
    abi: erc20Abi,
    functionName: "transfer",
    args: [checkedEvmAddress(to), amountUnits],
  }),
});

/** Keeps nothing: who pays again after a lost answer may pay twice. Payments go through `payVexa`. */
export const signVexaNativeTransfer = async ({
  to,
  amount,
  ...signing
}: Signing & { to: string; amount: string }): Promise<VexaSignedTransaction> =>
  signVexaCall(signing, coinTransfer(to, amount));

/** Keeps nothing: who pays again after a lost answer may pay twice. Payments go through `payVexa`. */
export const signVexaTokenTransfer = async ({
  tokenAddress,
  to,
  amountUnits,
  ...signing
}: Signing & {
  tokenAddress: string;
  to: string;
  amountUnits: bigint;
}): Promise<VexaSignedTransaction> =>
  signVexaCall(signing, tokenTransfer(tokenAddress, to, amountUnits));

/**
 * A refusal is the node's own. Keeps nothing: who pays again after a lost answer may pay twice. Payments go through
 * `payVexa`.
 */
export const broadcastVexaSignedTx = async (
  networkMode: NetworkMode,
  serialized: string,
): Promise<{ hash: Hex }> => ({
  hash: await createVexaClient(networkMode).sendRawTransaction({
    serializedTransaction: serialized as Hex,
  }),
});
