import { useEffect, useMemo } from "react";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { otherAssetsOwnedAddresses } from "../relay/thorchainOwner";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useThorchainDepositStore } from "./useThorchainDepositStore";

const SYNC_INTERVAL_MS = 10_000;

/** Keeps checking the coin deposits that the relay doesn't know about yet. Does nothing if there are none. */
export function useSyncCoinDeposits(): void {
  const networkMode = useCurrentAccountNetworkMode();
  const networks = useOtherAssetsAccount(useCurrentAccount()?.name)?.networks;
  const addresses = useMemo(() => otherAssetsOwnedAddresses(networks), [networks]);
  const { signer } = useThorchainSigner();
  const hasUnreported = useThorchainDepositStore(({ deposits }) =>
    Object.values(deposits).some(({ submitted }) => !submitted),
  );
  useEffect(() => {
    if (!hasUnreported || !signer) return undefined;
    const sync = async () => {
      const { syncCoinDeposits } = await import("./syncCoinDeposits");
      await syncCoinDeposits(networkMode, addresses, signer);
    };
    // A failed check proves nothing, and it's repeated soon anyway.
    const start = () => void sync().catch(() => undefined);
    start();
    const timer = setInterval(start, SYNC_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [hasUnreported, signer, networkMode, addresses]);
}
