/*
 * Shows one of three views in a modal, chosen by `statusAPI`: a spinner while the task is pending,
 * then a success or an error with its buttons. It keeps no state about the task. The buttons only
 * call the parent's callbacks, so the parent must change `isOpen` or `statusAPI` to close the
 * modal or switch the view. The spinner is mounted only while pending, so its animation starts and
 * stops with that view.
 */
import { useEffect, useState, type ReactNode } from "react";
import { Animated, Easing, Pressable, StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "../buttons/Button";
import { CustomModalWithAnimation } from "../layer/CustomModalWithAnimation";
import { TOUCH_SIZE } from "../measures/measures";
import { nativeDriver } from "../motion/nativeDriver";
import { Text } from "../text/Text";
import { TaskResult } from "./TaskResult";

type Props = {
  isOpen: boolean;
  /**
   * `IDLE` keeps the modal hidden even if `isOpen` is true.
   */
  statusAPI: TaskExecutionState;
  loadingText: string;
  doneText?: string;
  /**
   * If false, a success shows no button, so the parent has to close the modal itself or pass
   * `onBack`.
   */
  hasDoneButton?: boolean;
  errorText?: string;
  errorSubText?: string;
  /**
   * The translated default replaces only a missing text, not an empty one.
   */
  backBtnText?: string;
  /** Called for "Done", and for the button that leaves after a failure. */
  onClose: () => void;
  onRetry?: () => void;
  /** Called for the system's back action once the task has ended. If omitted, the back action does nothing. */
  onBack?: () => void;
  /** Below the text while the task is running. */
  bottomContent?: ReactNode;
  /** At the bottom of the screen after a failure, instead of the buttons. */
  bottomContentError?: ReactNode;
};

const noop = () => undefined;

/** Covers the screen while a task is running, then shows the result. */
export function LoadingModal({
  isOpen,
  statusAPI,
  loadingText,
  doneText = "",
  hasDoneButton = true,
  errorText = "",
  errorSubText,
  backBtnText,
  onClose,
  onRetry,
  onBack = noop,
  bottomContent,
  bottomContentError,
}: Props) {
  const { t } = useTranslation();
  const isPending = statusAPI === TaskExecutionState.PENDING;
  // The values of `TaskExecutionState` serve as keys here, so a state without an entry would leave
  // the modal without a label.
  const label = { PENDING: loadingText, SUCCESS: doneText, ERROR: errorText, IDLE: "" }[statusAPI];
  // While the task is pending, the back action gets `noop` even if `onBack` was passed, so it
  // can't be used to leave halfway.
  return (
    <CustomModalWithAnimation
      visible={isOpen && statusAPI !== TaskExecutionState.IDLE}
      label={label}
      onRequestClose={isPending ? noop : onBack}
      style={styles.ground}
    >
      {isPending && (
        <View style={styles.pending}>
          <LoadingSpinner />
          <Text accessibilityLiveRegion="polite" style={styles.loadingText}>
            {loadingText}
          </Text>
          {bottomContent}
        </View>
      )}
      {statusAPI === TaskExecutionState.SUCCESS && (
        <TaskResult isSuccess text={doneText}>
          {hasDoneButton && <Button onPress={onClose}>{t("common:done")}</Button>}
        </TaskResult>
      )}
      {statusAPI === TaskExecutionState.ERROR && (
        <>
          <TaskResult isSuccess={false} text={errorText} subText={errorSubText}>
            {!bottomContentError && (
              <>
                <Button onPress={onRetry}>{t("wallet:transactionSummary.tryAgain")}</Button>
                <Pressable
                  role="button"
                  onPress={onClose}
                  style={({ pressed }) => [styles.back, pressed && styles.pressed]}
                >
                  <Text style={styles.backText}>{backBtnText ?? t("common:backToHome")}</Text>
                </Pressable>
              </>
            )}
          </TaskResult>
          {bottomContentError && <View style={styles.bottom}>{bottomContentError}</View>}
        </>
      )}
    </CustomModalWithAnimation>
  );
}

/** Makes one turn per second. */
function LoadingSpinner() {
  // Kept in state so that every render uses the same value. A new one each time would change the
  // effect's dependency and restart the turn.
  const [turn] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // Each round jumps from 1 back to 0. That can't be seen, because 360 and 0 degrees look the
    // same and linear easing keeps the speed constant.
    const motion = Animated.loop(
      Animated.timing(turn, {
        toValue: 1,
        duration: 1000,
        easing: Easing.linear,
        useNativeDriver: nativeDriver,
      }),
    );
    motion.start();
    // The loop has no end of its own, so it must be stopped when the spinner goes away.
    return () => motion.stop();
  }, [turn]);
  // Turns the progress into an angle: after 250 ms the value is 0.25, which gives 90 degrees.
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "360deg"] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <Svg width={56} height={56} viewBox="0 0 56 56" fill="none" aria-hidden>
        <Path
          d="M28 4a24 24 0 1 1-24 24"
          stroke={AppColors.lightBlue}
          strokeWidth={5}
          strokeLinecap="round"
        />
      </Svg>
    </Animated.View>
  );
}

/**
 * `bottom` is positioned absolutely, so it lies over the lower edge and takes no room from the
 * result.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: AppColors.blackOpacity90 },
  pending: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24, gap: 24 },
  loadingText: {
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 20,
    lineHeight: 28,
    textAlign: "center",
  },
  back: { minHeight: TOUCH_SIZE, alignItems: "center", justifyContent: "center" },
  backText: { color: AppColors.lightBlue, fontFamily: "Manrope_500", fontSize: 16, lineHeight: 22 },
  pressed: { opacity: 0.6 },
  bottom: { position: "absolute", left: 0, right: 0, bottom: 0 },
});
