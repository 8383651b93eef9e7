import { useGetSummary } from "../node/chainQueries";

/** After this many blocks, a payment counts as final. */
const CONFIRMATION_BLOCKS = 3;

/** How long a payment takes, based on the pace of recent blocks. Undefined while that's unknown. */
export function useTransferTime(): string | undefined {
  const seconds = useGetSummary().data?.payload.avgBlockTimeLast1k;
  return seconds ? `${Math.round(seconds * CONFIRMATION_BLOCKS)} secs` : undefined;
}
