// Signs the approvals for a swap deposit whose fee is paid in the token. The swap relay broadcasts them.
import { maxUint256, type Address, type Hex } from "viem";
import { isEvmAddress, isSameAddress, withEvmChecksum } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { readEVMChainId, requireOtherAssetsChainId } from "../../endpoints/chainGuards";
import { createEVMPublicClient } from "../../endpoints/evmClients";
import { evmAccountOf } from "../../keys/evmAccount";
import { readAllowance, readApprovalTerms, signApproval } from "../evmApprovals";
import { SwapGaslessValidationError } from "./SwapGaslessValidationError";

const ETHEREUM_CHAINS = [1, 11_155_111];
const CHAINS = [...ETHEREUM_CHAINS, 56, 97];

const invalid = () => new SwapGaslessValidationError("GASLESS_REQUEST_INVALID");

/** "zero" revokes the allowance, and "max" makes it unlimited. */
type Approval = "zero" | "max";

/** On Ethereum, some tokens require an allowance to be reset to zero before it can be changed. */
export function planSwapGaslessApprovals(
  chainId: number,
  allowance: bigint,
  requiredAllowance: bigint,
): Approval[] {
  if (requiredAllowance <= 0n || !CHAINS.includes(chainId)) throw invalid();
  if (allowance >= requiredAllowance) return [];
  return allowance > 0n && ETHEREUM_CHAINS.includes(chainId) ? ["zero", "max"] : ["max"];
}

export const readSwapGaslessAllowance = ({
  networkMode,
  network,
  owner,
  spender,
  tokenAddress,
}: {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  owner: string;
  spender: string;
  tokenAddress: string;
}): Promise<bigint> => readAllowance(networkMode, network, { token: tokenAddress, owner, spender });

/** The fields of a validated deposit that are used here. */
type SwapGaslessPayload = {
  gasless: {
    chain_id?: number;
    token_address?: string;
    /** The minimum gas price that the relay asks for, in wei. */
    approval_gas_price?: string;
  };
  domain: { chainId: number };
  request: { from: string; tokenAddress: string };
  /** In base units, including the fee. */
  totalAmount: bigint;
  approvalSpender?: string;
  approvalGasLimit?: bigint;
};

/** In the order in which they must be broadcast. Empty if the allowance is sufficient. */
export async function buildSignedSwapGaslessApprovals(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  privateKey: string,
  payload: SwapGaslessPayload,
  allowance: bigint,
): Promise<Hex[]> {
  const { gasless, domain, request, totalAmount, approvalSpender, approvalGasLimit } = payload;
  const chainId = requireOtherAssetsChainId(networkMode, network);
  const token = gasless.token_address ?? "";
  const isValid =
    gasless.chain_id === chainId &&
    domain.chainId === chainId &&
    isEvmAddress(token) &&
    isSameAddress(token, request.tokenAddress);
  if (!isValid) throw invalid();
  const plan = planSwapGaslessApprovals(chainId, allowance, totalAmount);
  if (plan.length === 0) return [];
  if (!approvalSpender || !approvalGasLimit) {
    throw new SwapGaslessValidationError("GASLESS_DETAIL_UNAVAILABLE");
  }
  const key = privateKey.startsWith("0x") ? privateKey : `0x${privateKey}`;
  const account = evmAccountOf(key as Hex);
  if (!isSameAddress(account.address, request.from)) throw invalid();

  const client = createEVMPublicClient(networkMode, network);
  const access = { networkMode, network, client };
  const { approval_gas_price: hint } = gasless;
  const [{ nonce, gasPrice }] = await Promise.all([
    readApprovalTerms({ relay: "swap", ...access, owner: account.address, hint }),
    readEVMChainId(networkMode, network, client),
  ]);
  if (gasPrice <= 0n) throw invalid();
  const approvals: Hex[] = [];
  for (const [index, step] of plan.entries()) {
    const approval = await signApproval(account, {
      networkMode,
      network,
      chainId,
      token: withEvmChecksum(token) as Address,
      spender: approvalSpender as Address,
      amount: step === "max" ? maxUint256 : 0n,
      nonce: nonce + index,
      gasPrice,
      gas: approvalGasLimit,
    });
    if (!approval) throw invalid();
    approvals.push(approval);
  }
  return approvals;
}
