import { useNavigation } from "@react-navigation/native";
import type { DecimalInput } from "@/base/amounts/decimal";
import { toast } from "@/base/toast/toast";
import { callbackPayload, mutateCallback } from "@/contacts/scanning/paymentCallback";
import { useTranslation } from "@/i18n/useTranslation";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { resolvePaymentRequest } from "./paymentRequest";

/**
 * Returns an `onScanned` for a scanner of payment requests. `spendable` is in sub-units. `onEnd` closes the scanner,
 * whether or not the request could be used. No screen scans payment requests yet.
 */
export function usePaymentRequest(spendable: DecimalInput, onEnd: () => void) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { shortAddress } = useCurrentAccount() ?? {};

  return async (text: string): Promise<void> => {
    const result = await resolvePaymentRequest(text, { shortAddress, spendable });
    if (result.kind === "rejected") {
      const text2 = result.hint && t(result.hint);
      toast.show({ type: "error", position: "bottom", text1: t(result.text), text2 });
    } else {
      const { callbackMemoUrl, txMemoData } = result.params;
      if (callbackMemoUrl && txMemoData && shortAddress) {
        await mutateCallback(callbackPayload(txMemoData, shortAddress), callbackMemoUrl);
      }
      navigation.navigate("transactionSummary", result.params);
    }
    onEnd();
  };
}
