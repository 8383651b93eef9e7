// Decides whether a user token needs merging, based on what the node says about it.
import { bn } from "@/base/amounts/decimal";
import { NVT_UTXO_TARGET_COUNT } from "../../node/methods";
import type { NvtItem } from "../../tokens/tokenClient";

/**
 * How many checks in a row must agree before outputs are merged, or split further. The first one may see an old state.
 */
export const CONSOLIDATION_CONFIRM_POLLS = 2;

type Item = Pick<NvtItem, "totalNumOfUTXO" | "availableBalance" | "pendingBalance">;

const hasTooMany = ({ totalNumOfUTXO = 0 }: Item): boolean =>
  totalNumOfUTXO > NVT_UTXO_TARGET_COUNT;

const isPending = ({ pendingBalance }: Item): boolean => bn(pendingBalance).gt(0);

export const toviNeedsConsolidation = (item: Item | undefined): boolean =>
  !!item && hasTooMany(item) && bn(item.availableBalance).gt(0);

/** "pending": outputs of the last merge, or of a payment, aren't confirmed yet. Merging has to wait for them. */
export const toviConsolidationHold = (item: Item | undefined): "pending" | "none" =>
  !item || isPending(item) ? "pending" : "none";

/** `recent`: the last merge that this app sent was for this token. */
export const toviMergeUnfinished = (item: Item, recent: boolean): boolean =>
  item.totalNumOfUTXO !== undefined && (hasTooMany(item) || (recent && isPending(item)));
