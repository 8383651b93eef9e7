// Loads balances into the store, each chain's as soon as it has responded. Responses that arrive after the user has
// switched to another account or network, or after the configuration has changed, are dropped.
import { createSingleFlight } from "@/base/async/singleFlight";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/errors/messageOf";
import type {
  OtherAssetsAccount,
  OtherAssetsAssetBalance,
  OtherAssetsNetworkWallet,
} from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { getContractAddressByAssetId } from "../assets/tokenContracts";
import { getBalance } from "../chains/balances";
import { hasOtherAssetsNode, otherAssetsSection } from "../endpoints/urls";
import { createIsCurrentCheck, type HistoryOwner } from "../history/historyTargets";
import { markBalancesRead, markTotalRead, markSavedTotalKnown } from "./useAreBalancesKnown";

type BalanceRefresh = {
  /** Every balance that can be requested was loaded. */
  isComplete: boolean;
  /** A balance on Tron has changed, so its history probably has something new. */
  hasTronChange: boolean;
};

type Holding = {
  network: OtherAssetsNetwork;
  id: OtherAssetsAssetId;
  wallet: OtherAssetsNetworkWallet;
  asset: OtherAssetsAssetBalance;
  contractAddress?: string;
};

/** Undefined means all assets. */
type Wanted = readonly OtherAssetsAssetId[] | undefined;

const DROPPED: BalanceRefresh = { isComplete: false, hasTronChange: false };
/** One refresh loads balances up to this many times, since wallets may be added in the meantime. */
const MAX_ATTEMPTS = 3;

/** The balances that can be requested. Leaves out tokens without a configured contract, and chains without a node. */
function holdingsOf(
  account: OtherAssetsAccount,
  networkMode: NetworkMode,
  only: Wanted,
): Holding[] {
  return Object.values(account.networks).flatMap((wallet) => {
    const { network, assets } = wallet;
    if (!wallet.address || !hasOtherAssetsNode(networkMode, network)) return [];
    return (Object.entries(assets) as [OtherAssetsAssetId, OtherAssetsAssetBalance][])
      .filter(([id]) => only === undefined || only.includes(id))
      .map(([id, asset]) => {
        const contractAddress = getContractAddressByAssetId(networkMode, id, otherAssetsSection());
        return { network, id, wallet, asset, contractAddress };
      })
      .filter(({ asset, contractAddress }) => asset.standard === "" || contractAddress);
  });
}

/** Undefined if the balance couldn't be loaded. */
async function read(networkMode: NetworkMode, holding: Holding) {
  const { network, wallet, asset, contractAddress } = holding;
  try {
    const found = await getBalance(networkMode, { network: wallet, asset, contractAddress });
    const { balance, decimals = asset.decimals } = found;
    return { ...asset, balance: balance.toString(), decimals };
  } catch (error) {
    console.warn("Failed to fetch a balance:", network, asset.symbol, messageOf(error));
    return undefined;
  }
}

const isSame = (a: OtherAssetsAssetBalance, b: OtherAssetsAssetBalance) =>
  a.balance === b.balance && a.decimals === b.decimals;

/** Loads one chain's balances and writes them into the account's record, which may have changed since the request. */
async function readChain(
  owner: HistoryOwner,
  holdings: readonly Holding[],
  isCurrent: () => boolean,
): Promise<BalanceRefresh> {
  const { accountName, networkMode } = owner;
  const [{ network, wallet: requestedWallet }] = holdings as [Holding];
  const found = await Promise.all(holdings.map((holding) => read(networkMode, holding)));
  const account = otherAssetsAccountOf(accountName);
  const wallet = account?.networks[network];
  // The account may have been deleted, and another one may have taken its name.
  if (!isCurrent() || !wallet || wallet.address !== requestedWallet.address) return DROPPED;

  const loaded = holdings.flatMap(({ id }, index) => {
    const balance = found[index];
    return balance ? [[id, balance] as const] : [];
  });
  const changed = loaded.filter(([id, balance]) => {
    const held = wallet.assets[id];
    return held && !isSame(held, balance);
  });
  if (changed.length > 0) {
    const assets = { ...wallet.assets, ...Object.fromEntries(changed) };
    const networks = { ...account.networks, [network]: { ...wallet, assets } };
    useOtherAssetsStore.getState().upsertAccount(accountName, { ...account, networks });
  }
  markBalancesRead(
    owner,
    loaded.map(([id]) => id),
  );
  return {
    isComplete: loaded.length === holdings.length,
    hasTronChange: network === "tron" && changed.length > 0,
  };
}

/** Changes if a refresh would now request something else. */
function requestKeyOf({ accountName, networkMode }: HistoryOwner, only: Wanted): string {
  const account = otherAssetsAccountOf(accountName);
  const holdings = account ? holdingsOf(account, networkMode, only) : [];
  const requested = holdings.map(({ id, wallet, contractAddress }) => [
    id,
    wallet.address,
    contractAddress,
  ]);
  return JSON.stringify([accountName, networkMode, requested]);
}

async function run(owner: HistoryOwner, only: Wanted, attempt = 1): Promise<BalanceRefresh> {
  const { accountName, networkMode } = owner;
  const account = otherAssetsAccountOf(accountName);
  if (!account) return DROPPED;
  const requestKey = requestKeyOf(owner, only);
  const isCurrent = createIsCurrentCheck(owner);
  const holdings = holdingsOf(account, networkMode, only);
  const chains = [...new Set(holdings.map(({ network }) => network))].map((name) =>
    holdings.filter(({ network }) => network === name),
  );
  markSavedTotalKnown(owner);
  const results = await Promise.all(chains.map((chain) => readChain(owner, chain, isCurrent)));
  if (!isCurrent()) return DROPPED;
  const isMore = requestKeyOf(owner, only) !== requestKey && attempt < MAX_ATTEMPTS;
  const further = isMore ? await run(owner, only, attempt + 1) : undefined;
  if (only === undefined && !isMore) markTotalRead(owner);
  return {
    isComplete: further?.isComplete ?? results.every(({ isComplete }) => isComplete),
    hasTronChange: [...results, further].some((result) => result?.hasTronChange),
  };
}

const joinRefresh = createSingleFlight<BalanceRefresh>();

/**
 * Refreshes the balances of all assets, or of some. Calls that want the same balances share one refresh. Never rejects.
 */
export function refreshBalances(owner: HistoryOwner, only?: Wanted): Promise<BalanceRefresh> {
  return joinRefresh(requestKeyOf(owner, only), () => run(owner, only));
}
