// What the swap form shows. It's the same for both kinds of swaps: those against stablecoins, and those against coins
// of other chains, which go through Thorchain.
import { isFirstLoad, isUnavailable } from "@/base/query/useApiState";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { SwapGasPaymentMethod, SwapPairOption } from "@/swap/gasless/gasPayment";
import type { SwapDirection } from "@/swap/relay/order";
import type { ThorchainPriceImpactWarning } from "./priceImpact";

export type StablePairOption = SwapPairOption & { source?: undefined };

export type ThorchainPairOption = {
  source: "thorchain";
  /** The relay's name for the chain. */
  chain: string;
  /** In lowercase. */
  token: string;
  decimals: number | undefined;
  /** The user's own address on that chain. */
  address: string;
  /** False if the pair is listed, but can't be traded right now. */
  available: boolean;
  reason: string | undefined;
};

/** An asset that the dollar token can be swapped for. */
export type TradePairOption = StablePairOption | ThorchainPairOption;

export type FieldError =
  /** The balance couldn't be loaded from the wallet's chain. */
  | "balanceUnread"
  | "insufficient"
  | "changePending"
  /** The balance covers the amount, but not the fee as well. */
  | "gaslessInsufficient"
  | "belowMin"
  | "aboveMax"
  | "belowFee";

export type GasError =
  | "nativeGas"
  | "kelvGasInsufficient"
  | "kelvGasLocked"
  | "feeUnavailable"
  | "uneconomical"
  | "awaitingConfirmation"
  | "tooManyInputs"
  | "belowDust"
  | "feeRateTooHigh"
  | "senderBelowRent";

export type SwapFormState = {
  isThorchain: boolean;
  direction: SwapDirection;
  canFlip: boolean;
  onFlip: () => void;

  pairOptions: readonly TradePairOption[];
  selectedPair: TradePairOption | undefined;
  /** The form is waiting for its pairs: see `awaitsPairs`. */
  isLoadingPairs: boolean;
  setPair: (pair: TradePairOption) => void;

  /** As shown in the field. */
  amount: string;
  onChangeAmount: (typed: string) => void;
  onMax: () => void;
  receiveAmount: string;
  onChangeReceiveAmount: (typed: string) => void;
  isReceiveReadOnly: boolean;
  fromSymbol: string;
  toSymbol: string;
  fromBalanceDisplay: string | undefined;
  toBalanceDisplay: string | undefined;
  estimatedReceive: string;
  /** Without thousands separators. */
  estimatedReceiveValue: string;

  displayedFee: string | undefined;
  feeType: string;
  percentFeeAbsolute?: string;
  minAmountDisplay: string | undefined;
  maxAmountDisplay: string | undefined;
  fieldError: FieldError | undefined;
  gasError: GasError | undefined;

  nativeSymbol: string;
  gasFeeText: string | undefined;
  isGasFeeLoading: boolean;
  /** For sells: the network fee can be paid in the token. */
  nvtGasEligible: boolean;
  useNvtGas: boolean;
  setUseNvtGas: (on: boolean) => void;
  nvtGasFeeText: string | undefined;
  /** For buys: the network fee can be paid in the stablecoin. */
  usdtGasEligible: boolean;
  mustUseUsdtGas: boolean;
  isGaslessSelected: boolean;
  setGasPaymentMethod: (method: SwapGasPaymentMethod) => void;
  usdtGasFeeText: string | undefined;
  gaslessTokenSymbol: string;
  /** The token that a sell pays with. Part of its balance may still be pending. */
  spendWaitNvt: NvtItem | undefined;
  spendWaitFeeSubUnit: string | undefined;

  // Only for Thorchain
  minimumOutDisplay?: string;
  quoteError?: string;
  isQuoteLoading: boolean;
  priceImpactWarning?: ThorchainPriceImpactWarning;
  solanaRentDisplay?: string;
  maintenanceBlocked: boolean;

  /** A code, or the relay's own message. */
  submitError: string | undefined;
  submitErrorIsGasless: boolean;
  canSubmit: boolean;
  /** True even if a press would only show why the order can't be placed. */
  canPressSubmit: boolean;
  isSubmitting: boolean;
  /** An earlier deposit from this wallet on Tron has to finish first. */
  isTronNonceBlocking: boolean;
  isNonceLoading: boolean;
  isLargeSellOrder: boolean;
  largeOrderThreshold: string | number | undefined;

  accountName: string;
  kelvShortAddress: string;
  /** The user's own address on the pair's chain. */
  counterpartyAddress: string;
  /** Resolves to whether the order's screen was opened. */
  submit: () => Promise<boolean>;
};

/**
 * Whether the form waits for its pairs instead of making way for the other kind of swap. After a failure, it only waits
 * if the user has typed something.
 */
export const awaitsPairs = (offered: Parameters<typeof isFirstLoad>[0], isTyped: boolean) =>
  isFirstLoad(offered) || (isTyped && isUnavailable(offered));

/** The form for the kind of swap that the user picked, or the other one if only that one has a pair to offer. */
export function activeForm<Form extends Pick<SwapFormState, "selectedPair" | "isLoadingPairs">>(
  source: "stable" | "thorchain",
  stable: Form,
  thorchain: Form,
): Form {
  const [wanted, other] = source === "thorchain" ? [thorchain, stable] : [stable, thorchain];
  return wanted.selectedPair || wanted.isLoadingPairs || !other.selectedPair ? wanted : other;
}
