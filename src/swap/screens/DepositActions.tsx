import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { PAYMENT_SHIELD_MS, Shield } from "@/ui/layer/Shield";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { summaryActionStyle } from "@/ui/summary/drawerStyle";
import { offeredAction } from "../progress/offeredAction";
import type { useCancelSwap } from "../progress/useCancelSwap";
import type { DepositRun } from "../progress/useDepositRun";
import type { SwapProgress } from "../progress/useSwapProgress";

type Props = {
  progress: SwapProgress;
  run: DepositRun;
  cancel: ReturnType<typeof useCancelSwap>;
  /** The order can't be paid right now. */
  isBlocked: boolean;
  onGoOn: () => void;
};

/** The buttons of an order that hasn't ended. */
export function DepositActions(props: Props) {
  const { t } = useTranslation("otherAssets");
  const { progress, run, cancel } = props;
  const needsNewOrder =
    progress.mode === "forward" && run.execution.recoveryAction === "rebuild" && cancel.isAllowed;
  if (!needsNewOrder) return <OfferedAction {...props} />;
  return (
    // The button for a new order cancels this one without asking, so it must not be under the "Close" of the toast that
    // reports the failure.
    <View style={styles.column}>
      <OfferedAction {...props} />
      <Button
        loading={cancel.isCancelling}
        onPress={() => void cancel.rebuild()}
        style={styles.newOrder}
      >
        {t("swap.gasless.rebuild")}
      </Button>
      <Shield ms={PAYMENT_SHIELD_MS} />
    </View>
  );
}

function OfferedAction({ progress, run, cancel, isBlocked, onGoOn }: Props) {
  const { t } = useTranslation("otherAssets");
  const { isRunning } = run;
  const offer = offeredAction(progress, run);
  switch (offer.kind) {
    case "nothing":
      return null;
    case "wait":
      return <LoadingIndicator size="large" />;
    case "checkStatus":
    case "resume":
      return (
        <Button loading={isRunning} onPress={run.pay}>
          {t(offer.kind === "resume" ? "common:continue" : "swap.nvtGas.checkStatus")}
        </Button>
      );
    case "retry":
      return (
        <View style={styles.buttons}>
          {cancel.isAllowed && <CancelButton cancel={cancel} isDisabled={isRunning} />}
          <Button
            disabled={isBlocked}
            loading={isRunning}
            onPress={run.pay}
            style={summaryActionStyle.button}
          >
            {t("swap.autoSend.retry")}
          </Button>
          {/* "Retry" pays without asking, and appears where users may be tapping "Sending…" while they wait. */}
          <Shield ms={PAYMENT_SHIELD_MS} />
        </View>
      );
    case "pay": {
      const isInProgress = isRunning || offer.isBusy;
      return (
        <View style={styles.buttons}>
          {(cancel.isAllowed || isInProgress) && (
            <CancelButton
              cancel={cancel}
              // `offer.isBusy` doesn't matter here, since the order can still be canceled if a submission got no
              // response and the relay has no signature.
              isDisabled={isRunning || run.isInFlight || !cancel.isAllowed}
            />
          )}
          {offer.canSign && (
            <Button
              disabled={isBlocked || isInProgress}
              onPress={onGoOn}
              style={summaryActionStyle.button}
            >
              {t(isInProgress ? "swap.autoSend.sending" : "common:continue")}
            </Button>
          )}
        </View>
      );
    }
  }
}

function CancelButton({ cancel, isDisabled }: Pick<Props, "cancel"> & { isDisabled: boolean }) {
  const { t } = useTranslation("common");
  return (
    <Button
      color="ghost"
      disabled={isDisabled}
      loading={cancel.isCancelling}
      onPress={() => void cancel.ask()}
      style={summaryActionStyle.button}
    >
      {t("cancel")}
    </Button>
  );
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  newOrder: { minHeight: 48 },
  buttons: { flexDirection: "row", gap: 12 },
});
