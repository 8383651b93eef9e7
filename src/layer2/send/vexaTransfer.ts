// A payment on the layer-2 chain, from its terms to the chain. It goes out as a kept transfer: what has been signed is
// on the device before it is sent, and the same payment is made at most once, whatever answer is lost.
import { bn } from "@/base/amounts/decimal";
import type { NetworkMode } from "@/base/config/networkModes";

type CoinPayment = { mode: "native" };
type TokenPayment = {
  mode: "token";
  tokenSymbol: string;
  tokenDecimals: number;
  tokenContractAddress: string;
};
/** `amount` in whole coins or tokens. */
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
  /** With its unit. */
  estimatedFee: string;
  nativeSymbol: string;
  /** In ms. */
  timestamp: number;
};

export type VexaTransfer = {
  networkMode: NetworkMode;
  from: string;
  to: string;
  /** In base units of coin or token. */
  units: string;
  /** Of the token; without it the chain's own coin is sent. */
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

/** Names the payment: "1.5" and "1.50" to one address, however it is written, are the same one. */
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
