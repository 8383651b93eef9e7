/*
 * Fills a modal with one of three views, chosen from the task's state: the error view after a
 * failure, the staged progress if stages were given, and otherwise an icon with a text and a
 * spinner. A success closes nothing here. It only hands `onSuccessComplete` to the view on screen,
 * which calls it at once if there are no stages, or after the last stage has had its time.
 */
import { useEffect, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { SvgNorvaneLogoIcon } from "../brand/SvgNorvaneLogoIcon";
import { CustomModalWithAnimation } from "../layer/CustomModalWithAnimation";
import { Text } from "../text/Text";
import { LoadingIndicator } from "./LoadingIndicator";
import { SendStageProgress, type SendStage } from "./SendStageProgress";
import { TransactionError } from "./TransactionError";

type Props = {
  isOpen: boolean;
  /** `IDLE` is shown as pending. */
  statusAPI: TaskExecutionState;
  /**
   * Also the modal's label while stages are shown, although they take the place of this text.
   */
  loadingText: string;
  errorText: string;
  errorSubText?: string;
  onRetry?: () => void;
  /** Called for the button that leaves after a failure. */
  onClose: () => void;
  backBtnText?: string;
  /** Called once the payment has succeeded and all its stages, if any, have been shown. */
  onSuccessComplete?: () => void;
  pendingIcon?: ReactNode;
  /**
   * `currentStep` counts from 0. After a success the number of stages is passed on instead, so
   * that the last stage is marked as done too.
   */
  stageProgress?: { stages: readonly SendStage[]; currentStep: number; subtitle: string };
};

const noop = () => undefined;

/** Covers the screen while a payment is in progress or after it has failed. The back action does nothing. */
export function SendLoadingModal({ isOpen, statusAPI, ...rest }: Props) {
  const hasFailed = statusAPI === TaskExecutionState.ERROR;
  const { loadingText, errorText, stageProgress, pendingIcon } = rest;
  // Stays undefined until the success, so neither pending view can report the end too early.
  const onDone = statusAPI === TaskExecutionState.SUCCESS ? rest.onSuccessComplete : undefined;
  return (
    <CustomModalWithAnimation
      // A new key makes the error fade in, too.
      key={String(hasFailed)}
      visible={isOpen}
      label={hasFailed ? errorText : loadingText}
      onRequestClose={noop}
    >
      {hasFailed ? (
        <TransactionError
          errorText={errorText}
          errorSubText={rest.errorSubText}
          onRetry={rest.onRetry}
          onLeave={rest.onClose}
          backBtnText={rest.backBtnText}
        />
      ) : stageProgress ? (
        <SendStageProgress
          stages={stageProgress.stages}
          subtitle={stageProgress.subtitle}
          currentStep={
            statusAPI === TaskExecutionState.SUCCESS
              ? stageProgress.stages.length
              : stageProgress.currentStep
          }
          tokenIcon={pendingIcon}
          onAllStagesShown={onDone}
        />
      ) : (
        <TransactionPending text={loadingText} icon={pendingIcon} onDone={onDone} />
      )}
    </CustomModalWithAnimation>
  );
}

type PendingProps = { text: string; icon: ReactNode; onDone: (() => void) | undefined };

function TransactionPending({ text, icon, onDone }: PendingProps) {
  const { colorScheme } = useColorMode();
  // `onDone` turns from undefined into a function on success, and that change triggers the call.
  // Any other new function counts as a change too, so the caller's callback has to stay the same
  // between renders to be called once.
  useEffect(() => onDone?.(), [onDone]);
  return (
    <View style={[styles.page, { backgroundColor: colorScheme.background }]}>
      <View style={styles.icon}>{icon ?? <SvgNorvaneLogoIcon width={44} />}</View>
      <Text
        accessibilityLiveRegion="polite"
        style={[styles.text, { color: colorScheme.lightestGray }]}
      >
        {text}
      </Text>
      <LoadingIndicator size="large" />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24, gap: 28 },
  icon: {
    width: 80,
    height: 80,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 24,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  text: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 28, textAlign: "center" },
});
