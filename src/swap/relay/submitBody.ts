/*
 * Turns a signature and its optional attachments into the request body for a gasless deposit, or
 * throws if they don't fit together. Conflicts between attachments are checked before the form of
 * each one. Lists and objects are copied, so later changes to the caller's input don't reach the
 * body.
 */
import { isSignedApproval } from "@/otherassets/relays/isSignedApproval";
import { SwapGaslessValidationError } from "@/otherassets/relays/swap/SwapGaslessValidationError";

const MAX_APPROVALS = 2;

type SignedTronApproval = { tx_id: string; raw_data_hex: string; signature: string };

/** What else the user has signed so that the deposit can be moved. At most one of the three can be sent. */
export type DepositAttachments = {
  /** Signed transactions, in the order to send them. */
  approvalTransactions?: readonly string[];
  tronApproval?: SignedTronApproval;
  permitSignature?: string;
};

export type SwapGaslessSubmitBody = { signature: string } & (
  | { approval_transactions?: string[] }
  | { tron_approval: SignedTronApproval }
  | { permit_signature: string }
);

export function buildSwapGaslessSubmitBody(
  signature: string,
  { approvalTransactions = [], tronApproval, permitSignature }: DepositAttachments = {},
): SwapGaslessSubmitBody {
  const assert = (condition: boolean) => {
    if (!condition) throw new SwapGaslessValidationError("GASLESS_REQUEST_INVALID");
  };
  const hasApprovals = approvalTransactions.length > 0;
  assert(!(hasApprovals && tronApproval));
  if (permitSignature !== undefined) {
    // 130 hex digits are 65 bytes, the length of an Ethereum signature made of r, s and v.
    assert(!hasApprovals && !tronApproval && /^0x[0-9a-f]{130}$/i.test(permitSignature));
    return { signature, permit_signature: permitSignature };
  }
  assert(approvalTransactions.length <= MAX_APPROVALS);
  // `every` is true for an empty list, so a deposit without approvals passes too.
  assert(approvalTransactions.every(isSignedApproval));
  if (tronApproval) {
    const { tx_id, raw_data_hex, signature: signed } = tronApproval;
    assert(!!tx_id && !!raw_data_hex && !!signed);
    return { signature, tron_approval: { ...tronApproval } };
  }
  // With no approvals the field is left out, not sent as an empty list.
  return hasApprovals
    ? { signature, approval_transactions: [...approvalTransactions] }
    : { signature };
}
