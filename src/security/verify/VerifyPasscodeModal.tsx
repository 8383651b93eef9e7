// The sheet that stands before every send and every other sensitive step: the passcode or the device's
// recognition of its owner, then the second factor where the user has one. A success counts once, and never
// after the sheet was closed or the wallet has locked.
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
  /** Of the passcode step. */
  title: string;
  /** Called once, right after `onClose`. */
  onVerified: () => void;
  /** Also called when the screen loses the focus. The sheet's name is closed already. */
  onClose?: () => void;
  /** The sheet is open while this name is. */
  modalName?: ModalName;
  promptText?: string;
  /** Takes the device's recognition in place of the passcode, where the user wants that. */
  allowBiometric?: boolean;
  /** Goes on to the second factor when there is one. */
  secondFactor?: boolean;
  /** Asks for nothing but the second factor. */
  secondFactorOnly?: boolean;
  /** Above the step. */
  bodyContent?: ReactNode;
};

const FINISH_DELAY_MS = 100;
/** The sheet is at least this high, so that it doesn't jump from step to step. */
const MIN_HEIGHT_RATIO = 0.4;
const HEADER_HEIGHT = 50;

/** Shows only on the screen that has the focus: a name that is left open must not ask on the next one. */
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
      {/* What was typed before the wallet locked is gone: the steps begin again. */}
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
