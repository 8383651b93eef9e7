import { useGetSummary } from "../node/chainQueries";

/** Blocks until a payment can be relied on. */
const CONFIRMATION_BLOCKS = 3;

/** How long a payment takes, by the pace of the last blocks; nothing while that is not known. */
export function useTransferTime(): string | undefined {
  const seconds = useGetSummary().data?.payload.avgBlockTimeLast1k;
  return seconds ? `${Math.round(seconds * CONFIRMATION_BLOCKS)} secs` : undefined;
}
