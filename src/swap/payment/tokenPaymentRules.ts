// Paying an order's deposit in a user token: the terms, the fee, and the error messages.
import { bn } from "@/base/amounts/decimal";
import { isUnsignedAmount, unsignedAmount } from "@/base/amounts/unsignedAmount";
import { fieldsOf } from "@/base/validation/fieldsOf";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { NODE_ERROR } from "@/chain/node/methods";
import { GAS_FEE_DEFAULT } from "@/chain/payment/feeRules";
import {
  getToviNvtGasBalanceError,
  getToviPaymentIdentifier,
} from "@/chain/tokens/toviPaymentRules";
import type { TextKey } from "@/i18n/keys";
import type { SwapOrder } from "../relay/order";

/** One account's order on one network. */
export type SwapNvtPaymentScope = {
  networkMode: string;
  /** The account's short address. */
  accountAddress: string;
  swapId: string;
};

/** The terms, fixed before anything is signed. */
export type SwapNvtPaymentChoice = {
  /** Identifies the token that the order is paid in. */
  identifier: string;
  /** In the token's sub-units. */
  amount: string;
  depositAddress: string;
  /** Whether the network fee is paid in the token. */
  gasless: boolean;
  /** In the token's sub-units. "0" if the fee is paid in KELV. */
  fee: string;
  decimals: number;
};

export type SwapNvtPaymentRecord = SwapNvtPaymentChoice & {
  /** Set once the payment is signed. */
  txHash?: string;
  signedTransactionData?: string;
  /** The node has the transaction. */
  submitted?: boolean;
};

export const swapNvtPaymentKey = ({
  networkMode,
  accountAddress,
  swapId,
}: SwapNvtPaymentScope): string => JSON.stringify([networkMode, accountAddress, swapId]);

export const swapNvtSellDraftKey = (networkMode: string, accountAddress: string): string =>
  JSON.stringify([networkMode, accountAddress]);

/** Whether these terms are exactly what the order asks for. */
export const matchesSwapNvtPayment = (
  { identifier: paid, amount, depositAddress }: SwapNvtPaymentChoice,
  order: Pick<SwapOrder, "direction" | "nvt_identifier" | "amount_in" | "deposit_address">,
  identifier: string,
): boolean =>
  order.direction === "sell_nvt" &&
  paid === identifier &&
  (!order.nvt_identifier || order.nvt_identifier === identifier) &&
  amount === order.amount_in &&
  depositAddress === order.deposit_address;

type Config = ServerConfig | null | undefined;

/** The sponsor's fee in the token's sub-units. Undefined if the fee can't be paid in the token. */
export function getSwapNvtGasFee(
  config: Config,
  networkMode: NetworkMode,
  identifier: string,
): string | undefined {
  const isPaymentToken =
    identifier !== "" && identifier === getToviPaymentIdentifier(networkMode, config);
  if (!config?.isNVTEnabled || !isPaymentToken) return undefined;
  const offer = config.nvtConfig?.find((entry) => entry.identifier === identifier);
  const { isGaslessTriggerVisible, fixedFee } = offer ?? {};
  return isGaslessTriggerVisible && fixedFee !== undefined ? String(fixedFee) : undefined;
}

/** In KELV sub-units. */
export const swapKelvFee = (config: Config): string =>
  bn(config?.defaultGasFee ?? GAS_FEE_DEFAULT)
    .times(DIVIDE_AMOUNT)
    .toFixed();

/** By default, the fee is paid in the token if there isn't enough KELV for it. `kelvSpendable` is in sub-units. */
export const isDefaultToviNvtGasless = (
  config: Config,
  networkMode: NetworkMode,
  identifier: string,
  allowed: boolean,
  kelvSpendable: string | undefined,
): boolean =>
  allowed &&
  getSwapNvtGasFee(config, networkMode, identifier) !== undefined &&
  isUnsignedAmount(kelvSpendable) &&
  bn(kelvSpendable).lt(swapKelvFee(config));

/** The largest amount that leaves enough for the fee. */
export function getSwapNvtMax(
  balance: string | undefined,
  fee: string | undefined,
): string | undefined {
  if (!isUnsignedAmount(balance) || !isUnsignedAmount(fee)) return undefined;
  const rest = BigInt(balance) - BigInt(fee);
  return String(rest > 0n ? rest : 0n);
}

/**
 * The largest amount that can be paid, in the token's sub-units. If the fee is paid in the token too, it's subtracted.
 */
export const maxTokenPayment = (
  spendable: bigint | undefined,
  { gasless, fee }: { gasless: boolean; fee: string | undefined },
): bigint | undefined =>
  gasless ? unsignedAmount(getSwapNvtMax(String(spendable ?? ""), fee)) : spendable;

export const hasSwapNvtBalance = (
  spendable: string | undefined,
  amount: string | undefined,
  fee: string | undefined,
): boolean => getToviNvtGasBalanceError(amount, spendable, fee) === undefined;

type Reason = "changed" | "unavailable" | "storage";

export class SwapNvtPaymentError extends Error {
  override readonly name = "SwapNvtPaymentError";

  constructor(readonly reason: Reason) {
    super(reason);
  }
}

/** The node's error code. */
export function nvtTransferErrorCode(failure: unknown): number | undefined {
  const { code } = fieldsOf(failure);
  const number = typeof code === "string" && code.trim() ? Number(code) : code;
  return Number.isInteger(number) ? (number as number) : undefined;
}

const REASON_TEXT = {
  changed: "otherAssets:swap.nvtGas.errors.changed",
  unavailable: "otherAssets:swap.nvtGas.errors.unavailable",
  storage: "otherAssets:swap.nvtGas.errors.storage",
} satisfies Record<Reason, TextKey>;

const CODE_TEXT: Partial<Record<number, TextKey>> = {
  [NODE_ERROR.NO_KELV_FOR_FEE]: "wallet:spendableBalance.gasInsufficient",
  [NODE_ERROR.TOKEN_BALANCE_TOO_LOW]: "otherAssets:swap.nvtGas.errors.insufficient",
  [NODE_ERROR.FUNDS_LOCKED]: "otherAssets:swap.nvtGas.errors.locked",
  [NODE_ERROR.SPONSORED_EXPIRED]: "otherAssets:swap.nvtGas.errors.expired",
  [NODE_ERROR.SPONSOR_LACKS_KELV]: "otherAssets:swap.nvtGas.errors.sponsorInsufficient",
};

const NOT_SPONSORED = "NVT identifier is not allowed for gasless transfer";

export function nvtTransferErrorKey(failure: unknown): TextKey {
  if (failure instanceof SwapNvtPaymentError) return REASON_TEXT[failure.reason];
  const code = nvtTransferErrorCode(failure);
  const message = failure instanceof Error ? failure.message : fieldsOf(failure).message;
  if (code === NODE_ERROR.INVALID_PARAMS && String(message).includes(NOT_SPONSORED))
    return REASON_TEXT.unavailable;
  return CODE_TEXT[code ?? 0] ?? "otherAssets:swap.nvtGas.errors.failed";
}
