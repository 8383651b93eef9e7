// The terms of a payment on the layer-2 chain. It's sent as a kept transfer: once signed, it's saved on the device
// before it's sent, and it's paid at most once, even if a response is lost.
import { bn } from "@/base/amounts/decimal";
import type { NetworkMode } from "@/base/config/networkModes";

type CoinPayment = { mode: "native" };
type TokenPayment = {
  mode: "token";
  tokenSymbol: string;
  tokenDecimals: number;
  tokenContractAddress: string;
};
/** `amount` is in whole coins or tokens. */
export type VexaTransactionSummaryParams = { recipient: string; amount: string } & (
  | CoinPayment
  | TokenPayment
);

export type VexaTransactionResultParams = {
  txHash: string;
  networkMode: NetworkMode;
  assetSymbol: string;
  amount: string;
  fromAddress: string;
  toAddress: string;
  /** Includes the unit. */
  estimatedFee: string;
  nativeSymbol: string;
  /** In ms. */
  timestamp: number;
};

export type VexaTransfer = {
  networkMode: NetworkMode;
  from: string;
  to: string;
  /** In base units of the coin or token. */
  units: string;
  /** The token's contract. If undefined, the chain's native coin is sent. */
  contract?: string;
};

const COIN_DECIMALS = 18;

export function transferOf(
  params: VexaTransactionSummaryParams,
  { networkMode, from }: Pick<VexaTransfer, "networkMode" | "from">,
): VexaTransfer {
  const isToken = params.mode === "token";
  const decimals = isToken ? params.tokenDecimals : COIN_DECIMALS;
  return {
    networkMode,
    from,
    to: params.recipient,
    units: bn(params.amount).shiftedBy(decimals).toFixed(0),
    contract: isToken ? params.tokenContractAddress : undefined,
  };
}

/**
 * Identifies the payment. "1.5" and "1.50" to the same address get the same key, even if the address is capitalized
 * differently.
 */
export const keyOfTransfer = ({
  networkMode,
  from,
  to,
  units,
  contract = "native",
}: VexaTransfer) =>
  [networkMode, from.toLowerCase(), to.toLowerCase(), units, contract.toLowerCase()].join("|");

export const transferRefOf = (transfer: VexaTransfer) => ({
  networkMode: transfer.networkMode,
  network: "vexa",
  address: transfer.from,
  key: keyOfTransfer(transfer),
});
