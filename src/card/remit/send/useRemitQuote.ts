import { bn } from "@/base/amounts/decimal";
import { useDebouncedValue } from "@/base/async/useDebouncedValue";
import { useNvtGaslessChoice } from "@/chain/tokens/useNvtGaslessChoice";
import type { BrelRemitCorridorRecord, BrelRemitSettingsRecord } from "../../client/remitCalls";
import { remitQueries, useRemitQuery } from "../access/remitQueries";
import type { RemitPaymentToken } from "../access/useRemitPaymentToken";
import type { RemitMessage } from "../form/remitMessage";
import { validateReceiverAmount, validateRemitTotal } from "./remitAmounts";

const DEBOUNCE_MS = 500;

type Inputs = {
  settings: BrelRemitSettingsRecord;
  corridor: BrelRemitCorridorRecord | undefined;
  /** As typed. */
  amount: string;
  /** The user has left the field or requested a quote. */
  isTouched: boolean;
  token: RemitPaymentToken;
};

/** The price of the typed amount, fetched when the user pauses typing. */
export function useRemitQuote({ settings, corridor, amount, isTouched, token }: Inputs) {
  const typed = amount.trim();
  const debounced = useDebouncedValue(typed, DEBOUNCE_MS) ?? "";
  const problemOf = (text: string) => corridor && validateReceiverAmount(settings, corridor, text);
  const canFetch = corridor !== undefined && debounced !== "" && !problemOf(debounced);
  const query = useRemitQuery(
    remitQueries.quote(
      corridor ?? { payout_currency: "", transfer_type_id: "", payout_method_id: "" },
      debounced,
    ),
    { enabled: canFetch },
  );
  const problem = typed || isTouched ? problemOf(amount) : undefined;
  const isCurrent = canFetch && debounced === typed;
  const quote = isCurrent ? query.data : undefined;

  const gasless = useNvtGaslessChoice(token.identifier, token.unitScale);
  const feeInToken = gasless.useGasless ? gasless.fixedFeeText : "0";
  const spendable = bn(token.spendable).minus(feeInToken).toFixed();
  const totalProblem = (): RemitMessage | undefined => {
    if (!quote || token.isLoading || token.hasFailed) return undefined;
    if (token.hasNone) return { key: "remit:validation.amountOverSpendable" };
    return validateRemitTotal(quote.total_tovi, spendable, token.unitScale);
  };
  return {
    query,
    /** Only for the current amount, never for an earlier one. */
    quote,
    problem,
    totalProblem: totalProblem(),
    /** There is a price to show, or to wait for. */
    isPriced: canFetch && typed !== "" && !problem,
    gasless,
    hasGasShortfall:
      !gasless.isGaslessVisible &&
      gasless.isKelvBalanceKnown &&
      gasless.kelvGasShortfall !== undefined,
  };
}

export type RemitQuote = ReturnType<typeof useRemitQuote>;
