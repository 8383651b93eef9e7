// Sends tokens through the v1 relay, which pays the chain's fee: the owner signs a request, and the relay sends it to
// the chain and keeps a flat fee in the token. Each nonce is valid only once, so a request moves the tokens at most
// once, no matter how often it's posted.
import { type Address, encodeFunctionData, erc20Abi, type Hex, maxUint256 } from "viem";
import { checkedEvmAddress, isEvmAddress } from "@/base/addresses/evmAddress";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { getConfiguredChainId } from "@/base/config/chainIds";
import type { NetworkMode } from "@/base/config/networkModes";
import { EVM_NETWORKS, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import {
  assertOtherAssetsChainId,
  readEVMChainId,
  requireOtherAssetsChainId,
} from "../../endpoints/chainGuards";
import { createEVMPublicClient, createEVMWalletClient } from "../../endpoints/evmClients";
import { createGaslessRelayClient } from "../../endpoints/serviceClients";
import { evmAccountOf } from "../../keys/evmAccount";
import { normalizePrivateKey } from "../privateKey";
import { sendEvmCall } from "./evmTransfers";
import { buildPermitPayload, type PermitPayload } from "./permit";

const REQUEST_SECONDS = 600;

/** Amounts are in base units of the token. */
export type GaslessRelaySupport = {
  supported: boolean;
  /** If false, the owner must first approve the token for the relay contract, in a separate transaction. */
  supportsPermit?: boolean;
  allowance?: string;
  relayContractAddress?: string;
  flatFee?: string;
  minimumAmount?: string;
  /** The token's symbol. */
  token?: string;
};

export type GaslessRelayRequest = {
  chainId: number;
  request: {
    from: string;
    to: string;
    tokenAddress: string;
    amount: string;
    /** As the relay returned it. */
    nonce: string | number;
    /** In Unix seconds. */
    deadline: number;
  };
  permit?: PermitPayload;
  signature: Hex;
};

const FORWARD_REQUEST = [
  { name: "from", type: "address" },
  { name: "to", type: "address" },
  { name: "tokenAddress", type: "address" },
  { name: "amount", type: "uint256" },
  { name: "nonce", type: "uint256" },
  { name: "deadline", type: "uint256" },
] as const;

/** If the relay can't be reached, the token counts as unsupported. */
export async function getGaslessTransactionSupported(
  networkMode: NetworkMode,
  about: { network: OtherAssetsNetwork; contractAddress: string; userAddress: string },
): Promise<GaslessRelaySupport> {
  const { network, contractAddress, userAddress } = about;
  const chainId = requireOtherAssetsChainId(networkMode, network);
  try {
    const { data } = await createGaslessRelayClient(networkMode).get(
      `/supported/${chainId}/${contractAddress}`,
      { params: { userAddress } },
    );
    return { ...fieldsOf(data), supported: fieldsOf(data).supported === true };
  } catch (error) {
    console.warn("Failed to check gasless transaction support, fallback to not supported", error);
    return { supported: false };
  }
}

async function readNonce(
  networkMode: NetworkMode,
  chainId: number,
  account: string,
): Promise<string | number> {
  const client = createGaslessRelayClient(networkMode);
  const { nonce } = fieldsOf((await client.get(`/nonce/${chainId}/${account}`)).data);
  if (!/^\d+$/.test(String(nonce))) throw new Error("The relay returned no valid nonce");
  return nonce as string | number;
}

/** Once a request has been carried out, this is higher than the request's nonce. */
export const getGaslessRelayNonce = async (
  networkMode: NetworkMode,
  { network, account }: { network: OtherAssetsNetwork; account: string },
): Promise<number> =>
  Number(await readNonce(networkMode, requireOtherAssetsChainId(networkMode, network), account));

const approvalOf = (contractAddress: string, relayAddress: string) => ({
  to: checkedEvmAddress(contractAddress),
  value: 0n,
  data: encodeFunctionData({
    abi: erc20Abi,
    functionName: "approve",
    args: [checkedEvmAddress(relayAddress), maxUint256],
  }),
});

type Approval = { network: OtherAssetsNetwork; contractAddress: string; relayAddress: string };

export async function getERC20ApproveEstimateGas(
  networkMode: NetworkMode,
  { network, contractAddress, relayAddress, account }: Approval & { account: string },
): Promise<{ gasWei: bigint }> {
  if (!isEvmAddress(relayAddress)) {
    throw new Error("getERC20ApproveEstimateGas: relayAddress is not a valid address");
  }
  const gasWei = await createEVMPublicClient(networkMode, network).estimateGas({
    account: account as Address,
    ...approvalOf(contractAddress, relayAddress),
  });
  return { gasWei };
}

/**
 * Lets the relay contract move the token, once for all transfers. Undefined if it's already allowed to. If an earlier
 * attempt has sent an approval (`knownTxHash`), this waits for it, and sends another only if the allowance is still too
 * low.
 */
export async function sendErc20GaslessApproval(
  networkMode: NetworkMode,
  {
    network,
    privateKey,
    contractAddress,
    relayAddress,
    requiredAllowance = 1n,
    knownTxHash,
    onBroadcast,
  }: Approval & {
    privateKey: string;
    requiredAllowance?: bigint;
    knownTxHash?: string;
    onBroadcast?: (hash: Hex) => void;
  },
): Promise<{ hash: Hex } | undefined> {
  const account = evmAccountOf(normalizePrivateKey(privateKey)).address;
  const client = createEVMPublicClient(networkMode, network);
  if (knownTxHash) {
    await client.waitForTransactionReceipt({ hash: knownTxHash as Hex }).catch((error: unknown) => {
      const text = messageOf(error);
      throw new Error(`Approval still pending (${knownTxHash}); please retry shortly. ${text}`, {
        cause: error,
      });
    });
  }
  const allowance = await client.readContract({
    address: contractAddress as Address,
    abi: erc20Abi,
    functionName: "allowance",
    args: [account, relayAddress as Address],
  });
  if (allowance > 0n && allowance >= requiredAllowance) return undefined;

  const estimate = () =>
    getERC20ApproveEstimateGas(networkMode, { network, contractAddress, relayAddress, account });
  const { gasWei } = await estimate().catch((error: unknown) => {
    console.warn("Gas pre-estimate of the approval failed:", error);
    return estimate();
  });
  const { hash } = await sendEvmCall(
    networkMode,
    { network, privateKey, estimatedGas: gasWei },
    approvalOf(contractAddress, relayAddress),
  );
  onBroadcast?.(hash);
  const { status } = await client.waitForTransactionReceipt({ hash });
  if (status !== "success") throw new Error(`Gasless approval failed (${hash})`);
  return { hash };
}

type GaslessTransfer = {
  network: OtherAssetsNetwork;
  privateKey: string;
  account: string;
  relayContractAddress: string;
  to: string;
  /** The recipient's amount plus the relay's flat fee. */
  amount: bigint;
  tokenContractAddress: string;
  supportsPermit: boolean;
};

/** Keep the request until the transfer is done. A second request could pay twice. */
export async function buildErc20GaslessRequest(
  networkMode: NetworkMode,
  transfer: GaslessTransfer,
): Promise<GaslessRelayRequest> {
  const { network, amount } = transfer;
  const from = checkedEvmAddress(transfer.account);
  const to = checkedEvmAddress(transfer.to);
  const relay = checkedEvmAddress(transfer.relayContractAddress);
  const token = checkedEvmAddress(transfer.tokenContractAddress);
  const wallet = createEVMWalletClient({
    networkMode,
    network,
    privateKey: normalizePrivateKey(transfer.privateKey),
  });
  const chainId = await readEVMChainId(networkMode, network, wallet);
  const nonce = await readNonce(networkMode, chainId, from);
  // By the chain's clock, since the chain's contracts check the deadline.
  const { timestamp } = await createEVMPublicClient(networkMode, network).getBlock();
  const deadline = Number(timestamp) + REQUEST_SECONDS;
  const permit = transfer.supportsPermit
    ? await buildPermitPayload(networkMode, network, wallet, token, from, relay, amount, deadline)
    : undefined;
  assertOtherAssetsChainId(networkMode, network, chainId);
  const signature = await wallet.signTypedData({
    domain: { name: "GaslessRelay", version: "1", chainId, verifyingContract: relay },
    types: { ForwardRequest: FORWARD_REQUEST },
    primaryType: "ForwardRequest",
    message: {
      from,
      to,
      tokenAddress: token,
      amount,
      nonce: BigInt(nonce),
      deadline: BigInt(deadline),
    },
  });
  const request = { from, to, tokenAddress: token, amount: String(amount), nonce, deadline };
  return { chainId, request, ...(permit && { permit }), signature };
}

export async function postErc20GaslessRequest(
  networkMode: NetworkMode,
  body: GaslessRelayRequest,
): Promise<{ hash: string }> {
  const { serverConfig } = useServerConfigStore.getState();
  const network = EVM_NETWORKS.find(
    (candidate) => getConfiguredChainId(serverConfig, networkMode, candidate) === body.chainId,
  );
  if (!network) throw new Error("UNSUPPORTED_CHAIN");
  assertOtherAssetsChainId(networkMode, network, body.chainId);
  const response = await createGaslessRelayClient(networkMode).post("/relay", body);
  const { success, txHash } = fieldsOf(response.data);
  if (success !== true || typeof txHash !== "string") {
    throw new HttpError("ERR_BAD_RESPONSE", "Failed to send gasless transaction", response);
  }
  return { hash: txHash };
}

export const sendErc20GaslessTransaction = async (
  networkMode: NetworkMode,
  transfer: GaslessTransfer,
): Promise<{ hash: string }> =>
  postErc20GaslessRequest(networkMode, await buildErc20GaslessRequest(networkMode, transfer));
