/*
 * Answers a chain summary from the ledger's current state; the average block time is the
 * configured one, not a measurement.
 */
import { findNetwork } from "../mainChain/networks";
import type { ServiceContext } from "../service";

export function chainStatistics({ route, mainChain }: ServiceContext) {
  route("GET /net/:network/chain/v2/summary", ({ params }) => {
    const { height, settings } = mainChain(findNetwork(params.network)).read();
    return { payload: { avgBlockTimeLast1k: settings.blockSeconds, latestBlockHeight: height } };
  });
}
