// One transfer as the user has set it up: a second try of it must be known as the same.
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

/** Its fee may change between two tries. An order's payment is no other one of the same amount. */
export const directSendKey = (transfer: PlannedTransfer, buyOrderId?: string): string =>
  [...keyPartsOf(transfer), "direct", ...(buyOrderId ? [buyOrderId] : [])].join("|");
