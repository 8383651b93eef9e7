import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { hasFailed, isFirstLoad } from "@/base/query/useApiState";
import { useDebouncedValue } from "@/base/async/useSettled";
import { useGetTronAccountResource } from "@/otherassets/queries/tronQueries";
import { readDepositFee, type Deposit, type DepositFeeOptions } from "./depositFee";

const AFTER_CHANGE_MS = 500;
const INTERVAL_MS = 15_000;

/** Nothing of it may be missing, or there is nothing to estimate. */
type Planned = { [Name in keyof Deposit]: Deposit[Name] | undefined };

const isWhole = ({ chain, token, contract, from }: Planned) =>
  !!chain && !!token && !!contract && !!from;

/** A fee holds for one payer, one token and one recipient; of the amount it hardly depends. */
const placeOf = (deposit: Planned) => JSON.stringify({ ...deposit, amount: undefined });

type Tries = Parameters<typeof isFirstLoad>[0];

/** Tries from before the question was asked tell nothing: whoever looks again waits for his own. */
function useOwnTries(
  { data, isError, fetchStatus, errorUpdateCount: count }: Tries,
  question: string | undefined,
): Tries {
  const [begun, setBegun] = useState({ question, count });
  const own = begun.question === question ? begun : { question, count };
  if (own !== begun) setBegun(own);
  return { data, isError, fetchStatus, errorUpdateCount: count - own.count };
}

/**
 * The network fee of a buy's deposit, asked for anew every few seconds and a moment after each change. A new pair has
 * none until its own is known. `isActive`: somebody looks at it, and the fee is paid in the chain's coin.
 */
export function useDepositFee(
  deposit: Planned,
  {
    isActive,
    toleratesUnknownEnergy = false,
    isDecisive = false,
  }: { isActive: boolean } & Omit<DepositFeeOptions, "resources">,
) {
  const isTron = deposit.chain === "tron";
  const isAsked = isActive && isWhole(deposit);
  const { networkMode = "", from = "" } = deposit;
  const resources = useGetTronAccountResource(networkMode, from, isAsked && isTron);

  const place = placeOf(deposit);
  const amount = String(deposit.amount && deposit.amount > 0n ? deposit.amount : 1n);
  const left = isTron ? JSON.stringify(resources.data) : "";
  const settled = useDebouncedValue({ place, amount, left }, AFTER_CHANGE_MS);
  const isCurrent = settled?.place === place;

  const query = useQuery({
    queryKey: ["swapDepositFee", toleratesUnknownEnergy, isDecisive, settled ?? null],
    queryFn: () =>
      readDepositFee(
        { ...(deposit as Deposit), amount: BigInt(settled!.amount) },
        { resources: resources.data, toleratesUnknownEnergy, isDecisive },
      ),
    enabled: isAsked && isCurrent && (!isTron || resources.data !== undefined),
    networkMode: "always",
    retry: false,
    staleTime: INTERVAL_MS,
    refetchInterval: INTERVAL_MS,
  });

  const tries = useOwnTries(query, isAsked && isCurrent ? JSON.stringify(settled) : undefined);
  const looks = useOwnTries(resources, isAsked ? `${networkMode} ${from}` : undefined);

  // A failure, or another amount, takes away nothing that is known of the same transfer.
  const [known, setKnown] = useState<{ place: string; fee: bigint }>();
  const fresh = isCurrent ? query.data : undefined;
  if (fresh !== undefined && (known?.place !== place || known.fee !== fresh)) {
    setKnown({ place, fee: fresh });
  }
  return {
    fee: fresh ?? (known?.place === place ? known.fee : undefined),
    hasFailed: isCurrent && hasFailed(tries),
    /** Something runs that will tell it. */
    isLoading:
      isAsked &&
      // A fee that is only asked for anew stays as it is: nothing is drawn for it.
      ((isTron && isFirstLoad(looks)) || !isCurrent || isFirstLoad(tries)),
  };
}
