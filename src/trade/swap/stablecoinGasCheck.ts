// If the network fee is to be paid in the stablecoin, these checks run before the order is created. They make sure that
// the fee is still the one that the user was shown.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
} from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import {
  resolveTransferGaslessSendPath,
  transferGaslessFeeRaw,
} from "@/otherassets/relays/transfer/transferPath";
import {
  hasSwapTransferGaslessFeeChanged,
  hasSwapUsdtGasConfigChanged,
  resolveSwapTransferGaslessSubmitBlock,
  SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE,
  SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE,
  SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE,
  SWAP_USDT_GAS_FEE_REFRESHED_CODE,
} from "@/swap/gasless/gasPayment";
import type { OtherAssetsSwapProgressParams } from "@/swap/progress/useSwapProgress";
import type { StablePairOption } from "./swapFormState";
import type { StablecoinGas } from "./useStablecoinGas";

/** A code for the reason why no order can be created. */
type Rejection = { problem: string };
type Terms = { transferGasless?: OtherAssetsSwapProgressParams["transferGasless"] };

/** For Tron, where the swap relay itself forwards the deposit. */
export async function checkForwarderFee(
  shown: StablePairOption,
  readPairs: () => Promise<readonly StablePairOption[] | undefined>,
): Promise<Rejection | Terms> {
  const pairs = await readPairs();
  if (!pairs) return { problem: SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE };
  const now = pairs.find(({ chain, token }) => chain === shown.chain && token === shown.token);
  return hasSwapUsdtGasConfigChanged(shown, now)
    ? { problem: SWAP_USDT_GAS_FEE_REFRESHED_CODE }
    : {};
}

export async function checkTransferRelay(
  { relayAsset, readRelayTerms }: Pick<StablecoinGas, "relayAsset" | "readRelayTerms">,
  amount: bigint,
  { accountName, network }: { accountName: string; network: OtherAssetsNetwork },
): Promise<Rejection | Terms> {
  const hasJob = () =>
    selectActiveTransferGaslessJob(useTransferGaslessFlowStore.getState(), accountName, network) !==
    undefined;
  if (hasJob()) return { problem: SWAP_TRANSFER_GASLESS_IN_FLIGHT_CODE };
  const terms = await readRelayTerms();
  if (!terms) return { problem: SWAP_USDT_GAS_FEE_REFRESH_FAILED_CODE };
  if (hasSwapTransferGaslessFeeChanged(relayAsset, terms.asset)) {
    return { problem: SWAP_USDT_GAS_FEE_REFRESHED_CODE };
  }
  const fee = transferGaslessFeeRaw(terms.asset);
  const path = resolveTransferGaslessSendPath({
    useGasless: true,
    transferAsset: terms.asset,
    eligibility: terms.eligibility,
    spendAmount: amount + fee,
  });
  const problem = resolveSwapTransferGaslessSubmitBlock({ path, jobInFlight: hasJob() });
  if (problem) return { problem };
  return path === "first" || path === "subsequent"
    ? { transferGasless: { path, fee: String(fee) } }
    : { problem: SWAP_TRANSFER_GASLESS_UNAVAILABLE_CODE };
}
