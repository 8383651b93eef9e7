import { useEffect } from "react";
import { saveVexaAmounts, type VexaAccount } from "@/user/layer2/useVexaStore";
import { useVexaAccountQuery } from "./vexaQueries";

/** A new account holds "0" until the chain has told more: said too early, it would seem that the money is gone. */
export const isVexaBalanceKnown = (
  { balance }: VexaAccount,
  { data }: ReturnType<typeof useVexaAccountQuery>,
): boolean => balance !== "0" || data !== undefined;

/** Keeps the stored balance and stakes of a main account's layer-2 account as the chain has them. */
export function useSyncedVexaAccount(name: string, address: string, enabled: boolean) {
  const accountQuery = useVexaAccountQuery(address, enabled);
  const { data } = accountQuery;
  useEffect(() => {
    if (data) saveVexaAmounts(name, address, data);
  }, [data, name, address]);
  return accountQuery;
}
