import { privateKeyToAddress } from "viem/accounts";
import type { LocalNetwork } from "../../localnet/network";
import type { TransferGaslessInput } from "@/otherassets/relays/transfer/executeTransferGasless";
import {
  findTransferGaslessAsset,
  resolveTransferGaslessSendPath,
  transferGaslessChainForNetwork,
  transferGaslessFeeRaw,
  transferGaslessTokenForSymbol,
} from "@/otherassets/relays/transfer/transferPath";
import {
  getTransferGaslessEligibility,
  getTransferSupportedOtherAssets,
} from "@/otherassets/relays/transfer/transferRelay";

const privateKey = "11".repeat(32);
export const sender = privateKeyToAddress(`0x${privateKey}`);
export const friend = privateKeyToAddress(`0x${"22".repeat(32)}`);

type TransferOptions = { network?: "ethereum" | "bnb-smart-chain"; symbol?: "USDT" | "USDC" };

/** Gives the sender nine tokens, but no coins. */
export async function fundSender(
  { evmNodes }: LocalNetwork["control"],
  { network = "ethereum", symbol = "USDT" }: TransferOptions = {},
) {
  const chain = network === "ethereum" ? "ethereum" : "bsc";
  const amount = `9${"0".repeat(chain === "bsc" ? 18 : 6)}`;
  await evmNodes.pay({ chain, to: sender, amount, token: symbol });
}

/** A transfer of two tokens to `friend`, including an approval if the relay currently pays for one. */
export async function gaslessTransfer({
  network = "ethereum",
  symbol = "USDT",
}: TransferOptions = {}): Promise<TransferGaslessInput> {
  const chain = transferGaslessChainForNetwork(network)!;
  const token = transferGaslessTokenForSymbol(symbol)!;
  const assets = await getTransferSupportedOtherAssets("MAIN_NET");
  const asset = findTransferGaslessAsset(assets, chain, token)!;
  const recipientAmount = 2n * 10n ** BigInt(asset.decimals);
  const feeAmount = transferGaslessFeeRaw(asset);
  const eligibilityParams = { chain, token, fromAddress: sender };
  const path = resolveTransferGaslessSendPath({
    useGasless: true,
    transferAsset: asset,
    eligibility: await getTransferGaslessEligibility("MAIN_NET", eligibilityParams),
    spendAmount: recipientAmount + feeAmount,
  });
  return {
    networkMode: "MAIN_NET",
    network,
    privateKey,
    fromAddress: sender,
    recipient: friend,
    recipientAmount,
    feeAmount,
    asset,
    includeSponsoredApprove: path === "first",
  };
}
