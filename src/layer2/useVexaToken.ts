import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { findVexaTokenBalance, getVexaTokenContract } from "./vexaAssets";
import type { useVexaTokenBalancesQuery } from "./vexaQueries";

/** A token of the layer-2 chain: where it lives, and how much of it there is. */
export function useVexaToken(
  { data, isError, errorUpdateCount }: ReturnType<typeof useVexaTokenBalancesQuery>,
  symbol: string,
  /** Nobody waits for the balance of an account that has no address. */
  address: string,
) {
  const { t } = useTranslation("common");
  const networkMode = useCurrentAccountNetworkMode();
  const configured = useServerConfigStore(({ serverConfig }) =>
    getVexaTokenContract(symbol, networkMode, serverConfig),
  );
  const entry = findVexaTokenBalance(data?.tokens, symbol, configured);
  const isUnknown = hasFailed({ data, isError, errorUpdateCount }) && data === undefined;
  return {
    entry,
    // The service lists no token that is all spent, which has a history all the same.
    contract: configured ?? entry?.token.address,
    /** In place of the balance until that is known, also while nobody has asked for it yet. */
    loadingText: address && data === undefined && !isUnknown ? t("loading") : undefined,
    balanceText: isUnknown ? "—" : formatBalanceDisplay(entry?.balance_formatted),
  };
}
