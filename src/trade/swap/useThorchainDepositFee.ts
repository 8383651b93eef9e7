import { useEffect, useEffectEvent, useState } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { quoteThorchainDeposit } from "@/swap/thorchain/deposit/depositAdapter";
import { useRetryWhileShown } from "@/ui/navigation/useRetryWhileShown";
import type { ThorchainPairOption } from "./swapFormState";
import { adapterOf, type DepositFee } from "./thorchainSwap";

const DEBOUNCE_MS = 200;
const UNKNOWN: DepositFee = {};

type DepositFeeParams = {
  networkMode: NetworkMode;
  pair: ThorchainPairOption | undefined;
  /** In base units; without one the fee is that of some deposit. */
  amount: bigint | undefined;
};

type KnownFee = { pairKey: string; key: string; deposit: DepositFee; failedAt?: number };

async function readFee({ networkMode, pair, amount }: DepositFeeParams): Promise<DepositFee> {
  const { chain, address } = pair!;
  const rent = async () => {
    if (adapterOf(pair) !== "solana") return undefined;
    const { getSolanaRentExemptMinimum } = await import("@/otherassets/chains/solana/solanaReads");
    return getSolanaRentExemptMinimum(networkMode);
  };
  const [{ ok, fee, maxAmount, reason, holdback }, rentExemptMinimum] = await Promise.all([
    quoteThorchainDeposit(chain, { networkMode, address, amount }),
    rent(),
  ]);
  if (reason === "feeRateTooHigh") return { reason };
  return { fee, maxAmount, reason: ok ? undefined : reason, holdback, rentExemptMinimum };
}

/**
 * What the network takes for paying the coin in, asked for anew with each amount. `isActive`: somebody who buys looks at
 * it.
 */
export function useThorchainDepositFee(params: DepositFeeParams, isActive: boolean) {
  const { networkMode, pair, amount } = params;
  const adapter = adapterOf(pair);
  const shouldFetch = isActive && adapter !== undefined && !!pair?.address;
  const pairKey = JSON.stringify([networkMode, pair?.chain, pair?.token, pair?.address]);
  const key = JSON.stringify([pairKey, String(amount)]);

  const [known, setKnown] = useState<KnownFee>();
  const [attempts, setAttempts] = useState(0);
  const fetchFee = useEffectEvent(async (isWanted: () => boolean) => {
    const deposit = await readFee(params).catch((error: unknown): DepositFee => {
      console.warn("[trade:thorchain] no fee of a deposit:", error);
      return { hasFailed: true };
    });
    if (!isWanted()) return;
    const failedAt = deposit.hasFailed ? Date.now() : undefined;
    setKnown((before) => {
      // A fee that hardly changes stays in sight when it can't be read anew.
      const staysKnown = deposit.hasFailed && (adapter === "solana" || adapter === "tron");
      const last = staysKnown && before?.pairKey === pairKey ? before.deposit : UNKNOWN;
      return { pairKey, key, deposit: { ...last, ...deposit }, failedAt };
    });
  });
  const dependsOnAmount = adapter === "utxo" || adapter === "zcash";
  const delay = dependsOnAmount && amount !== undefined ? DEBOUNCE_MS : 0;
  useEffect(() => {
    if (!shouldFetch) return undefined;
    let isWanted = true;
    const timer = setTimeout(() => void fetchFee(() => isWanted), delay);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [shouldFetch, key, delay, attempts]);
  useRetryWhileShown(shouldFetch && known?.key === key ? known.failedAt : undefined, () =>
    setAttempts(attempts + 1),
  );

  const deposit = shouldFetch && known?.pairKey === pairKey ? known.deposit : UNKNOWN;
  const isLoading = shouldFetch && known?.key !== key;
  return {
    // Of an EVM chain the relay's own reserve still does.
    deposit: adapter === "evm" && deposit.hasFailed ? UNKNOWN : deposit,
    isLoading,
    /** The fee that counts for this amount is still on its way. */
    isPending: isLoading && adapter !== "evm" && amount !== undefined,
  };
}
