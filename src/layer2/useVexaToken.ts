import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { findVexaTokenBalance, getVexaTokenContract } from "./vexaAssets";
import type { useVexaTokenBalancesQuery } from "./vexaQueries";

/** The contract and the balance of a token on the layer-2 chain. */
export function useVexaToken(
  { data, isError, errorUpdateCount }: ReturnType<typeof useVexaTokenBalancesQuery>,
  symbol: string,
  /** The wallet's address. If it's empty, there's no balance to wait for. */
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
    // The service doesn't list tokens that are fully spent, but their history can still be read if the contract is
    // configured.
    contract: configured ?? entry?.token.address,
    /** Shown instead of the balance until that's known, even before it's requested. */
    loadingText: address && data === undefined && !isUnknown ? t("loading") : undefined,
    balanceText: isUnknown ? "—" : formatBalanceDisplay(entry?.balance_formatted),
  };
}
