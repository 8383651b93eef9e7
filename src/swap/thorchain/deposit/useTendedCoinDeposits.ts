import { useEffect, useMemo } from "react";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount } from "@/user/otherAssets/useOtherAssetsStore";
import { otherAssetsOwnedAddresses } from "../relay/thorchainOwner";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useThorchainDepositStore } from "./useThorchainDepositStore";

const EVERY_MS = 10_000;

/** Looks after the coin deposits of which the relay doesn't know yet. Without one it costs nothing. */
export function useTendedCoinDeposits(): void {
  const networkMode = useCurrentAccountNetworkMode();
  const networks = useOtherAssetsAccount(useCurrentAccount()?.name)?.networks;
  const addresses = useMemo(() => otherAssetsOwnedAddresses(networks), [networks]);
  const { signer } = useThorchainSigner();
  const isAnyOpen = useThorchainDepositStore(({ deposits }) =>
    Object.values(deposits).some(({ submitted }) => !submitted),
  );
  useEffect(() => {
    if (!isAnyOpen || !signer) return undefined;
    const tend = async () => {
      const { tendCoinDeposits } = await import("./tendCoinDeposits");
      await tendCoinDeposits(networkMode, addresses, signer);
    };
    // A failed look proves nothing, and the next one follows.
    const start = () => void tend().catch(() => undefined);
    start();
    const timer = setInterval(start, EVERY_MS);
    return () => clearInterval(timer);
  }, [isAnyOpen, signer, networkMode, addresses]);
}
