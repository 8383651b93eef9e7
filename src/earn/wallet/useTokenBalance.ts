import { formatUnits } from "viem";
import { bn, floor } from "@/base/amounts/decimal";
import type { SwapToken } from "../contracts/swapTokens";
import { readOr } from "./readOr";
import { readTokenBalance } from "./tokenBalance";
import { useChainQuery } from "./useChainQuery";

export type TokenBalance = {
  /** Exact, in whole tokens. "0" if it isn't known. */
  balance: string;
  /** Cut off after 6 fraction digits. */
  balanceFloored: string;
  /** In base units. */
  balanceWei?: bigint;
  isLoading: boolean;
  refetch: () => Promise<unknown>;
};

const POLL_INTERVAL_MS = 10_000;

/** The wallet's balance of one of the exchange's tokens. */
export function useTokenBalance(token: SwapToken | undefined): TokenBalance {
  const { address: contract, isNative, decimals = 18 } = token ?? {};
  const { data, isFetching, refetch } = useChainQuery(
    ["balance", isNative ? "native" : contract],
    async ({ client, address }) => {
      if (isNative) return client.getBalance({ address });
      if (!contract) return 0n;
      return readOr(0n, () => readTokenBalance(client, contract, address));
    },
    { pollInterval: POLL_INTERVAL_MS, enabled: token !== undefined },
  );
  const known = token && data;
  const balance = formatUnits(known ?? 0n, decimals);
  return {
    balance,
    balanceFloored: bn(floor(balance, 6)).toFixed(),
    balanceWei: known,
    isLoading: isFetching && data === undefined,
    refetch,
  };
}
