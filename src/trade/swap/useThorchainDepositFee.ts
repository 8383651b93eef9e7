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
  /** In base units. Without it, the fee is a general estimate. */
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
 * The network fee for depositing the coin, loaded again whenever the amount changes. `isActive`: the user is buying,
 * and the form is focused.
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
      console.warn("[trade:thorchain] a deposit's network fee couldn't be loaded:", error);
      return { hasFailed: true };
    });
    if (!isWanted()) return;
    const failedAt = deposit.hasFailed ? Date.now() : undefined;
    setKnown((before) => {
      // On these chains the fee hardly changes, so the last one stays visible if it can't be refreshed.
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
    // If the fee can't be loaded on an EVM chain, the relay's own reserve is used instead.
    deposit: adapter === "evm" && deposit.hasFailed ? UNKNOWN : deposit,
    isLoading,
    /** The order has to wait until the fee for this amount has loaded. */
    isPending: isLoading && adapter !== "evm" && amount !== undefined,
  };
}
