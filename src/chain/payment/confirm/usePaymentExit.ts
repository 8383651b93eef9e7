import { useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { reachability } from "@/platform/reachability";
import type { PaymentPlugin } from "./plugin";
import type { PaymentSentParams } from "./paymentSent";
import { leavePayment, presentPaymentSent } from "./presentPaymentSent";

const { PENDING, SUCCESS } = TaskExecutionState;

type Payment = {
  plugin: PaymentPlugin;
  receipt: PaymentSentParams;
  /** The payment is being checked, made, signed, or sent. */
  isRunning: boolean;
  /** The signed transaction is being sent. */
  isSending: boolean;
};

/** Takes the user from a payment to its result page, or straight to where that page would lead. */
export function usePaymentExit({ plugin, receipt, isRunning, isSending }: Payment) {
  const navigation = useNavigation();
  const hasLeft = useRef(false);
  useEffect(() => {
    hasLeft.current = false;
    return () => {
      hasLeft.current = true;
    };
  }, []);

  const present = (result: Partial<PaymentSentParams>) => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    presentPaymentSent(navigation, { ...receipt, ...result });
  };
  const leave = () => {
    if (hasLeft.current) return;
    hasLeft.current = true;
    leavePayment(navigation, receipt.returnTo);
  };

  // A transaction that was being sent when the connection was lost may have arrived, so the result page says that it's
  // still being processed. In earlier steps, the payment simply fails with a message.
  const onConnection = useEffectEvent((isConnected: boolean | undefined) => {
    if (isConnected === false && isSending && !plugin.staysWhenOffline) {
      present({ status: PENDING });
    }
  });
  useEffect(
    () => (isRunning ? reachability.onChange((connected) => onConnection(connected)) : undefined),
    [isRunning],
  );

  const exit = useEffectEvent(() => {
    if (plugin.end === "leave") leave();
    else present({ status: receipt.status === SUCCESS ? SUCCESS : PENDING });
  });
  const hasEnded = !!plugin.end && !isRunning;
  useEffect(() => {
    if (hasEnded) exit();
  }, [hasEnded]);

  return {
    present,
    leave,
    /** The user has left the payment, or its screen was closed. From then on, only a toast can report a failure. */
    hasLeft: () => hasLeft.current,
  };
}
