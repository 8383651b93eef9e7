import { networkNamed } from "../mainChain/networks";
import type { Desk } from "../service";

export function chainStatistics({ route, mainChain }: Desk) {
  route("GET /net/:network/chain/v2/summary", ({ params }) => {
    const { height, settings } = mainChain(networkNamed(params.network)).read();
    return { payload: { avgBlockTimeLast1k: settings.blockSeconds, latestBlockHeight: height } };
  });
}
