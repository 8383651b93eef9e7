/*
 * Builds the list of assets to choose from out of two queries, the account's status for KELV and
 * the token list for the rest. A third query fetches details of the chosen token, whose figures
 * then replace those from the list. KELV and tokens are brought to one shape, so the form needs no
 * separate handling of their balances.
 */
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { hasFailed } from "@/base/query/useApiState";
import type { DAZAccount } from "@/user/accounts/account";
import { useDAZUserStatus } from "../../accounts/accountQueries";
import { accountParams } from "../../node/dazAccount";
import type { SplitAsset } from "../../payment/outputs/useUtxoSplitJobStore";
import type { NvtItem } from "../../tokens/tokenClient";
import { useNVTDetail, useNVTList } from "../../tokens/tokenQueries";
import { KELV_SPLIT_IDENTIFIER, KELV_SPLIT_UNIT_SCALE } from "../split/splitPlan";

/** An asset that can be split. Amounts are in sub-units. */
export type UtxoSplitOption = {
  asset: SplitAsset;
  identifier: string;
  symbol: string;
  name: string;
  unitScale: number;
  totalBalance: DecimalInput;
  txMaxSpendable: DecimalInput;
  /**
   * May be missing; the form then can't start a split.
   */
  totalNumOfUTXO?: number;
};

/**
 * A missing, zero or non-numeric unit scale becomes 1, which avoids dividing by zero later. A
 * token without a symbol shows its name.
 */
const optionOf = ({ identifier, symbol = "", name = "", unitScale, ...item }: NvtItem) =>
  ({
    asset: "nvt",
    identifier,
    symbol: symbol || name,
    name,
    unitScale: Number(unitScale ?? 0) || 1,
    totalBalance: item.totalBalance,
    txMaxSpendable: item.txMaxSpendable,
    totalNumOfUTXO: item.totalNumOfUTXO,
  }) satisfies UtxoSplitOption;

/** Everything that the account can spend. `selected` has the node's latest figures. */
export function useSplitOptions(account: DAZAccount, selectedId: string | undefined) {
  const kelvStatus = useDAZUserStatus(accountParams(account));
  const status = kelvStatus.data;
  const list = useNVTList();
  const isToken = selectedId !== undefined && selectedId !== KELV_SPLIT_IDENTIFIER;
  const { data: detail } = useNVTDetail(selectedId ?? "", isToken);

  const kelv: UtxoSplitOption | undefined = status && {
    asset: "kelv",
    identifier: KELV_SPLIT_IDENTIFIER,
    symbol: "KELV",
    name: "Norvane",
    unitScale: KELV_SPLIT_UNIT_SCALE,
    totalBalance: status.totalBalance,
    txMaxSpendable: status.txMaxSpendable,
    totalNumOfUTXO: status.totalNumOfUTXO,
  };
  const tokens = (list.data?.NVTs ?? []).map(optionOf);
  // KELV comes first. An asset with a balance but nothing spendable is left out.
  const options = [...(kelv ? [kelv] : []), ...tokens].filter((option) =>
    bn(option.txMaxSpendable).gt(0),
  );
  const listed = options.find(({ identifier }) => identifier === selectedId);
  // The identifiers are compared so that details of a previously chosen token aren't shown for the
  // new one. Until they match, the figures from the list are used.
  const selected = listed && detail && detail.identifier === selectedId ? optionOf(detail) : listed;
  // One failed query is enough. It lets the screen tell an unknown balance from an empty one, and
  // it ends the loading state.
  const isUnknown = hasFailed(kelvStatus) || hasFailed(list);
  return {
    options,
    selected,
    isLoading: !isUnknown && (kelvStatus.isLoading || list.isLoading),
    hasFailed: isUnknown,
  };
}
