// Checks, signs and saves a deposit on Tron.
import { whileCurrent } from "@/base/async/whileCurrent";
import { saveGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import * as tron from "@/otherassets/relays/swap/tronSwapPayload";
import type { DepositAttachments } from "../relay/submitBody";
import {
  demand,
  type DepositToSign,
  readTokenBalance,
  type SignedDeposit,
  type SigningWatch,
} from "./depositToSign";

export async function prepareTronDeposit(
  deposit: DepositToSign,
  { demandCurrent, onPhase }: SigningWatch,
): Promise<SignedDeposit> {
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
  demand((await current(readTokenBalance(deposit))) >= total, "GASLESS_BALANCE_INSUFFICIENT");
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
