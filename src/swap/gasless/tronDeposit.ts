// Checks, signs, and saves a deposit on Tron.
import { createStepRunner } from "@/base/async/createStepRunner";
import * as tron from "@/otherassets/relays/swap/tronSwapPayload";
import type { DepositAttachments } from "../relay/submitBody";
import {
  assert,
  type DepositToSign,
  readTokenBalance,
  type SignedDeposit,
  type SigningCallbacks,
} from "./depositToSign";
import { saveSwapSubmission } from "./savedSubmission";

export async function signTronGaslessDeposit(
  deposit: DepositToSign,
  { assertCurrent, onPhase }: SigningCallbacks,
): Promise<SignedDeposit> {
  const { networkMode, privateKey, gasless, saved } = deposit;
  const runStep = createStepRunner(assertCurrent);
  const nowSeconds = await runStep(tron.readTronSwapChainTimestamp(networkMode));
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
  assert((await runStep(readTokenBalance(deposit))) >= total, "GASLESS_BALANCE_INSUFFICIENT");
  const allowanceParams = { networkMode, tokenAddress: token, owner: from, spender: relay };
  const allowance = await runStep(tron.readTronSwapGaslessAllowance(allowanceParams));
  assert(allowance === 0n || allowance >= total, "GASLESS_REQUEST_INVALID");

  const attachments: DepositAttachments = {};
  if (allowance === 0n) {
    const { approval } = gasless;
    if (!approval) throw new Error("GASLESS_APPROVAL_REQUIRED");
    // The approval hasn't been checked yet if the relay said that none is required.
    const { spender_address: spender, contract_address: contract } = approval;
    assert(spender === relay && contract === token, "GASLESS_REQUEST_INVALID");
    onPhase("approving");
    attachments.tronApproval = await runStep(
      tron.buildSignedTronSwapApproval({ networkMode, privateKey, approval }),
    );
  }
  onPhase("signing");
  const signature =
    saved?.signature ?? tron.signTronSwapGaslessPayload({ networkMode, privateKey, gasless });
  assertCurrent();
  await runStep(saveSwapSubmission(deposit.key, { gasless, signature }));
  onPhase("submitting");
  return { signature, attachments };
}
