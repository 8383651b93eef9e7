// Checks, signs and saves a deposit that the swap relay brings to the chain. Whatever fails here, nothing has left the
// device.
import { whileCurrent } from "@/base/async/whileCurrent";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { normalizePrivateKey } from "@/otherassets/chains/privateKey";
import { readEVMChainId } from "@/otherassets/endpoints/chainGuards";
import { createEVMWalletClient } from "@/otherassets/endpoints/evmClients";
import { assertGaslessApprovalFresh, usesGaslessRPCInfo } from "@/otherassets/relays/gasData";
import {
  saveGaslessSubmission,
  type SubmissionKey,
} from "@/otherassets/relays/saved/submissionStore";
import {
  buildSignedSwapGaslessApprovals,
  readSwapGaslessAllowance,
} from "@/otherassets/relays/swap/evmSwapApprovals";
import {
  readTransferChainTimestamp,
  readTransferRelayNonce,
} from "@/otherassets/relays/transfer/forwardRequest";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import type { DepositAttachments } from "../relay/submitBody";
import {
  assertSwapGaslessDeadline,
  SWAP_GASLESS_FORWARD_REQUEST_TYPES,
  SWAP_GASLESS_PERMIT_TYPES,
  type SwapGaslessPayload,
  validateSwapGaslessPayload,
} from "./payload";
import { swapSubmissionOrigin, type SwapGaslessSavedSubmission } from "./savedSubmission";

export type SwapGaslessExecutionPhase =
  | "idle"
  | "checking_balance"
  | "approving"
  | "signing"
  | "submitting";

export type DepositToSign = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  order: SwapOrder;
  /** To be signed; while an approval is renewed, as the relay tells it now. */
  gasless: SwapGaslessDetail;
  /** What was signed before, while an approval is renewed. */
  saved?: SwapGaslessSavedSubmission;
  key: SubmissionKey<SwapGaslessSavedSubmission>;
  /** The relay's address for which the key was made. */
  origin: string;
  walletAddress: string;
  /** Of the account's record of that network, and of its key. */
  networkAccountAddress: string;
  privateKeyAddress: string;
  privateKey: string;
  tokenAddress: string;
  tokenDecimals: number;
  chainId: number;
};

export type DepositServices = {
  /** After every wait: throws when the run is no longer wanted. */
  demandCurrent: () => void;
  onPhase: (phase: SwapGaslessExecutionPhase) => void;
  /** In base units. */
  readBalance: () => Promise<bigint>;
};

export type SignedDeposit = { signature: string; attachments: DepositAttachments };

function demand(isSound: boolean, code: string): void {
  if (!isSound) throw new Error(code);
}

type Signing = Pick<DepositToSign, "networkMode" | "network" | "privateKey"> & {
  payload: SwapGaslessPayload;
};

/** The wallet that the payload names, on the chain that it names. */
async function signingWallet({ networkMode, network, privateKey, payload }: Signing) {
  const { domain, gasless, request } = payload;
  const wallet = createEVMWalletClient({
    networkMode,
    network,
    privateKey: normalizePrivateKey(privateKey),
  });
  const isIts = wallet.account.address.toLowerCase() === request.from.toLowerCase();
  demand(isIts, "GASLESS_REQUEST_INVALID");
  const chainId = await readEVMChainId(networkMode, network, wallet);
  demand(domain.chainId === chainId && gasless.chain_id === chainId, "GASLESS_REQUEST_INVALID");
  return wallet;
}

export async function signSwapGaslessPayload(signing: Signing): Promise<string> {
  const { domain, request } = signing.payload;
  return (await signingWallet(signing)).signTypedData({
    domain,
    types: SWAP_GASLESS_FORWARD_REQUEST_TYPES,
    primaryType: "ForwardRequest",
    message: request,
  });
}

export async function signSwapGaslessPermit(signing: Signing): Promise<string> {
  const { permit, domain } = signing.payload;
  if (!permit) throw new Error("GASLESS_REQUEST_INVALID");
  const wallet = await signingWallet(signing);
  demand(permit.domain.chainId === domain.chainId, "GASLESS_REQUEST_INVALID");
  return wallet.signTypedData({
    domain: permit.domain,
    types: SWAP_GASLESS_PERMIT_TYPES,
    primaryType: "Permit",
    message: permit.message,
  });
}

/** On Ethereum and BNB Smart Chain. */
export async function prepareEvmDeposit(
  deposit: DepositToSign,
  { demandCurrent, onPhase, readBalance }: DepositServices,
): Promise<SignedDeposit> {
  const { networkMode, network, privateKey, gasless, saved } = deposit;
  const place = { networkMode, network };
  const current = whileCurrent(demandCurrent);
  const chainTime = async () => BigInt(await current(readTransferChainTimestamp(place)));

  const payload = validateSwapGaslessPayload({
    ...deposit,
    expectedTokenDecimals: deposit.tokenDecimals,
    nowSeconds: await chainTime(),
    recoveringApproval: saved !== undefined,
  });
  const { request, domain, totalAmount, approvalSpender } = payload;
  const { verifyingContract } = domain;
  if (saved) {
    // Only a wallet's very first request waits for its approval.
    const nonce = await readTransferRelayNonce({ ...place, from: request.from, verifyingContract });
    demand(nonce === 0n && request.nonce === 0n, "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED");
  }
  onPhase("checking_balance");
  demandCurrent();
  demand((await current(readBalance())) >= totalAmount, "GASLESS_BALANCE_INSUFFICIENT");
  if (!approvalSpender) throw new Error("GASLESS_DETAIL_UNAVAILABLE");
  const allowance = await current(
    readSwapGaslessAllowance({
      ...place,
      owner: request.from,
      spender: approvalSpender,
      tokenAddress: request.tokenAddress,
    }),
  );
  const needsMore = allowance < totalAmount;
  const needsApprovals = needsMore && !payload.permit;
  const demandTime = async () =>
    assertSwapGaslessDeadline(request.deadline, await chainTime(), needsApprovals);

  await demandTime();
  const startedAt = performance.now();
  const signing = { ...place, privateKey, payload };
  const attachments: DepositAttachments = {};
  if (needsApprovals) {
    onPhase("approving");
    attachments.approvalTransactions = await current(
      buildSignedSwapGaslessApprovals(networkMode, network, privateKey, payload, allowance),
    );
  } else if (needsMore) {
    onPhase("signing");
    attachments.permitSignature = await current(signSwapGaslessPermit(signing));
  }
  onPhase("signing");
  demandCurrent();
  await demandTime();
  const signature = saved?.signature ?? (await signSwapGaslessPayload(signing));
  demandCurrent();
  await saveGaslessSubmission(deposit.key, { gasless, signature });
  await demandTime();
  if (needsApprovals && usesGaslessRPCInfo(networkMode, network)) {
    assertGaslessApprovalFresh(startedAt);
  }
  demandCurrent();
  onPhase("submitting");
  demand(swapSubmissionOrigin(networkMode) === deposit.origin, "GASLESS_REQUEST_INVALID");
  return { signature, attachments };
}

export async function prepareTronDeposit(
  deposit: DepositToSign,
  { demandCurrent, onPhase, readBalance }: DepositServices,
): Promise<SignedDeposit> {
  const tron = await import("@/otherassets/relays/swap/tronSwapPayload");
  const { networkMode, privateKey, gasless, saved } = deposit;
  const current = whileCurrent(demandCurrent);
  const nowSeconds = await current(tron.readTronSwapChainTimestamp(networkMode));
  const { order, walletAddress, tokenAddress, tokenDecimals, chainId } = deposit;
  const { from, relay, token, total } = tron.validateTronSwapGaslessPayload({
    networkMode,
    order: {
      ...order,
      deposit_address: order.deposit_address ?? "",
      amount_in: order.amount_in ?? null,
    },
    gasless,
    walletAddress,
    tokenAddress,
    tokenDecimals,
    chainId,
    nowSeconds,
  });
  onPhase("checking_balance");
  demand((await current(readBalance())) >= total, "GASLESS_BALANCE_INSUFFICIENT");
  const question = { networkMode, tokenAddress: token, owner: from, spender: relay };
  const allowance = await current(tron.readTronSwapGaslessAllowance(question));
  demand(allowance === 0n || allowance >= total, "GASLESS_REQUEST_INVALID");

  const attachments: DepositAttachments = {};
  if (allowance === 0n) {
    const { approval } = gasless;
    if (!approval) throw new Error("GASLESS_APPROVAL_REQUIRED");
    onPhase("approving");
    attachments.tronApproval = await current(
      tron.buildSignedTronSwapApproval({ networkMode, privateKey, approval }),
    );
  }
  onPhase("signing");
  const signature =
    saved?.signature ?? tron.signTronSwapGaslessPayload({ networkMode, privateKey, gasless });
  demandCurrent();
  await current(saveGaslessSubmission(deposit.key, { gasless, signature }));
  onPhase("submitting");
  return { signature, attachments };
}
