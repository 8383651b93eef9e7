// The swap form shows one record, whoever has made it: the logic of swaps against stablecoins, or that of swaps against
// the coins of other chains, by way of Thorchain.
import { isFirstLoad, isUnavailable } from "@/base/query/useApiState";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { SwapGasPaymentMethod, SwapPairOption } from "@/swap/gasless/gasPayment";
import type { SwapDirection } from "@/swap/relay/order";
import type { ThorchainPriceImpactWarning } from "./priceImpact";

export type StablePairOption = SwapPairOption & { source?: undefined };

export type ThorchainPairOption = {
  source: "thorchain";
  /** As the relay calls it. */
  chain: string;
  /** In lower case. */
  token: string;
  decimals: number | undefined;
  /** The user's own on that chain. */
  address: string;
  /** Listed, but not to be traded now. */
  available: boolean;
  reason: string | undefined;
};

/** What the dollar token is swapped against. */
export type TradePairOption = StablePairOption | ThorchainPairOption;

export type FieldError =
  /** The wallet's chain has not told what it holds. */
  | "balanceUnread"
  | "insufficient"
  | "changePending"
  /** It would do for the amount alone. */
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
  /** They may still come, and the form waits for them: see `awaitsPairs`. */
  isLoadingPairs: boolean;
  setPair: (pair: TradePairOption) => void;

  /** As it stands in the field. */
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
  /** Without separators. */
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
  /** Of a sell: its network fee can be paid in the token. */
  nvtGasEligible: boolean;
  useNvtGas: boolean;
  setUseNvtGas: (on: boolean) => void;
  nvtGasFeeText: string | undefined;
  /** Of a buy: the same in the stablecoin that pays it. */
  usdtGasEligible: boolean;
  mustUseUsdtGas: boolean;
  isGaslessSelected: boolean;
  setGasPaymentMethod: (method: SwapGasPaymentMethod) => void;
  usdtGasFeeText: string | undefined;
  gaslessTokenSymbol: string;
  /** The token that a sell pays with, whose balance may be waiting. */
  spendWaitNvt: NvtItem | undefined;
  spendWaitFeeSubUnit: string | undefined;

  // Of Thorchain alone
  minimumOutDisplay?: string;
  quoteError?: string;
  isQuoteLoading: boolean;
  priceImpactWarning?: ThorchainPriceImpactWarning;
  solanaRentDisplay?: string;
  maintenanceBlocked: boolean;

  /** A code, or the relay's own words. */
  submitError: string | undefined;
  submitErrorIsGasless: boolean;
  canSubmit: boolean;
  /** Also when all that a press would do is tell why it can't go on. */
  canPressSubmit: boolean;
  isSubmitting: boolean;
  /** An earlier deposit of this wallet on Tron has to end first. */
  isTronNonceBlocking: boolean;
  isNonceLoading: boolean;
  isLargeSellOrder: boolean;
  largeOrderThreshold: string | number | undefined;

  accountName: string;
  kelvShortAddress: string;
  /** The user's own, on the pair's chain. */
  counterpartyAddress: string;
  /** Resolves to whether the order's screen was opened. */
  submit: () => Promise<boolean>;
};

/**
 * What could not be read is asked for again: a form with nothing typed gives way meanwhile, and one in which somebody
 * has typed stays.
 */
export const awaitsPairs = (offered: Parameters<typeof isFirstLoad>[0], isTyped: boolean) =>
  isFirstLoad(offered) || (isTyped && isUnavailable(offered));

/** The one whose pair the user has picked; where that has none to offer, the other. */
export function activeForm<Form extends Pick<SwapFormState, "selectedPair" | "isLoadingPairs">>(
  source: "stable" | "thorchain",
  stable: Form,
  thorchain: Form,
): Form {
  const [wanted, other] = source === "thorchain" ? [thorchain, stable] : [stable, thorchain];
  return wanted.selectedPair || wanted.isLoadingPairs || !other.selectedPair ? wanted : other;
}
