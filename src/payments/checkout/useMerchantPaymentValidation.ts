import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useState } from "react";
import { messageOf } from "@/base/errors/messageOf";
import { usePaymentFlowGuard } from "@/chain/payment/usePaymentFlowGuard";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";
import type { PaymentTransfer } from "../paymentTransfer";
import { validateMerchantPayment } from "./validation";

/**
 * While `enabled`, asks the shop whether this transfer can pay its order: immediately, after changes, and whenever the
 * user comes back to the screen.
 */
export function useMerchantPaymentValidation(
  request: MerchantPayRequest | undefined,
  transfer: PaymentTransfer,
  enabled: boolean,
) {
  const navigation = useNavigation();
  const { beginOperation } = usePaymentFlowGuard();
  const [error, setError] = useState<string>();
  const [isChecking, setIsChecking] = useState(request !== undefined);

  const validate = async (): Promise<boolean> => {
    if (!request) return true;
    const isCurrent = beginOperation();
    if (!isCurrent()) return false;
    setIsChecking(true);
    let problem: string | undefined;
    try {
      await validateMerchantPayment(request, transfer);
    } catch (error) {
      problem = messageOf(error);
    }
    if (!isCurrent()) return false;
    setError(problem);
    setIsChecking(false);
    return problem === undefined;
  };

  const terms = JSON.stringify([request, transfer]);
  const check = useEffectEvent(() => {
    if (enabled) void validate();
  });
  useEffect(() => queueMicrotask(() => check()), [terms, enabled]);
  useEffect(() => {
    // Opening the screen also fires "focus", but the effect above already starts that check.
    let hasLeft = false;
    const unsubscribers = [
      navigation.addListener("focus", () => hasLeft && check()),
      navigation.addListener("blur", () => {
        hasLeft = true;
        setIsChecking(false);
      }),
    ];
    return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
  }, [navigation]);

  return { error, isChecking, validate };
}
