// User tokens ("NVT") live on the main chain; only the node sees and moves them.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  count,
  decimalText,
  nonEmptyText,
  flag,
  nullableListOf,
  number,
  record,
  subUnits,
  text,
  strictListOf,
  type Infer,
} from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import type { AccountParams } from "../node/dazAccount";
import { KELV_METHODS } from "../node/methods";
import { callNode } from "../node/nodeClient";

const nvtItemSchema = record(
  { identifier: nonEmptyText },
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
export type NvtItem = Infer<typeof nvtItemSchema>;

const nvtListSchema = record({ NVTs: nullableListOf(nvtItemSchema) });

export const getNVTList = async (
  params: AccountParams,
  networkMode?: NetworkMode,
): Promise<{ NVTs: NvtItem[] }> =>
  parseResponse(
    nvtListSchema,
    await callNode(KELV_METHODS.kelvsnp_nvt, { ...params, minConfirmations: 0 }, networkMode),
  );

/** Nothing for a token that the node doesn't know. */
export async function getNVTView(
  params: AccountParams & { identifier: string },
  networkMode?: NetworkMode,
): Promise<NvtItem | undefined> {
  const answer = await callNode(
    KELV_METHODS.kelvsnp_nvtView,
    { ...params, minConfirmations: 0 },
    networkMode,
  );
  const isKnown = !!(answer as { identifier?: unknown } | null | undefined)?.identifier;
  return isKnown ? parseResponse(nvtItemSchema, answer) : undefined;
}

const utxoListSchema = record({
  utxos: strictListOf(
    record({
      txid: nonEmptyText,
      index: count,
      serialNumber: nonEmptyText,
      nvt: record({ identifier: nonEmptyText, amount: subUnits }),
    }),
  ),
});
export type NvtUtxo = Infer<typeof utxoListSchema>["utxos"][number];

type UtxoListParams = AccountParams & { identifier: string; offset: number; limit: number };

/** The unspent outputs of one token, the smallest first. Fails with `NO_SUCH_METHOD` where the node has no such list. */
export const searchNVTUtxos = async (
  { identifier, ...params }: UtxoListParams,
  networkMode?: NetworkMode,
): Promise<NvtUtxo[]> => {
  const filter = { utxoType: "nvt", nvtIdentifier: identifier };
  const answer = await callNode(
    KELV_METHODS.kelvsnp_searchUTXOs,
    { ...params, orderBy: "amount", reversed: false, filter },
    networkMode,
  );
  return parseResponse(utxoListSchema, answer).utxos;
};
