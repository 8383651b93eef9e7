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
  /** The node is at work. */
  isRunning: boolean;
  /** Signed bytes are on their way. */
  isSending: boolean;
};

/** Leads the user away from a payment: to its result, or past it. */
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

  // Bytes that were on their way when the connection went may have arrived. Whatever was not signed yet just fails,
  // and says so.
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
    /** He has been shown the result, or the screen has gone: only a toast can tell him any more. */
    hasLeft: () => hasLeft.current,
  };
}
