// The sheet that verifies the user before a send or another sensitive action. It asks for the passcode or the device's
// own authentication, then for the second factor if the user has one. A success counts only once, and never after the
// sheet was closed or the wallet was locked.
import { useIsFocused } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from "react";
import { Keyboard, ScrollView, StyleSheet, useWindowDimensions } from "react-native";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useTranslation } from "@/i18n/useTranslation";
import { MODAL_NAMES, type ModalName } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { BottomSheetDrawer } from "@/ui/sheets/BottomSheetDrawer";
import { BottomSheetModalHeader } from "@/ui/sheets/BottomSheetModalHeader";
import { useAppLockStore } from "../lock/useAppLockStore";
import { PasscodeStep } from "./PasscodeStep";
import { SecondFactorStep } from "./SecondFactorStep";
import { selectIsTwoFactorEnabled, useTwoFactorStore } from "./useTwoFactorStore";

type Props = {
  /** The title of the passcode step. */
  title: string;
  /** Called once, right after `onClose`. */
  onVerified: () => void;
  /**
   * Called when the sheet closes, including after a success and when the screen loses focus. By then, `modalName` is
   * already closed.
   */
  onClose?: () => void;
  /** The name under which `useModal` opens and closes the sheet. */
  modalName?: ModalName;
  promptText?: string;
  /** Accepts biometrics instead of the passcode if the user has turned them on. */
  allowBiometric?: boolean;
  /** Continues with the second factor if there is one. */
  secondFactor?: boolean;
  /** Asks only for the second factor. */
  secondFactorOnly?: boolean;
  /** Shown above the step. */
  bodyContent?: ReactNode;
};

const FINISH_DELAY_MS = 100;
/** The sheet's minimum height, so that it doesn't jump between steps. */
const MIN_HEIGHT_RATIO = 0.4;
const HEADER_HEIGHT = 50;

/** Shown only on the focused screen, so that a modal left open doesn't ask again on the next screen. */
export function VerifyPasscodeModal({ modalName = MODAL_NAMES.VERIFY_PASSCODE, ...sheet }: Props) {
  const { isOpen, close } = useModal(modalName);
  const isFocused = useIsFocused();
  return isOpen && isFocused ? <OpenSheet {...sheet} closeName={close} /> : null;
}

type OpenProps = Omit<Props, "modalName"> & { closeName: () => void };

function OpenSheet({ closeName, onClose, onVerified, ...steps }: OpenProps) {
  const isLocked = useAppLockStore((state) => state.isLocked);
  const isClosed = useRef(false);

  const close = () => {
    if (isClosed.current) return;
    isClosed.current = true;
    Keyboard.dismiss();
    closeName();
    onClose?.();
  };
  const leave = useEffectEvent(close);
  useEffect(() => () => leave(), []);

  const isSlidingOut = useRef(false);
  const finish = () => {
    if (isSlidingOut.current || isClosed.current) return;
    close();
    onVerified();
  };

  return (
    <BottomSheetDrawer
      visible
      label={steps.title}
      keyboardBehavior="interactive"
      onChange={(index) => {
        isSlidingOut.current = index === -1;
      }}
      onClose={close}
    >
      {/* Locking the wallet discards what was typed, and the steps start over. */}
      {!isLocked && <Steps {...steps} onCancel={close} onFinished={finish} />}
    </BottomSheetDrawer>
  );
}

type StepsProps = Omit<OpenProps, "closeName" | "onClose" | "onVerified"> & {
  onCancel: () => void;
  onFinished: () => void;
};

function Steps({
  title,
  promptText,
  allowBiometric = true,
  secondFactor = true,
  secondFactorOnly = false,
  bodyContent,
  onCancel,
  onFinished,
}: StepsProps) {
  const { t } = useTranslation();
  const { height } = useWindowDimensions();
  const hasSecondFactor = useTwoFactorStore(selectIsTwoFactorEnabled);
  const [step, setStep] = useState<"first" | "second">(secondFactorOnly ? "second" : "first");
  const finishing = useDelayedCall();

  const finish = () => {
    Keyboard.dismiss();
    finishing.start(onFinished, FINISH_DELAY_MS);
  };
  const passFirst = () => (hasSecondFactor && secondFactor ? setStep("second") : finish());

  return (
    <>
      <BottomSheetModalHeader
        title={step === "second" ? t("settings:twoFactor.step.title") : title}
        onPressActionButton={onCancel}
        actionLabel={t("common:cancel")}
      />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[
          styles.content,
          { minHeight: height * MIN_HEIGHT_RATIO - HEADER_HEIGHT },
        ]}
      >
        {bodyContent}
        {step === "first" ? (
          <PasscodeStep
            promptText={promptText}
            allowBiometric={allowBiometric}
            onCorrect={passFirst}
          />
        ) : (
          <SecondFactorStep onVerified={finish} allowCrossDeviceRecovery={!secondFactorOnly} />
        )}
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  content: { justifyContent: "center", gap: 16, paddingHorizontal: 16, paddingVertical: 20 },
});
