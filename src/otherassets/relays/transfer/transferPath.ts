// Whether, and how, a transfer can go through the transfer relay.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type {
  TransferGaslessAsset,
  TransferGaslessChain,
  TransferGaslessEligibility,
  TransferGaslessToken,
} from "./transferRecords";

/**
 * "first": the transfer comes with an approval that the relay pays for. "subsequent": the relay may already spend the
 * tokens. "needs_onchain_approve": the sender has to pay for an approval before the relay accepts the transfer.
 */
export type TransferGaslessSendPath = "first" | "subsequent" | "needs_onchain_approve";

const CHAINS: Partial<Record<string, TransferGaslessChain>> = {
  "bnb-smart-chain": "bsc",
  ethereum: "ethereum",
};
const TOKENS: Partial<Record<string, TransferGaslessToken>> = { USDT: "usdt", USDC: "usdc" };

export const transferGaslessChainForNetwork = (
  network: OtherAssetsNetwork,
): TransferGaslessChain | undefined => CHAINS[network];

export const transferGaslessTokenForSymbol = (symbol: string): TransferGaslessToken | undefined =>
  Object.hasOwn(TOKENS, symbol) ? TOKENS[symbol] : undefined;

export const findTransferGaslessAsset = (
  assets: readonly TransferGaslessAsset[] | undefined,
  chain: TransferGaslessChain | undefined,
  token: TransferGaslessToken | undefined,
): TransferGaslessAsset | undefined =>
  chain &&
  token &&
  assets?.find(
    (asset) => asset.chain === chain && transferGaslessTokenForSymbol(asset.symbol) === token,
  );

const wholeNumber = (text: string | undefined): bigint | undefined =>
  /^\s*-?\d+\s*$/.test(text ?? "") ? BigInt(text!) : undefined;

/** An invalid fee counts as zero. */
export function transferGaslessFeeRaw(asset: TransferGaslessAsset | undefined): bigint {
  const fee = wholeNumber(asset?.gasless_fee_value) ?? 0n;
  return fee > 0n ? fee : 0n;
}

export const isTransferGaslessFirstPathEligible = (
  eligibility: TransferGaslessEligibility,
): boolean =>
  eligibility.approval_sponsorship_available === true &&
  eligibility.approval_sponsorship_reason === "ELIGIBLE" &&
  wholeNumber(eligibility.allowance || "0") === 0n;

/** `spendAmount` is the recipient's amount plus the fee, in the relay asset's base units. */
export function resolveTransferGaslessSendPath({
  useGasless,
  transferAsset,
  eligibility,
  spendAmount,
}: {
  useGasless: boolean;
  transferAsset: TransferGaslessAsset | undefined;
  eligibility: TransferGaslessEligibility | undefined;
  spendAmount: bigint;
}): TransferGaslessSendPath | undefined {
  if (!useGasless || !transferAsset || !eligibility) return undefined;
  if (isTransferGaslessFirstPathEligible(eligibility)) return "first";
  const allowance = wholeNumber(eligibility.allowance) ?? 0n;
  return allowance >= spendAmount ? "subsequent" : "needs_onchain_approve";
}

/** Parameters for opening the transfer's summary. */
export const buildTransferGaslessNavigateParams = ({
  useGasless,
  path,
  feeRaw,
}: {
  useGasless: boolean;
  path: TransferGaslessSendPath | undefined;
  feeRaw: bigint;
}) =>
  useGasless && (path === "first" || path === "subsequent")
    ? {
        useGasless: true as const,
        transferGaslessPath: path,
        transferGaslessFee: feeRaw.toString(),
      }
    : {};

/** Rounds down if there are fewer decimals afterward. */
export function scaleTokenAmountRaw(
  amount: bigint,
  fromDecimals: number,
  toDecimals: number,
): bigint {
  const more = toDecimals - fromDecimals;
  return more >= 0 ? amount * 10n ** BigInt(more) : amount / 10n ** BigInt(-more);
}
