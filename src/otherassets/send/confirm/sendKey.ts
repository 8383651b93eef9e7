// Identifies a transfer by what the user entered, so that a second attempt is recognized as the same payment.
import type { PlannedTransfer } from "../../transfers/plannedTransfer";

const keyPartsOf = ({ networkMode, asset, contract, from, to, amount }: PlannedTransfer) => [
  networkMode,
  asset.network,
  asset.id,
  contract ?? "native",
  from,
  to,
  String(amount),
];

/**
 * Leaves out the fee, which may change between attempts. The order's ID distinguishes its payment from others of the
 * same amount.
 */
export const directSendKey = (transfer: PlannedTransfer, buyOrderId?: string): string =>
  [...keyPartsOf(transfer), "direct", ...(buyOrderId ? [buyOrderId] : [])].join("|");
