/*
 * Supplies the fee terms of a token payment and, where allowed, the toggle that changes them. Both
 * read the same choice, so switching the toggle changes the terms on the next render.
 */
import { toSubUnits } from "@/base/amounts/kelv";
import type { PaymentPlugin, PaymentTerms } from "../../payment/confirm/plugin";
import { GaslessFeeToggle } from "../form/GaslessFeeToggle";
import { useNvtGaslessChoice } from "../useNvtGaslessChoice";
import type { NvtSendSummaryParams } from "./tokenPaymentParams";

type FeeChoice = PaymentPlugin & { terms: Pick<PaymentTerms, "fee"> };
type Paid = Pick<
  NvtSendSummaryParams,
  "identifier" | "unitScale" | "symbol" | "chooseFee" | "gasless"
>;

/**
 * How the network fee of a payment in tokens is paid. The user chooses on the summary, or has already chosen in the
 * form.
 */
export function useFeeChoice(payment: Paid): FeeChoice {
  const { identifier, unitScale, symbol, chooseFee, gasless = false } = payment;
  const choice = useNvtGaslessChoice(identifier, unitScale);
  // With `chooseFee` set, a `gasless` value from the form has no effect.
  const isInToken = chooseFee ? choice.useGasless : gasless;
  // `fixedFee` is used as it is, whereas the default gas fee is in KELV and needs converting.
  const subUnits = isInToken ? choice.fixedFee : toSubUnits(choice.defaultGasFee);
  return {
    terms: { fee: { subUnits, isInToken } },
    // Once the terms are agreed, the toggle stays visible but is locked.
    feeChoice: (isAgreed) =>
      chooseFee &&
      choice.isGaslessVisible && (
        <GaslessFeeToggle
          symbol={symbol}
          fee={choice.fixedFeeText}
          value={isInToken}
          onChange={choice.setUseGasless}
          disabled={isAgreed}
        />
      ),
  };
}
