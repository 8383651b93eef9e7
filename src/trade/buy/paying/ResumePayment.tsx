import { useNavigation } from "@react-navigation/native";
import { useServiceNow } from "@/base/http/useServiceNow";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { expiresAtOf, type PayOrderDetails } from "../payOrder";
import type { PaymentFinding } from "./usePaymentFindingStore";

type Props = { order: PayOrderDetails; finding: PaymentFinding };

/**
 * For an order whose payment was signed but may not have arrived. The button resumes that payment instead of starting a
 * new one. It disappears when the order expires, since the service doesn't count later payments.
 */
export function ResumePayment({ order, finding: { summary } }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const expiresAt = expiresAtOf(order) ?? 0;
  const now = useServiceNow(getBuyKelvBaseURL(useCurrentAccountNetworkMode()), expiresAt);
  return (
    <>
      <FieldMessage tone="warning">{t("swap.nvtGas.errors.unknown")}</FieldMessage>
      {summary && now < expiresAt && (
        <Button
          onPress={() =>
            navigation.navigate("otherAssetsSendSummary", { ...summary, isResumed: true })
          }
        >
          {t("send.resumeTransfer")}
        </Button>
      )}
    </>
  );
}
