/*
 * Polls the signer's Thorchain orders while watching is allowed and hands each result to
 * listRunningThorchainOrders, which puts the running ones on the account's active swaps. The store
 * is the only output, so the banners depend on this component being mounted but not on where.
 */
import { useEffect } from "react";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useIsInUse } from "@/ui/navigation/screenUse";
import { isDAZAccount } from "@/user/accounts/account";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useThorchainOrders } from "../relay/thorchainQueries";
import { useThorchainSigner } from "../relay/useThorchainSigner";
import { useDolvIdentifier } from "../tokenLeg/useDolvIdentifier";
import { listRunningThorchainOrders } from "./listThorchainOrder";
import { useThorchainOwner } from "./useThorchainOwner";

const POLL_INTERVAL_MS = 5000;

/** Renders nothing. Finds running orders for the banners, including those created on another device. */
export function RunningThorchainOrders() {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isHidden = useServerConfigStore(({ serverConfig }) =>
    isFeatureHidden(serverConfig, "norvaneTrade"),
  );
  // Only an explicit false from useIsLegacy passes. A value that isn't known, such as undefined,
  // doesn't.
  const canTrade = useIsLegacy() === false && !!account && isDAZAccount(account) && !isHidden;
  const isWatching = useIsInUse() && canTrade && !!account?.detectorRootKey;
  const { signer } = useThorchainSigner();
  const { data } = useThorchainOrders(networkMode, signer, isWatching, POLL_INTERVAL_MS);
  const owner = useThorchainOwner();
  const identifier = useDolvIdentifier();
  const accountName = account?.name ?? "";
  useEffect(() => {
    // A result fetched earlier can still be there after watching has stopped, so that is checked
    // again before anything is listed.
    if (!isWatching || !data || !accountName) return;
    // Created inside the effect, because a new object among the dependencies would rerun it on
    // every render.
    const token = { identifier, symbol: "TOVI" };
    listRunningThorchainOrders(data.orders, owner, { accountName, networkMode, token });
  }, [isWatching, data, accountName, networkMode, owner, identifier]);
  return null;
}
