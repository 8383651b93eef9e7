import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useHasLoaded } from "@/base/storage/useHasLoaded";
import { getSwapRelayUrl } from "@/otherassets/endpoints/urls";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsAccount, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { SWAP_HISTORY_PAGE_LIMIT } from "../tradeTerms";
import { useEVMHistoryAuthHeader, useTronHistoryAuthHeader } from "./historyHeaders";
import { useSwapHistory } from "./orderQueries";
import { sigDomainFromUrl } from "./requestMessage";

/**
 * The newest orders of the account's wallets on the three chains. The relay lists a wallet's orders only if that wallet
 * has signed the request. For a chain without a wallet, the request is sent unsigned, or not at all if `ofWallets` is
 * set.
 */
export function useSwapHistories(isWanted = true, { ofWallets = false } = {}) {
  const networkMode = useCurrentAccountNetworkMode();
  const wallets = useOtherAssetsAccount(useCurrentAccount()?.name)?.networks;
  const url = useServerConfigStore(() => getSwapRelayUrl(networkMode));
  const domain = sigDomainFromUrl(url) || undefined;

  const ethereum = wallets?.["ethereum"];
  const bsc = wallets?.["bnb-smart-chain"];
  const tron = wallets?.["tron"];
  const addresses = [ethereum, bsc, tron].map((wallet) => wallet?.address ?? "");
  const [onEthereum = "", onBsc = "", onTron = ""] = addresses;
  const isSame = onEthereum !== "" && onEthereum.toLowerCase() === onBsc.toLowerCase();

  const ethereumKey = ethereum?.privateKey || (isSame ? bsc?.privateKey : undefined);
  const bscKey = isSame ? undefined : bsc?.privateKey;
  const headers = [
    useEVMHistoryAuthHeader(isWanted ? ethereumKey : undefined, onEthereum, domain),
    useEVMHistoryAuthHeader(isWanted ? bscKey : undefined, onBsc, domain),
    useTronHistoryAuthHeader(isWanted ? tron?.privateKey : undefined, onTron, domain),
  ];
  const requestFor = (index: number, shouldFetch = true) => {
    const [recipient, authHeader] = [addresses[index], headers[index]];
    return {
      params: { limit: SWAP_HISTORY_PAGE_LIMIT, ...(recipient && { recipient }) },
      options: {
        authHeader: authHeader ?? undefined,
        enabled: isWanted && shouldFetch && (recipient ? !!authHeader : !ofWallets),
      },
    };
  };
  const requests = [requestFor(0), requestFor(1, !isSame), requestFor(2)] as const;
  const queries = [
    useSwapHistory(networkMode, requests[0].params, requests[0].options),
    useSwapHistory(networkMode, requests[1].params, requests[1].options),
    useSwapHistory(networkMode, requests[2].params, requests[2].options),
  ];
  const reads = queries.map((query, index) => ({
    query,
    hasWallet: addresses[index] !== "",
    isSigned: !!headers[index],
    /** The first signature is still being made. */
    isSigning: headers[index] === undefined,
  }));
  /** The wallets or one of their keys aren't available, so it isn't known what the relay would list. */
  const isLocked =
    !useHasLoaded(useOtherAssetsStore) ||
    (onEthereum !== "" && !ethereumKey) ||
    (onBsc !== "" && !isSame && !bscKey) ||
    (onTron !== "" && !tron?.privateKey);
  return { addresses, isLocked, reads: isSame ? [reads[0]!, reads[2]!] : reads };
}
