// The network fee for paying an order with a stablecoin, in the chain's native coin. If the wallet has less than that,
// the fee has to be paid in the token.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { parseAmountUnits } from "@/otherassets/send/form/sendFormSchema";
import { dummyAddress, readDepositFee } from "@/swap/form/depositFee";
import { networkToSwapChain, type SwapChain } from "@/swap/relay/swapChains";

/** Stands in for the order's payment address, which doesn't exist until the order is created. */
export const previewRecipient = (chain: SwapChain, sender: string): string =>
  chain === "tron"
    ? dummyAddress(chain, `kelv-buy-tron-fee-preview-${sender}`)
    : dummyAddress(chain, `kelv-buy-erc20-fee-preview-${sender.toLowerCase()}`);

type Transfer = {
  networkMode: NetworkMode;
  from: string;
  contractAddress: string;
  /** If missing, the fee is estimated for the smallest possible transfer. */
  amountHuman?: string;
  decimals?: number;
};

// Works for any token, since the contract address determines which one is meant.
const token = "usdt";

/** In wei of the network's coin. */
export async function estimateBuyErc20NativeFeeWei({
  networkMode,
  network,
  from,
  contractAddress: contract,
  amountHuman = "",
  decimals,
  to,
}: Transfer & { network: OtherAssetsNetwork; to?: string }): Promise<bigint> {
  const chain = networkToSwapChain(network);
  if (!chain) throw new Error(`Orders can't be paid with tokens on ${network}`);
  const amount = decimals === undefined ? 0n : parseAmountUnits(amountHuman, decimals);
  const recipient = to ?? previewRecipient(chain, from);
  const transfer = { networkMode, chain, token, contract, from, to: recipient };
  return readDepositFee({ ...transfer, amount: amount || 1n }, { isDecisive: true });
}

/**
 * In sun. `balanceRaw` is the sender's token balance. If the amount is higher, the fee is estimated for the whole
 * balance.
 */
export async function estimateBuyTronNativeFeeSun({
  networkMode,
  from,
  contractAddress: contract,
  amountHuman = "",
  decimals = 6,
  balanceRaw,
}: Transfer & { balanceRaw?: bigint }): Promise<bigint> {
  const { getTronAccountResource } = await import("@/otherassets/chains/tron/tronReads");
  const requested = parseAmountUnits(amountHuman, decimals) || 1n;
  const amount = balanceRaw !== undefined && requested > balanceRaw ? balanceRaw : requested;
  const to = previewRecipient("tron", from);
  return readDepositFee(
    { networkMode, chain: "tron", token, contract, from, to, amount },
    { resources: await getTronAccountResource(networkMode, from), isDecisive: true },
  );
}
