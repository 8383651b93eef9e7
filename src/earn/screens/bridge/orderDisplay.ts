import { truncateWalletAddress } from "@/base/addresses/addresses";
import type { LineIconName } from "@/ui/icons/LineIcon";
import type { Translate } from "@/i18n/keys";
import { type BridgeDirection, type BridgeOrderRecord, isExpired } from "../../bridge/order";

const AMBER = "#F5A623";
const BLUE = "#4A90E2";
const GREEN = "#27AE60";
const RED = "#E74C3C";
const GRAY = "#AFAFAF";

const STATUS = {
  pending: [AMBER, "clock"],
  locked: [BLUE, "lock"],
  minted: [BLUE, "check"],
  burning: [BLUE, "swap"],
  released: [BLUE, "arrowRight"],
  complete: [GREEN, "checkCircle"],
  refunded: [RED, "refresh"],
  terminated: [RED, "closeCircle"],
  failed: [RED, "alertCircle"],
} as const satisfies Record<string, readonly [string, LineIconName]>;
type Status = keyof typeof STATUS;

const isKnown = (status: string): status is Status => Object.hasOwn(STATUS, status);

/** `isPending`: the order's payment or refund has no outcome yet. */
export function statusDisplay(t: Translate, order: BridgeOrderRecord, isPending: boolean) {
  const { status } = order;
  const [color, icon] = isKnown(status) ? STATUS[status] : [GRAY, "clock" as const];
  const text = isKnown(status) ? t(`tradeAndEarn:bridge.v2.statusLabels.${status}`) : status;
  return { color, icon, text: isExpired(order, isPending) ? t("wallet:swap.expired") : text };
}

export const directionText = (direction: BridgeDirection): string =>
  direction === "KELV_TO_WKELV" ? "KELV → WKELV" : "WKELV → KELV";

/** The symbol of what the user pays. */
export const sourceSymbol = (direction: BridgeDirection): string =>
  direction === "KELV_TO_WKELV" ? "KELV" : "WKELV";

export const shorten = (text: string): string => truncateWalletAddress(text, 8, 8, "…", 20);
