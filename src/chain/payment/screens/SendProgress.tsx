/*
 * Mirrors the payment session that another screen writes to `useSendProgressStore`; nothing is
 * sent from here. While the session runs, its stages are drawn. An error replaces them with a page
 * whose retry and leave actions come from the session. After a success, the receipt opens once the
 * last stage has been shown.
 */
import { useNavigation } from "@react-navigation/native";
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import { SendStageProgress } from "@/ui/loading/SendStageProgress";
import { TransactionError } from "@/ui/loading/TransactionError";
import { presentPaymentSent } from "../confirm/presentPaymentSent";
import { useSendProgressStore } from "../confirm/useSendProgressStore";

/**
 * True if the user tries to go back. The screen that runs the payment closes this page with other actions, which must
 * not be blocked.
 */
export const shouldBlockSendProgressLeave = (actionType: string): boolean =>
  actionType === "GO_BACK";

/** Shows a payment that another screen runs. The user can't leave until it has ended. */
export function SendProgress() {
  const navigation = useNavigation();
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  const session = useSendProgressStore((state) => state.session);
  const [areAllStagesShown, setAreAllStagesShown] = useState(false);

  useEffect(
    () =>
      navigation.addListener("beforeRemove", (event) => {
        // Preventing `beforeRemove` keeps the page open. Other actions, such as a replace or a
        // reset, pass through.
        if (shouldBlockSendProgressLeave(event.data.action.type)) event.preventDefault();
      }),
    [navigation],
  );

  const isSuccess = session?.status === TaskExecutionState.SUCCESS;
  // Null until the payment has succeeded and the stages have been shown to the end, so a fast
  // payment doesn't cut the animation short.
  const receipt = areAllStagesShown && isSuccess ? session.receipt : null;
  // The effect runs again if the receipt or navigation object changes. This keeps the receipt from
  // being presented twice.
  const hasPresented = useRef(false);
  useEffect(() => {
    if (!receipt || hasPresented.current) return;
    hasPresented.current = true;
    presentPaymentSent(navigation, receipt);
  }, [receipt, navigation]);

  // The early returns have to stay below all hooks, whose order must be the same in every render.
  if (!session) return null;
  if (session.status === TaskExecutionState.ERROR) {
    return (
      <TransactionError
        errorText={session.errorText ?? ""}
        errorSubText={session.errorSubText}
        reason={session.errorReason}
        onRetry={session.onRetry}
        onLeave={session.onLeave}
      />
    );
  }
  // On success, the step is set to the number of stages, whatever the session says: with three
  // stages, it's 3. The callback is passed only then, so stages shown earlier can't open the
  // receipt.
  const { stages, currentStep, subtitle } = session;
  return (
    <View
      style={[
        styles.page,
        {
          backgroundColor: colorScheme.background,
          paddingTop: insets.top,
          paddingBottom: insets.bottom,
        },
      ]}
    >
      <SendStageProgress
        stages={stages}
        currentStep={isSuccess ? stages.length : currentStep}
        subtitle={subtitle}
        onAllStagesShown={isSuccess ? () => setAreAllStagesShown(true) : undefined}
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1 } });
