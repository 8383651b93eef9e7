import { useEffect } from "react";
import { noteVexaAmounts } from "@/user/layer2/useVexaStore";
import { useVexaAccountQuery } from "./vexaQueries";

/** Keeps the stored balance and stakes of a main account's layer-2 account as the chain has them. */
export function useVexaReading(name: string, address: string, enabled: boolean) {
  const reading = useVexaAccountQuery(address, enabled);
  const { data } = reading;
  useEffect(() => {
    if (data) noteVexaAmounts(name, address, data);
  }, [data, name, address]);
  return reading;
}
