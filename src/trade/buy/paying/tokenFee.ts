// How the network fee is paid when an order is paid from the other-assets wallets: in the chain's coin, or in the token
// itself through a relay.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { queryClient } from "@/base/query/queryClient";
import { refreshBalances } from "@/otherassets/balances/refreshBalances";
import {
  getTronGaslessApiUrl,
  otherAssetsSection,
  resolveTransferGaslessUrl,
} from "@/otherassets/endpoints/urls";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { parseBaseUnits } from "@/otherassets/assets/units";
import {
  transferEligibilityQuery,
  transferSupportedAssetsQuery,
} from "@/otherassets/relays/transfer/queries";
import {
  buildTransferGaslessNavigateParams,
  findTransferGaslessAsset,
  resolveTransferGaslessSendPath,
  transferGaslessChainForNetwork,
  transferGaslessFeeRaw,
  transferGaslessTokenForSymbol,
} from "@/otherassets/relays/transfer/transferPath";
import { resolveTronGaslessContracts } from "@/otherassets/relays/tron/tronRules";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import { findSwapAssetId, networkToSwapChain, swapChainNativeAsset } from "@/swap/relay/swapChains";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import { estimateBuyErc20NativeFeeWei, estimateBuyTronNativeFeeSun } from "./nativeFee";

type TokenPayment = {
  networkMode: NetworkMode;
  accountName: string;
  network: OtherAssetsNetwork;
  symbol: string;
  from: string;
  to: string;
  /** In base units, with the decimals that the wallet has saved for the token. */
  amount: bigint;
};

/** The confirm screen's parameters for the network fee. Empty if it's paid in the coin. */
type FeeParams = Pick<
  OtherAssetsSendSummaryParams,
  "useGasless" | "transferGaslessPath" | "transferGaslessFee"
>;
export type FeeProblem = "needsOnchainApprove" | "eligibilityUnavailable";

const IN_COIN: FeeParams = {};

/**
 * Whether the wallet's saved balance of the chain's coin is too low for the fee. Also true if the fee can't be
 * estimated.
 */
async function lacksCoin(payment: TokenPayment): Promise<boolean> {
  const { networkMode, accountName, network, symbol, from, to, amount } = payment;
  const chain = networkToSwapChain(network);
  const coin = swapChainNativeAsset(chain);
  const asset = findSwapAssetId(chain, symbol);
  if (!chain || !coin || !asset) return false;
  const account = otherAssetsAccountOf(accountName);
  const balance = parseBaseUnits(account?.networks[network]?.assets[coin.id]?.balance);
  const contract = getContractAddressByAssetId(networkMode, asset, otherAssetsSection());
  // Only Tron has free transfers.
  if (!contract || (balance === 0n && chain !== "tron")) return true;
  // The amount is already in base units.
  const transfer = {
    networkMode,
    from,
    contractAddress: contract,
    amountHuman: String(amount),
    decimals: 0,
  };
  try {
    const fee = await (chain === "tron"
      ? estimateBuyTronNativeFeeSun(transfer)
      : estimateBuyErc20NativeFeeWei({ ...transfer, network, to }));
    return balance < fee;
  } catch {
    return true;
  }
}

async function transferRelayFee({
  networkMode,
  network,
  symbol,
  from,
  amount,
}: TokenPayment): Promise<FeeParams | { problem: FeeProblem }> {
  const chain = transferGaslessChainForNetwork(network);
  const token = transferGaslessTokenForSymbol(symbol);
  try {
    const [assets, eligibility] = await Promise.all([
      queryClient.fetchQuery(transferSupportedAssetsQuery(networkMode)),
      queryClient.fetchQuery(
        transferEligibilityQuery(networkMode, { chain, token, fromAddress: from }),
      ),
    ]);
    const transferAsset = findTransferGaslessAsset(assets, chain, token);
    const feeRaw = transferGaslessFeeRaw(transferAsset);
    const path = resolveTransferGaslessSendPath({
      useGasless: true,
      transferAsset,
      eligibility,
      spendAmount: amount + feeRaw,
    });
    if (path === "needs_onchain_approve") return { problem: "needsOnchainApprove" };
    if (path) return buildTransferGaslessNavigateParams({ useGasless: true, path, feeRaw });
  } catch (error) {
    console.warn("[buy] couldn't fetch the relay's terms:", error);
  }
  return { problem: "eligibilityUnavailable" };
}

/**
 * Whether the forwarder on Tron serves this wallet. If it doesn't, the fee is paid in TRX, and the confirm screen tells
 * the user if there isn't enough.
 */
async function canBeForwarded({ networkMode, from }: TokenPayment): Promise<boolean> {
  const contracts = resolveTronGaslessContracts(networkMode, otherAssetsSection());
  if (!contracts || !getTronGaslessApiUrl(networkMode)) return false;
  const { readTronGaslessEligibilityState } =
    await import("@/otherassets/relays/tron/tronForwarder");
  return readTronGaslessEligibilityState({ networkMode, from, contracts }).then(
    () => true,
    () => false,
  );
}

/**
 * `inToken` is the user's choice. If undefined, the token is only used if the wallet has too little of the chain's
 * coin.
 */
export async function chooseNetworkFee(
  payment: TokenPayment,
  inToken?: boolean,
): Promise<FeeParams | { problem: FeeProblem }> {
  const { networkMode, accountName, network, symbol } = payment;
  if (inToken === undefined) {
    // `lacksCoin` and the confirm screen use the saved balances, which may be outdated or may never have been fetched.
    const chain = networkToSwapChain(network);
    const ids = [swapChainNativeAsset(chain)?.id, findSwapAssetId(chain, symbol)];
    await refreshBalances(
      { accountName, networkMode },
      ids.filter((id) => id !== undefined),
    );
  }
  const isTron = network === "tron" && symbol === "USDT";
  const isRelayed =
    transferGaslessChainForNetwork(network) !== undefined &&
    transferGaslessTokenForSymbol(symbol) !== undefined &&
    resolveTransferGaslessUrl(otherAssetsSection(), networkMode) !== undefined;
  if (inToken === false || (!isTron && !isRelayed)) return IN_COIN;
  if (isTron) {
    if (inToken) return { useGasless: true };
    const [isShort, isServed] = await Promise.all([lacksCoin(payment), canBeForwarded(payment)]);
    return isShort && isServed ? { useGasless: true } : IN_COIN;
  }
  return inToken || (await lacksCoin(payment)) ? transferRelayFee(payment) : IN_COIN;
}
