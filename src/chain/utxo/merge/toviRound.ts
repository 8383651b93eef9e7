// One transaction that merges outputs of a user token. A sponsor pays its network fee. Without the sponsor's consent
// nothing is signed, so merging never costs the user anything.
import type { DAZAccount } from "@/user/accounts/account";
import { accountParams } from "../../node/dazAccount";
import { NODE_ERROR } from "../../node/methods";
import { paymentSteps } from "../../payment/kelvPayment";
import type { PaymentStep } from "../../payment/makeSignSend";
import { sendToSelf } from "../../payment/outputs/sendToSelf";
import { makeNVTTransfer, type UnsignedTokenTransaction } from "../../tokens/tokenTransactions";
import type { MergeRound } from "./outpointPlan";

/** How much the account sends itself if the node picks the outputs. */
const TOVI_CONSOLIDATION_AMOUNT_SUB_UNIT = "1";

type ConsolidationStage = "check" | "make" | "sign" | "send";
const STEPS = ["make", "sign", "send"] as const;

export class ConsolidationStageError extends Error {
  override readonly name = "ConsolidationStageError";

  constructor(
    readonly stage: ConsolidationStage,
    override readonly cause: unknown,
  ) {
    const reason = cause instanceof Error && cause.message ? `: ${cause.message}` : "";
    super(`Tovi consolidation ${stage} failed${reason}`);
  }
}

/** An error that already has a stage keeps it. */
export const stageError = (stage: ConsolidationStage, error: unknown): ConsolidationStageError =>
  error instanceof ConsolidationStageError ? error : new ConsolidationStageError(stage, error);

const SNP_PERSISTENT_ERROR_CODES: readonly unknown[] = [
  NODE_ERROR.FINAL_REFUSAL,
  NODE_ERROR.SPONSOR_LACKS_KELV,
  NODE_ERROR.INVALID_PARAMS,
];

/** The node refused for a reason that won't change on a retry. */
export function isPersistentSnpError(error: unknown): boolean {
  const cause = error instanceof ConsolidationStageError ? error.cause : error;
  return SNP_PERSISTENT_ERROR_CODES.includes((cause as { code?: unknown } | undefined)?.code);
}

/** Returns the txid. Without `round`, the node picks the outputs. */
export async function consolidateToviRound(
  account: DAZAccount,
  identifier: string,
  consolidateTargetCount: number,
  round?: MergeRound,
): Promise<string> {
  const { shortAddress = "" } = account;
  const amount = round?.amountSubUnit ?? TOVI_CONSOLIDATION_AMOUNT_SUB_UNIT;
  const params = {
    ...accountParams(account),
    changeAddress: shortAddress,
    identifier,
    recipients: [{ amount, recipient: shortAddress }],
    utxoPolicy: { mode: "consolidate", consolidateTargetCount },
    utxos: round?.inputs.map(({ txid, amount: value, serialNumber }) => ({
      txid,
      value,
      serialNumber,
    })),
  };
  let stage: ConsolidationStage = "make";
  try {
    const steps = paymentSteps<UnsignedTokenTransaction>(account, async (networkMode) => {
      const made = await makeNVTTransfer(params, networkMode);
      if (round && made.inputPrivacyLevel.length < round.inputs.length) {
        throw new Error("returned fewer inputs than named");
      }
      if (!made.sponsorBinding) throw new Error("returned no sponsorBinding");
      return made;
    });
    const callbacks = { onStep: (step: PaymentStep) => (stage = STEPS[step]) };
    return await sendToSelf({ owner: shortAddress, token: identifier }, steps, { callbacks });
  } catch (error) {
    throw stageError(stage, error);
  }
}
