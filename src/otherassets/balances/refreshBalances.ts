// Reads balances into the store. What comes too late, for another account, network or configuration, is dropped.
import { createSingleFlight } from "@/base/async/singleFlight";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/failures/messageOf";
import type {
  OtherAssetsAccount,
  OtherAssetsAssetBalance,
  OtherAssetsNetworkWallet,
} from "@/user/otherAssets/otherAssetsAccount";
import { otherAssetsAccountOf, useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { getContractAddressByAssetId } from "../assets/tokenContracts";
import { getBalance } from "../chains/balances";
import { hasOtherAssetsNode, otherAssetsSection } from "../endpoints/addresses";
import { createCurrencyCheck, type HistoryOwner } from "../history/historyTargets";
import { markBalancesRead } from "./useAreBalancesKnown";

type BalanceRefresh = {
  /** Every balance that can be asked for was read. */
  isComplete: boolean;
  /** There must be something new in Tron's history. */
  hasTronChange: boolean;
};

type Holding = {
  network: OtherAssetsNetwork;
  id: OtherAssetsAssetId;
  wallet: OtherAssetsNetworkWallet;
  asset: OtherAssetsAssetBalance;
  contractAddress?: string;
};

const DROPPED: BalanceRefresh = { isComplete: false, hasTronChange: false };
/** The wallets may be completed while their balances are being read. */
const MOST_TRIES = 3;

/** What can be asked for: not a token whose contract nobody has named, nor a chain without a node. */
function holdingsOf(
  account: OtherAssetsAccount,
  networkMode: NetworkMode,
  only: readonly OtherAssetsAssetId[] | undefined,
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

/** Undefined when it could not be read. */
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

async function run(
  owner: HistoryOwner,
  only: readonly OtherAssetsAssetId[] | undefined,
  tries = 1,
): Promise<BalanceRefresh> {
  const { accountName, networkMode } = owner;
  const account = otherAssetsAccountOf(accountName);
  if (!account) return DROPPED;
  const isCurrent = createCurrencyCheck(owner);
  const holdings = holdingsOf(account, networkMode, only);
  const found = await Promise.all(holdings.map((holding) => read(networkMode, holding)));
  if (!isCurrent()) return DROPPED;
  if (otherAssetsAccountOf(accountName) !== account) {
    return tries < MOST_TRIES ? run(owner, only, tries + 1) : DROPPED;
  }

  const networks = { ...account.networks };
  const changed = holdings.filter(({ network, id, asset }, at) => {
    const balance = found[at];
    if (!balance || isSame(asset, balance)) return false;
    const wallet = networks[network]!;
    networks[network] = { ...wallet, assets: { ...wallet.assets, [id]: balance } };
    return true;
  });
  if (changed.length > 0) {
    useOtherAssetsStore.getState().upsertAccount(accountName, { ...account, networks });
  }
  const answered = holdings.filter((_, at) => found[at] !== undefined);
  markBalancesRead(
    owner,
    answered.map(({ id }) => id),
  );
  return {
    isComplete: found.every((balance) => balance !== undefined),
    hasTronChange: changed.some(({ network }) => network === "tron"),
  };
}

const joinRefresh = createSingleFlight<BalanceRefresh>();

/** Of all assets, or of some. The same question is asked once at a time. Never rejects. */
export function refreshBalances(
  owner: HistoryOwner,
  only?: readonly OtherAssetsAssetId[],
): Promise<BalanceRefresh> {
  const { accountName, networkMode } = owner;
  const account = otherAssetsAccountOf(accountName);
  if (!account) return Promise.resolve(DROPPED);
  const asked = holdingsOf(account, networkMode, only).map(({ id, wallet, contractAddress }) => [
    id,
    wallet.address,
    contractAddress,
  ]);
  return joinRefresh(JSON.stringify([accountName, networkMode, asked]), () => run(owner, only));
}
