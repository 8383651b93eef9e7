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
 * For an order whose payment was signed and is not known to have arrived. The way leads to that very payment, never to
 * another one, and only as long as somebody would count it.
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
