import { useRoute, type RouteProp } from "@react-navigation/native";
import { useEffect } from "react";
import { isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { fetchEndOfPayment } from "../../payment/screens/routes";
import type { NvtSendSummaryParams } from "../confirm/tokenPaymentParams";
import { TokenSummary } from "../confirm/TokenSummary";
import { GaslessFeeToggle } from "../form/GaslessFeeToggle";
import { useNvtGaslessChoice } from "../useNvtGaslessChoice";
import { usePaymentBalance } from "../usePaymentBalance";
import type { TokenRoutes } from "./routes";

/**
 * Where every payment in tokens ends up, whoever has asked for it. A feature with orders of its own joins here: a
 * parameter with the order, and a component like `WithFeeChoice` that adds the order's errand to the summary.
 */
export function NVTSendSummary() {
  const { params: payment } = useRoute<RouteProp<TokenRoutes, "nvtSendSummary">>();
  const account = useCurrentAccount();
  useEffect(fetchEndOfPayment, []);
  if (!account || !isDAZAccount(account)) return null;
  const Payment = payment.chooseFee ? WithFeeChoice : Plain;
  return <Payment payment={payment} account={account} />;
}

type Props = { payment: NvtSendSummaryParams; account: DAZAccount };

/** The form before has looked at the balances, and knows how the fee is paid. */
function Plain({ payment, account }: Props) {
  const { fixedFee, defaultGasFee } = useNvtGaslessChoice(payment.identifier, payment.unitScale);
  const fee = { isInToken: payment.gasless === true, fixedFee, defaultGasFee };
  return <TokenSummary payment={payment} account={account} fee={fee} />;
}

function WithFeeChoice({ payment, account }: Props) {
  const { identifier, unitScale, symbol } = payment;
  const choice = useNvtGaslessChoice(identifier, unitScale);
  const { useGasless: isInToken, fixedFee, defaultGasFee } = choice;
  const balance = usePaymentBalance(
    payment,
    isInToken ? { inToken: fixedFee } : { inKelv: defaultGasFee },
  );
  return (
    <TokenSummary
      payment={payment}
      account={account}
      fee={{ isInToken, fixedFee, defaultGasFee }}
      feeChoice={
        choice.isGaslessVisible && (
          <GaslessFeeToggle
            symbol={symbol}
            fee={choice.fixedFeeText}
            value={isInToken}
            onChange={choice.setUseGasless}
            // The user has given his word to what stands here.
            disabled={balance.isValidating}
          />
        )
      }
      errand={{
        problem: balance.problem,
        isChecking: balance.isChecking,
        canRecheck: balance.canRetry,
        // Else a balance that arrives or goes would change in what he pays the fee.
        onContinue: () => choice.setUseGasless(isInToken),
        check: balance.validate,
      }}
    />
  );
}
