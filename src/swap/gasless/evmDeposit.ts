// Checks, signs and saves a deposit on Ethereum or BNB Smart Chain.
import { whileCurrent } from "@/base/async/whileCurrent";
import { normalizePrivateKey } from "@/otherassets/chains/privateKey";
import { readEVMChainId } from "@/otherassets/endpoints/chainGuards";
import { createEVMWalletClient } from "@/otherassets/endpoints/evmClients";
import { assertGaslessApprovalFresh, usesGaslessRPCInfo } from "@/otherassets/relays/gasData";
import { saveGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import {
  buildSignedSwapGaslessApprovals,
  readSwapGaslessAllowance,
} from "@/otherassets/relays/swap/evmSwapApprovals";
import {
  readTransferChainTimestamp,
  readTransferRelayNonce,
} from "@/otherassets/relays/transfer/forwardRequest";
import { evmAddressOfKey } from "../relay/requestSigning";
import type { DepositAttachments } from "../relay/submitBody";
import {
  demand,
  type DepositToSign,
  readTokenBalance,
  type SignedDeposit,
  type SigningWatch,
} from "./depositToSign";
import {
  assertSwapGaslessDeadline,
  SWAP_GASLESS_FORWARD_REQUEST_TYPES,
  SWAP_GASLESS_PERMIT_TYPES,
  type SwapGaslessPayload,
  validateSwapGaslessPayload,
} from "./payload";
import { swapSubmissionOrigin } from "./savedSubmission";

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

export async function prepareEvmDeposit(
  deposit: DepositToSign,
  { demandCurrent, onPhase }: SigningWatch,
): Promise<SignedDeposit> {
  const { networkMode, network, privateKey, gasless, saved } = deposit;
  const place = { networkMode, network };
  const current = whileCurrent(demandCurrent);
  const chainTime = async () => BigInt(await current(readTransferChainTimestamp(place)));

  const payload = validateSwapGaslessPayload({
    ...deposit,
    networkAccountAddress: deposit.networkAccount.address,
    privateKeyAddress: evmAddressOfKey(privateKey),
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
  demand((await current(readTokenBalance(deposit))) >= totalAmount, "GASLESS_BALANCE_INSUFFICIENT");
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
