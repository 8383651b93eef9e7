// User tokens ("NVTs") are on the main chain. The wallet reads and moves them only through the node.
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
    /** "hidden", "public", or "unlimited". */
    privacyType: text,
    /** Balances are in sub-units. */
    totalBalance: subUnits,
    availableBalance: subUnits,
    pendingBalance: subUnits,
    /** The most that one transaction can spend now. */
    txMaxSpendable: subUnits,
    /** The account can mint more of the token. */
    hasAvailableRootToken: flag,
    totalNumOfUTXO: number,
  },
);
/** A token, with the account's balances of it. */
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

/** Undefined if the node doesn't know the token. */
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

/** The unspent outputs of one token, smallest first. Fails with `NO_SUCH_METHOD` if the node can't list them. */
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
