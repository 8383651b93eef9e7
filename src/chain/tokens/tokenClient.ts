// User tokens ("NVT") live on the main chain; only the node sees and moves them.
import {
  decimalText,
  filledText,
  flag,
  listOrNull,
  number,
  record,
  subUnits,
  text,
  type ReadBy,
} from "@/app/base/answers/readers";
import { readAnswer } from "@/app/base/answers/readAnswer";
import type { NetworkMode } from "@/app/base/config/networkModes";
import type { AccountParams } from "../node/dazAccount";
import { KELV_METHODS } from "../node/methods";
import { callNode } from "../node/nodeClient";

const nvtItem = record(
  { identifier: filledText },
  {
    name: text,
    symbol: text,
    baseUnitName: text,
    subUnitName: text,
    /** Sub-units in one token. */
    unitScale: decimalText,
    /** "hidden", "public" or "unlimited". */
    privacyType: text,
    /** Balances in sub-units. */
    totalBalance: subUnits,
    availableBalance: subUnits,
    pendingBalance: subUnits,
    /** The most that one transaction can spend now. */
    txMaxSpendable: subUnits,
    /** The account can mint more of it. */
    hasAvailableRootToken: flag,
    totalNumOfUTXO: number,
  },
);
/** A token as the account holds it. */
export type NvtItem = ReadBy<typeof nvtItem>;

const nvtList = record({ NVTs: listOrNull(nvtItem) });

export const getNVTList = async (
  params: AccountParams,
  networkMode?: NetworkMode,
): Promise<{ NVTs: NvtItem[] }> =>
  readAnswer(
    nvtList,
    await callNode(KELV_METHODS.kelvsnp_nvt, { ...params, minConfirmations: 0 }, networkMode),
  );
