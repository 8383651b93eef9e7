/*
 * Gives screens for issuer transactions one pair of handlers for the end of a payment. Success
 * refreshes the token queries and opens the summary, while failure shows a toast and refreshes
 * only if the outcome is unknown.
 */
import { useNavigation } from "@react-navigation/native";
import { DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import type { PaymentResult } from "../../payment/makeSignSend";
import { refreshTokens } from "../tokenQueries";
import type { NvtTransactionSummaryParams } from "./routes";

/**
 * The caller supplies everything but the hash and the time, which are known only once the
 * transaction has been sent.
 */
type Done = Omit<NvtTransactionSummaryParams, "txHash" | "timestamp">;

/** Shows how an issuer's transaction ended: on the result screen, or in a toast if it failed. */
export function useIssuerResult(failedKey: TextKey) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  return {
    succeed: ({ sendResult }: PaymentResult, done: Done) => {
      refreshTokens();
      // `sendResult` is spread last, so its fields win over fields of the same name in `done`.
      navigation.navigate("nvtTransactionSummary", { ...done, ...sendResult });
    },
    fail: (error: Error, isOutcomeUnknown: boolean) => {
      // The transaction may have gone through anyway.
      if (isOutcomeUnknown) refreshTokens();
      // An unknown outcome gets a warning with fixed texts, so that the user isn't told of a
      // failure that may not have happened.
      toast.show({
        type: isOutcomeUnknown ? "warning" : "error",
        position: "bottom",
        text1: t(isOutcomeUnknown ? "wallet:send.transactionStillUnderProcessing" : failedKey),
        text2: isOutcomeUnknown
          ? t("wallet:send.pleaseCheckTheStatusLaterInTransactionHistory")
          : error.message,
        bottomOffset: DEFAULT_TAB_SAFE_TOAST_OFFSET_ANDROID,
      });
    },
  };
}
