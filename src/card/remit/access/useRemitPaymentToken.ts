import { bn } from "@/base/amounts/decimal";
import { tokenAmount } from "@/chain/tokens/tokenAmount";
import { useIsNVTOff, useNVTDetail } from "@/chain/tokens/tokenQueries";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { useToviIdentifier } from "../../client/useToviIdentifier";
import { useRemitQueryScope } from "./remitQueries";

/** The token that pays for remittances, as held by the current account. */
export function useRemitPaymentToken(isWanted = true) {
  const { credentialed } = useRemitQueryScope();
  const identifier = useToviIdentifier(credentialed);
  const query = useNVTDetail(identifier, credentialed && isWanted);
  const isOff = useIsNVTOff();
  const item = query.data ?? undefined;
  const unitScale = bn(item?.unitScale).gt(0) ? item!.unitScale! : "1";
  const hasNone = query.data === null || isOff;
  const hasFailed = !hasNone && hasLoadFailed(query);
  return {
    identifier,
    item,
    unitScale,
    /** In tokens. */
    balance: tokenAmount(item?.totalBalance, unitScale).toFixed(),
    spendable: tokenAmount(item?.txMaxSpendable, unitScale).toFixed(),
    /**
     * The account can't hold tokens, the app doesn't offer them, or the node doesn't know this one. There's nothing to
     * wait for.
     */
    hasNone,
    hasFailed,
    isLoading: item === undefined && !hasNone && !hasFailed,
    retry: () => void query.refetch(),
  };
}

export type RemitPaymentToken = ReturnType<typeof useRemitPaymentToken>;
