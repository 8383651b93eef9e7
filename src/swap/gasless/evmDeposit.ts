// Checks, signs, and saves a deposit on Ethereum or BNB Smart Chain.
import { createStepRunner } from "@/base/async/createStepRunner";
import { normalizePrivateKey } from "@/otherassets/chains/privateKey";
import { readEVMChainId } from "@/otherassets/endpoints/chainGuards";
import { createEVMWalletClient } from "@/otherassets/endpoints/evmClients";
import { assertGaslessApprovalFresh, usesGaslessRPCInfo } from "@/otherassets/relays/gasData";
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
  assert,
  type DepositToSign,
  readTokenBalance,
  type SignedDeposit,
  type SigningCallbacks,
} from "./depositToSign";
import {
  assertSwapGaslessDeadline,
  SWAP_GASLESS_FORWARD_REQUEST_TYPES,
  SWAP_GASLESS_PERMIT_TYPES,
  type SwapGaslessPayload,
  validateSwapGaslessPayload,
} from "./payload";
import { saveSwapSubmission, swapSubmissionOrigin } from "./savedSubmission";

/**
 * Checks the relay's request against the key, the node and the chain, then signs it for the relay
 * to send. signEvmGaslessDeposit sets the order: balance, allowance, an approval or permit if the
 * allowance falls short, the forward request, and saving. Both typed-data signatures go through
 * signingWallet, so neither is made for a foreign key or another chain. Whatever fails here throws
 * before the caller submits.
 */
type Signing = Pick<DepositToSign, "networkMode" | "network" | "privateKey"> & {
  payload: SwapGaslessPayload;
};

/** Throws unless the private key and the node's chain match the payload. */
async function signingWallet({ networkMode, network, privateKey, payload }: Signing) {
  const { domain, gasless, request } = payload;
  const wallet = createEVMWalletClient({
    networkMode,
    network,
    privateKey: normalizePrivateKey(privateKey),
  });
  // The same address may be written with or without checksum capitals, so the case is ignored.
  const isFromWallet = wallet.account.address.toLowerCase() === request.from.toLowerCase();
  assert(isFromWallet, "GASLESS_REQUEST_INVALID");
  // The chain ID is asked of the node itself. If it reports 56 and the payload is for chain 1,
  // nothing is signed.
  const chainId = await readEVMChainId(networkMode, network, wallet);
  assert(domain.chainId === chainId && gasless.chain_id === chainId, "GASLESS_REQUEST_INVALID");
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
  // signingWallet only checked the forward request's domain. The permit has its own, which is tied
  // to the checked one here.
  assert(permit.domain.chainId === domain.chainId, "GASLESS_REQUEST_INVALID");
  return wallet.signTypedData({
    domain: permit.domain,
    types: SWAP_GASLESS_PERMIT_TYPES,
    primaryType: "Permit",
    message: permit.message,
  });
}

export async function signEvmGaslessDeposit(
  deposit: DepositToSign,
  { assertCurrent, onPhase }: SigningCallbacks,
): Promise<SignedDeposit> {
  const { networkMode, network, privateKey, gasless, saved } = deposit;
  const place = { networkMode, network };
  const runStep = createStepRunner(assertCurrent);
  // Deadlines are measured by the chain's clock, read anew on each call, so a wrong clock on the
  // device doesn't matter.
  const chainTime = async () => BigInt(await runStep(readTransferChainTimestamp(place)));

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
    // An approval can only be signed again for a wallet's first request, so the nonce has to be 0.
    const nonce = await readTransferRelayNonce({ ...place, from: request.from, verifyingContract });
    assert(nonce === 0n && request.nonce === 0n, "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED");
  }
  onPhase("checking_balance");
  assertCurrent();
  assert((await runStep(readTokenBalance(deposit))) >= totalAmount, "GASLESS_BALANCE_INSUFFICIENT");
  if (!approvalSpender) throw new Error("GASLESS_DETAIL_UNAVAILABLE");
  const allowance = await runStep(
    readSwapGaslessAllowance({
      ...place,
      owner: request.from,
      spender: approvalSpender,
      tokenAddress: request.tokenAddress,
    }),
  );
  // With a total of 10,000,000 base units, an allowance of 10,000,000 needs nothing more. With
  // 4,000,000, the permit is signed if the payload has one, and approval transactions otherwise.
  const needsMore = allowance < totalAmount;
  const needsApprovals = needsMore && !payload.permit;
  // Repeated after signing and after saving, because each wait uses up some of a fixed deadline.
  const assertTimeLeft = async () =>
    assertSwapGaslessDeadline(request.deadline, await chainTime(), needsApprovals);

  await assertTimeLeft();
  // Taken before the approvals are built, so that their age includes the time for signing and
  // saving.
  const startedAt = performance.now();
  const signing = { ...place, privateKey, payload };
  const attachments: DepositAttachments = {};
  if (needsApprovals) {
    onPhase("approving");
    attachments.approvalTransactions = await runStep(
      buildSignedSwapGaslessApprovals(networkMode, network, privateKey, payload, allowance),
    );
  } else if (needsMore) {
    onPhase("signing");
    attachments.permitSignature = await runStep(signSwapGaslessPermit(signing));
  }
  onPhase("signing");
  assertCurrent();
  await assertTimeLeft();
  // A renewal keeps the signature of the first request; only the approval or permit above is
  // signed again.
  const signature = saved?.signature ?? (await signSwapGaslessPayload(signing));
  assertCurrent();
  // Saved before the request leaves, because a later renewal of the approval has to read back this
  // request and its signature.
  await saveSwapSubmission(deposit.key, { gasless, signature });
  await assertTimeLeft();
  if (needsApprovals && usesGaslessRPCInfo(networkMode, network)) {
    assertGaslessApprovalFresh(startedAt);
  }
  assertCurrent();
  onPhase("submitting");
  // The key belongs to one relay URL. If the configured one changed during the run, the record
  // just saved wouldn't fit the relay that gets the deposit.
  assert(swapSubmissionOrigin(networkMode) === deposit.origin, "GASLESS_REQUEST_INVALID");
  return { signature, attachments };
}
