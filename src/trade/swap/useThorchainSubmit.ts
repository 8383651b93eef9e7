/*
 * Turns the quote on display into an order when the user submits the form. The outer function
 * guards against maintenance and double presses, then runs the inner one, which checks the quote's
 * age and places the order. Problems that the placing step returns go straight to the form, while
 * thrown errors are caught in the outer function and turned into codes. Depending on the code, the
 * quote is also dropped or the pair marked as disabled.
 */
import { StackActions, useNavigation } from "@react-navigation/native";
import { useRef, useState } from "react";
import type { SwapOwner } from "@/swap/form/createOrder";
import { mayHaveArrived, SWAP_MAINTENANCE_CODE } from "@/swap/form/submitErrors";
import type { SwapRequestSigner } from "@/swap/relay/requestSigning";
import { SWAP_CREATE_TIMEOUT_CODE } from "@/swap/relay/swapRelayClient";
import { mapThorchainSubmitError } from "@/swap/thorchain/relay/thorchainErrors";
import { useCreateThorchainOrder } from "@/swap/thorchain/relay/thorchainQueries";
import { useInFront } from "@/ui/navigation/useInFront";
import { placeThorchainOrder, type ThorchainOrderParams } from "./placeThorchainOrder";
import {
  ASSET_DISABLED_CODE,
  QUOTE_EXPIRED_CODE,
  type useThorchainQuotes,
} from "./useThorchainQuotes";

const QUOTE_CHANGED_CODE = "quote_changed";

type Form = {
  owner: SwapOwner;
  signer: SwapRequestSigner | undefined;
  quotes: ReturnType<typeof useThorchainQuotes>;
  /** Undefined while the form can't be submitted. */
  orderParams: Omit<ThorchainOrderParams, "quoteId"> | undefined;
  isUnderMaintenance: boolean;
  /** Called if the relay has disabled the pair. */
  onDisabled: () => void;
  /** Receives a code, or undefined when a new attempt starts. */
  onError: (code: string | undefined) => void;
  /** Called once the order's page has replaced the form. */
  onOpened: () => void;
};

/** Creates an order for the quote that's shown, and replaces the form with the order's page. */
export function useThorchainSubmit(form: Form) {
  const { owner, signer, quotes, orderParams, onError } = form;
  const navigation = useNavigation();
  const isInFront = useInFront();
  const { mutateAsync: createOrder } = useCreateThorchainOrder(owner.networkMode);
  // A ref changes at once, while state only changes with the next render. A second press before
  // that render would still see `isSubmitting` as false.
  const isRunning = useRef(false);
  const [isSubmitting, setIsSubmitting] = useState(false);

  const makeOrder = async (): Promise<boolean> => {
    const { quote } = quotes;
    if (!orderParams || !signer || !quote) return false;
    // Checked at the moment of the press, because a quote can run out without a render. No order
    // is sent then: the user first gets to see the replacement.
    if (quotes.hasExpired()) {
      quotes.drop();
      onError(QUOTE_EXPIRED_CODE);
      return false;
    }
    const { isOpened, problem } = await placeThorchainOrder(
      owner,
      { ...orderParams, quoteId: quote.quote_id },
      {
        createOrder: (body) => createOrder({ signer, body }),
        isInFront,
        openOrder: (orderId) => {
          const params = { kind: "thorchain", orderId, view: "summary" };
          // Replaces the form instead of pushing on top of it, so going back doesn't return to a
          // form whose quote has been used.
          navigation.dispatch(StackActions.replace("tradeOrderDetail", params));
        },
      },
    );
    // Not exclusive: a problem can be reported whether or not the order's page was opened.
    if (problem) onError(problem);
    if (isOpened) form.onOpened();
    return isOpened;
  };

  // Resolves to true only if the order's page was opened. Failures are reported through `onError`
  // and don't reject.
  const submit = async (): Promise<boolean> => {
    if (form.isUnderMaintenance) {
      onError(SWAP_MAINTENANCE_CODE);
      return false;
    }
    if (isRunning.current) return false;
    isRunning.current = true;
    onError(undefined);
    setIsSubmitting(true);
    try {
      // The `await` matters. Without it, a rejection would skip the catch below, and `finally`
      // would allow a second order while the first is still being placed.
      return await makeOrder();
    } catch (error) {
      // Tested first, because an order whose response was lost may exist, and a plain failure
      // message would invite a duplicate.
      const code = mayHaveArrived(error)
        ? SWAP_CREATE_TIMEOUT_CODE
        : mapThorchainSubmitError(error).code;
      console.warn("[trade:thorchain] placing the order failed:", code, error);
      if (code === ASSET_DISABLED_CODE) {
        // Replaces the hook's state with one that has no quote, expiry or failure time, so neither
        // a refresh nor a retry is scheduled for this pair.
        quotes.markDisabled();
        form.onDisabled();
        onError(SWAP_MAINTENANCE_CODE);
        return false;
      }
      // The message asks the user to review the new quote, so request one.
      if (code === QUOTE_EXPIRED_CODE || code === QUOTE_CHANGED_CODE) quotes.drop();
      onError(code);
      return false;
    } finally {
      isRunning.current = false;
      setIsSubmitting(false);
    }
  };
  return { submit, isSubmitting };
}
