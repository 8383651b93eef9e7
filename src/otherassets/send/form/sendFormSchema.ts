// Validates the send form for one asset, balance, and network.
import {
  type BitcoinNet,
  normalizeBitcoinAddress,
  validateBitcoinAddress,
} from "@/base/addresses/bitcoinAddress";
import { checkedEvmAddress, isEvmRecipient } from "@/base/addresses/evmAddress";
import { isValidSolanaRecipient } from "@/base/addresses/solanaAddress";
import { parseTronRecipient } from "@/base/addresses/tronAddress";
import {
  normalizeZcashAddress,
  zcashAddressIssue,
  type ZcashNet,
} from "@/base/addresses/zcashAddress";
import { bn } from "@/base/amounts/decimal";
import {
  isEvmNetwork,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_NETWORK,
} from "@/base/config/otherAssets";
import type { TextKey } from "@/i18n/keys";
import { withPoint } from "@/send/form/typedAmount";
import { BITCOIN_ADDRESS_ERROR_KEY } from "../../chains/bitcoin/bitcoinFailureKeys";
import { ZCASH_ADDRESS_ERROR_KEY } from "../../chains/zcash/zcashFailureKeys";

export type OtherAssetsSendFormValues = {
  assetSymbol: string;
  network: string;
  address: string;
  amount: string;
};
/**
 * A field without a problem is undefined, so the keys alone don't tell whether the form is valid.
 */
type SendFormProblems = Partial<Record<keyof OtherAssetsSendFormValues, TextKey>>;

const INVALID = "otherAssets:send.invalidAddress";
/**
 * Typed as plain strings so that `includes` accepts whatever the form holds, including an empty
 * network.
 */
const NETWORKS: readonly string[] = Object.values(SUPPORTED_OTHER_ASSETS_NETWORK);

export const sanitizeAmountStr = (text: string): string => withPoint(text) || "0";

/** In base units. 0 if the text isn't an amount. */
export function parseAmountUnits(text: string, decimals: number): bigint {
  // With 6 decimals, "0,5" becomes 0.5 and then 500000.
  const units = bn(sanitizeAmountStr(text)).shiftedBy(decimals);
  // Text that isn't a number, and a negative amount, end as 0. `toFixed(0)` writes all digits out,
  // since `BigInt` can't read exponent notation such as "1e+21".
  return units.isFinite() && units.gt(0) ? BigInt(units.integerValue().toFixed(0)) : 0n;
}

/** For an address that isn't empty. */
export function recipientProblem(
  network: OtherAssetsNetwork,
  address: string,
  bitcoinNet: BitcoinNet | undefined,
  zcashNet: ZcashNet | undefined,
): TextKey | undefined {
  // EVM networks share one check, and the others need their own case below. A network without one
  // would fall out of the switch and return undefined, which callers read as "no problem".
  if (isEvmNetwork(network)) return isEvmRecipient(address) ? undefined : INVALID;
  switch (network) {
    case "bitcoin": {
      if (!bitcoinNet) return INVALID;
      const check = validateBitcoinAddress(address, bitcoinNet);
      return check.ok ? undefined : BITCOIN_ADDRESS_ERROR_KEY[check.reason];
    }
    case "zcash": {
      // A missing network setting counts as an invalid address, as it does for Bitcoin above.
      const issue = zcashNet ? zcashAddressIssue(address, zcashNet) : "invalid";
      return issue ? ZCASH_ADDRESS_ERROR_KEY[issue] : undefined;
    }
    case "solana":
      return isValidSolanaRecipient(address) ? undefined : INVALID;
    case "tron":
      return parseTronRecipient(address) ? undefined : INVALID;
  }
}

/** The address in its standard form. May be undefined if it isn't valid on the network. */
export function normalizeRecipient(
  network: OtherAssetsNetwork,
  address: string,
  bitcoinNet: BitcoinNet,
  zcashNet: ZcashNet,
): string | undefined {
  // An EVM address that fails the check comes back as typed, and a Solana address is returned
  // without a check. A result therefore doesn't prove that the address is valid;
  // `recipientProblem` decides that.
  if (isEvmNetwork(network)) return isEvmRecipient(address) ? checkedEvmAddress(address) : address;
  switch (network) {
    case "bitcoin":
      return normalizeBitcoinAddress(address, bitcoinNet);
    case "zcash":
      return normalizeZcashAddress(address, zcashNet) ?? undefined;
    case "solana":
      return address;
    case "tron":
      // Also turns the hex form into the usual one starting with "T".
      return parseTronRecipient(address);
  }
}

/** `balance` is in base units. */
export function createSendOtherAssetsFormSchema(
  decimals: number,
  balance: bigint,
  network: OtherAssetsNetwork | "" | undefined,
  bitcoinNet?: BitcoinNet,
  zcashNet?: ZcashNet,
) {
  // Compares whole base units, so no precision is lost. Spending exactly the balance is allowed,
  // and 0 isn't reported as a problem.
  const amountProblem = (amount: string): TextKey | undefined => {
    if (amount === "") return "otherAssets:send.amountRequired";
    return parseAmountUnits(amount, decimals) > balance
      ? "wallet:send.insufficientBalance"
      : undefined;
  };
  // The address is checked against the `network` given to the schema, not `values.network`, so the
  // schema must be created again when the network changes. `valuesOf` doesn't check anything. It
  // drops leading zeros only before another digit: "007" becomes "7" and "00.5" becomes "0.5",
  // while "0" stays.
  return {
    problemsOf(values: OtherAssetsSendFormValues): SendFormProblems {
      // Trimmed first, so that spaces alone count as empty and `recipientProblem` gets some text.
      const address = values.address.trim();
      return {
        address:
          address === ""
            ? "otherAssets:send.requiredAddress"
            : network
              ? recipientProblem(network, address, bitcoinNet, zcashNet)
              : undefined,
        amount: amountProblem(values.amount.trim()),
        assetSymbol: values.assetSymbol.trim() ? undefined : "otherAssets:send.assetRequired",
        network: NETWORKS.includes(values.network) ? undefined : "otherAssets:send.networkRequired",
      };
    },

    /** Cleaned up for the summary. */
    valuesOf: (values: OtherAssetsSendFormValues): OtherAssetsSendFormValues => ({
      network: values.network,
      address: values.address.trim(),
      assetSymbol: values.assetSymbol.trim(),
      amount: withPoint(values.amount).replace(/^0+(?=\d)/, ""),
    }),
  };
}
