// Signs transactions for the layer-2 chain, in the legacy format from before EIP-1559. Signing sends nothing. The
// signed bytes can be sent more than once, but pay only once. Load this module on first use, since the library behind
// it is large.
import { encodeFunctionData, erc20Abi, keccak256, parseEther, type Address, type Hex } from "viem";
import { checkedEvmAddress } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { getVexaChainByNetworkMode } from "@/base/network/vexaNetwork";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { createVexaClient } from "./vexaClient";

export type VexaSignedTransaction = {
  serialized: Hex;
  /** The transaction's hash on the chain. */
  hash: Hex;
};

export type VexaCall = { to: Address; value: bigint; data?: Hex };

type Signing = {
  /** "0x" and 64 hex digits. */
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

/**
 * `amount` is in coins. The recipient is checked, since the chain would treat a payment without one as the creation of
 * a contract.
 */
const coinTransfer = (to: string, amount: string): VexaCall => ({
  to: checkedEvmAddress(to),
  value: parseEther(amount),
});

/** `amountUnits` is in the token's base units. */
export const tokenTransfer = (tokenAddress: string, to: string, amountUnits: bigint): VexaCall => ({
  to: checkedEvmAddress(tokenAddress),
  value: 0n,
  data: encodeFunctionData({
    abi: erc20Abi,
    functionName: "transfer",
    args: [checkedEvmAddress(to), amountUnits],
  }),
});

/** Doesn't save the transfer, so paying again after a lost response may pay twice. Use `payVexa` for payments. */
export const signVexaNativeTransfer = async ({
  to,
  amount,
  ...signing
}: Signing & { to: string; amount: string }): Promise<VexaSignedTransaction> =>
  signVexaCall(signing, coinTransfer(to, amount));

/** Doesn't save the transfer, so paying again after a lost response may pay twice. Use `payVexa` for payments. */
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
 * Rejects with the node's own error. Doesn't save the transfer, so paying again after a lost response may pay twice.
 * Use `payVexa` for payments.
 */
export const broadcastVexaSignedTx = async (
  networkMode: NetworkMode,
  serialized: string,
): Promise<{ hash: Hex }> => ({
  hash: await createVexaClient(networkMode).sendRawTransaction({
    serializedTransaction: serialized as Hex,
  }),
});
