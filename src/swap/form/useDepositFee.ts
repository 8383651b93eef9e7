import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { hasFailed, isFirstLoad } from "@/base/query/useApiState";
import { useDebouncedValue } from "@/base/async/useDebouncedValue";
import { useGetTronAccountResource } from "@/otherassets/queries/tronQueries";
import { readDepositFee, type Deposit, type DepositFeeOptions } from "./depositFee";

const DEBOUNCE_MS = 500;
const REFETCH_INTERVAL_MS = 15_000;

/** Nothing of it may be missing, or there is nothing to estimate. */
type PlannedDeposit = { [Name in keyof Deposit]: Deposit[Name] | undefined };

const isComplete = ({ chain, token, contract, from }: PlannedDeposit) =>
  !!chain && !!token && !!contract && !!from;

/** A fee holds for one payer, one token and one recipient; of the amount it hardly depends. */
const depositKeyOf = (deposit: PlannedDeposit) => JSON.stringify({ ...deposit, amount: undefined });

type QueryAttempts = Parameters<typeof isFirstLoad>[0];

/** Tries from before the question was asked tell nothing: whoever looks again waits for his own. */
function useOwnAttempts(
  { data, isError, fetchStatus, errorUpdateCount: count }: QueryAttempts,
  requestKey: string | undefined,
): QueryAttempts {
  const [first, setFirst] = useState({ requestKey, count });
  const own = first.requestKey === requestKey ? first : { requestKey, count };
  if (own !== first) setFirst(own);
  return { data, isError, fetchStatus, errorUpdateCount: count - own.count };
}

/**
 * The network fee of a buy's deposit, asked for anew every few seconds and a moment after each change. A new pair has
 * none until its own is known. `isActive`: somebody looks at it, and the fee is paid in the chain's coin.
 */
export function useDepositFee(
  deposit: PlannedDeposit,
  {
    isActive,
    toleratesUnknownEnergy = false,
    isDecisive = false,
  }: { isActive: boolean } & Omit<DepositFeeOptions, "resources">,
) {
  const isTron = deposit.chain === "tron";
  const shouldFetch = isActive && isComplete(deposit);
  const { networkMode = "", from = "" } = deposit;
  const resources = useGetTronAccountResource(networkMode, from, shouldFetch && isTron);

  const place = depositKeyOf(deposit);
  const amount = String(deposit.amount && deposit.amount > 0n ? deposit.amount : 1n);
  const left = isTron ? JSON.stringify(resources.data) : "";
  const debounced = useDebouncedValue({ place, amount, left }, DEBOUNCE_MS);
  const isCurrent = debounced?.place === place;

  const query = useQuery({
    queryKey: ["swapDepositFee", toleratesUnknownEnergy, isDecisive, debounced ?? null],
    queryFn: () =>
      readDepositFee(
        { ...(deposit as Deposit), amount: BigInt(debounced!.amount) },
        { resources: resources.data, toleratesUnknownEnergy, isDecisive },
      ),
    enabled: shouldFetch && isCurrent && (!isTron || resources.data !== undefined),
    networkMode: "always",
    retry: false,
    staleTime: REFETCH_INTERVAL_MS,
    refetchInterval: REFETCH_INTERVAL_MS,
  });

  const attempts = useOwnAttempts(
    query,
    shouldFetch && isCurrent ? JSON.stringify(debounced) : undefined,
  );
  const resourceAttempts = useOwnAttempts(
    resources,
    shouldFetch ? `${networkMode} ${from}` : undefined,
  );

  // A failure, or another amount, takes away nothing that is known of the same transfer.
  const [known, setKnown] = useState<{ place: string; fee: bigint }>();
  const fresh = isCurrent ? query.data : undefined;
  if (fresh !== undefined && (known?.place !== place || known.fee !== fresh)) {
    setKnown({ place, fee: fresh });
  }
  return {
    fee: fresh ?? (known?.place === place ? known.fee : undefined),
    hasFailed: isCurrent && hasFailed(attempts),
    /** Something runs that will tell it. */
    isLoading:
      shouldFetch &&
      // A fee that is only asked for anew stays as it is: nothing is drawn for it.
      ((isTron && isFirstLoad(resourceAttempts)) || !isCurrent || isFirstLoad(attempts)),
  };
}
