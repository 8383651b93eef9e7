import { useEffect } from "react";
import { saveVexaAmounts, type VexaAccount } from "@/user/layer2/useVexaStore";
import { useVexaAccountQuery } from "./vexaQueries";

/**
 * A new account's stored balance is "0" until the chain has responded. Showing that would look as if the money were
 * gone.
 */
export const isVexaBalanceKnown = (
  { balance }: VexaAccount,
  { data }: ReturnType<typeof useVexaAccountQuery>,
): boolean => balance !== "0" || data !== undefined;

/** Keeps the stored balance and stakes of an account's layer-2 wallet in sync with the chain. */
export function useSyncedVexaAccount(name: string, address: string, enabled: boolean) {
  const accountQuery = useVexaAccountQuery(address, enabled);
  const { data } = accountQuery;
  useEffect(() => {
    if (data) saveVexaAmounts(name, address, data);
  }, [data, name, address]);
  return accountQuery;
}
