import { useEffect } from "react";
import { noteVexaAmounts, type VexaAccount } from "@/user/layer2/useVexaStore";
import { useVexaAccountQuery } from "./vexaQueries";

/** A new account holds "0" until the chain has told more: said too early, it would seem that the money is gone. */
export const isVexaBalanceKnown = (
  { balance }: VexaAccount,
  { data }: ReturnType<typeof useVexaAccountQuery>,
): boolean => balance !== "0" || data !== undefined;

/** Keeps the stored balance and stakes of a main account's layer-2 account as the chain has them. */
export function useVexaReading(name: string, address: string, enabled: boolean) {
  const reading = useVexaAccountQuery(address, enabled);
  const { data } = reading;
  useEffect(() => {
    if (data) noteVexaAmounts(name, address, data);
  }, [data, name, address]);
  return reading;
}
