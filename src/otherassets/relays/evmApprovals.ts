// Approvals that a relay broadcasts and pays for. The wallet only signs them, for one chain and one nonce.
import { encodeFunctionData, erc20Abi, type Address, type Hex, type LocalAccount } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { assertOtherAssetsChainId } from "../endpoints/chainGuards";
import { createEVMPublicClient, type EvmPublicClient } from "../endpoints/evmClients";
import { readNextNonce } from "../kept/nextNonce";
import {
  calculateBscApprovalGasPrice,
  getGaslessRPCInfo,
  gaslessRPCChain,
  usesGaslessRPCInfo,
} from "./gasData";
import { isSignedApproval } from "./isSignedApproval";

type Terms = {
  relay: "transfer" | "swap";
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  client: EvmPublicClient;
  owner: Address;
  /** A minimum gas price set by the swap relay, in wei. */
  hint?: string;
};

/** The owner's next nonce, and a gas price high enough for the approval to be accepted and mined. */
export async function readApprovalTerms({
  relay,
  networkMode,
  network,
  client,
  owner,
  hint,
}: Terms): Promise<{ nonce: number; gasPrice: bigint }> {
  const usesRelayPrice = usesGaslessRPCInfo(networkMode, network);
  const nodePrice = client.getGasPrice();
  const [nonce, price, info] = await Promise.all([
    readNextNonce({ networkMode, network, address: owner }, client),
    // If the node reports no price, the relay's is enough.
    usesRelayPrice ? nodePrice.catch(() => 0n) : nodePrice,
    usesRelayPrice ? getGaslessRPCInfo(relay, networkMode, gaslessRPCChain(network)) : undefined,
  ]);
  const gasPrice = info ? calculateBscApprovalGasPrice(info, price, hint) : (price * 120n) / 100n;
  return { nonce, gasPrice };
}

type Approval = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  chainId: number;
  token: Address;
  spender: Address;
  amount: bigint;
  nonce: number;
  gasPrice: bigint;
  gas: bigint;
};

/** Undefined if no relay would accept the signed approval. */
export async function signApproval(
  account: LocalAccount,
  { networkMode, network, chainId, token, spender, amount, ...fees }: Approval,
): Promise<Hex | undefined> {
  assertOtherAssetsChainId(networkMode, network, chainId);
  const data = encodeFunctionData({
    abi: erc20Abi,
    functionName: "approve",
    args: [spender, amount],
  });
  const call = { type: "legacy", chainId, to: token, value: 0n, data, ...fees } as const;
  const signed = await account.signTransaction(call);
  return isSignedApproval(signed) ? signed : undefined;
}

export const readAllowance = (
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  { token, owner, spender }: Record<"token" | "owner" | "spender", string>,
): Promise<bigint> =>
  createEVMPublicClient(networkMode, network).readContract({
    address: token as Address,
    abi: erc20Abi,
    functionName: "allowance",
    args: [owner as Address, spender as Address],
  });
