// What a transaction of the layer-2 chain did to an account, for rows and details alike.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { bn, floor } from "@/base/amounts/decimal";
import { fromBaseUnits } from "@/otherassets/assets/units";
import type { VexaTokenTransfer, VexaTransaction } from "../chain/explorer";

/** Of the chain's own coin. */
const COIN_DECIMALS = 18;
const MAX_FRACTION_DIGITS = 6;

const isWholeNumber = (text: string | undefined): text is string => /^\d+$/.test(text ?? "");

/** As the device writes numbers. */
export function formatForLocale(text: string, maxDigits = MAX_FRACTION_DIGITS): string {
  const amount = Number(text);
  if (!Number.isFinite(amount)) return "0";
  return amount.toLocaleString(undefined, {
    minimumFractionDigits: 2,
    maximumFractionDigits: maxDigits,
  });
}

/** Exact; what is no whole number of wei is nothing. */
export const coinsOfWei = (wei: string | undefined): string => fromBaseUnits(wei, COIN_DECIMALS);

type VexaMove = {
  isSent: boolean;
  /** The chain has refused it: nothing was moved. */
  isFailed: boolean;
  /** Without its sign. */
  amount: string;
};

export const amountWithSign = ({ isSent, amount }: VexaMove): string =>
  `${isSent ? "-" : "+"}${amount}`;

export const coinMove = (
  { from, value, status }: Pick<VexaTransaction, "from" | "value" | "status">,
  address: string,
): VexaMove => ({
  isSent: isSameAddress(from.hash, address),
  isFailed: status === "error",
  amount: formatForLocale(coinsOfWei(value)),
});

/** Tokens are cut where coins are rounded: nobody shall see more than there is. */
function tokenAmount({ value = "", decimals }: NonNullable<VexaTokenTransfer["total"]>): string {
  if (!decimals || !isWholeNumber(value)) return value;
  return floor(bn(value).shiftedBy(-decimals), Math.min(decimals, MAX_FRACTION_DIGITS));
}

export const tokenMove = (
  { from, total = {} }: Pick<VexaTokenTransfer, "from" | "total">,
  address: string,
): VexaMove => ({
  isSent: isSameAddress(from.hash, address),
  // A failed transfer leaves no trace among the transfers.
  isFailed: false,
  amount: formatForLocale(tokenAmount(total)),
});

const capitalized = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/** "Contract Call" for "contract_call"; nothing where the explorer names no type. */
export function typeTitle([type]: readonly string[] = []): string | undefined {
  if (!type) return undefined;
  if (type === "coin_transfer" || type === "token_transfer") return "Transfer";
  return type.split("_").map(capitalized).join(" ");
}

/** "coin transfer" for "coin_transfer". */
export const typeText = ([type]: readonly string[] = [], isSent: boolean): string =>
  type?.replaceAll("_", " ") || (isSent ? "send" : "receive");

export const inTitleCase = (words: string): string => words.split(" ").map(capitalized).join(" ");
