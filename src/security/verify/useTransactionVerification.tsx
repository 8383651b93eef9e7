import { useEffect, useRef, useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useTranslation } from "@/i18n/useTranslation";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { useUserStore } from "@/user/accounts/useUserStore";
import { selectRequiresSecondFactorForSends, useTwoFactorStore } from "./useTwoFactorStore";
import { VerifyPasscodeModal } from "./VerifyPasscodeModal";

type Options = {
  /** Asks for the passcode and any second factor, also where the user's settings spare sends from them. */
  alwaysRequire?: boolean;
};

/** The sheet has gone when the action opens the next one. */
const RUN_DELAY_MS = 350;

/**
 * The gate before a send or another sensitive step. `requestVerification` runs the action at once when the
 * user's settings ask for nothing, else after `verificationModal`, which the screen draws, has been passed. An
 * action runs at most once for each request, and not after its screen has gone.
 */
export function useTransactionVerification(
  action: () => unknown,
  { alwaysRequire = false }: Options = {},
) {
  const { t } = useTranslation();
  const { isOpen, open } = useModal(MODAL_NAMES.VERIFY_PASSCODE);
  const hasPasscode = useUserStore((state) => state.passcode !== "");
  const isPasscodeDue = useAppSettingsStore((s) => s.requireTxVerification) || alwaysRequire;
  const isSecondDue = useTwoFactorStore(selectRequiresSecondFactorForSends);
  // The name is everybody's: another gate's sheet must not pass this one.
  const [step, setStep] = useState<"asked" | "passed">();
  const running = useDelayedCall();
  const latest = useRef(action);
  useEffect(() => {
    latest.current = action;
  });

  const run = () => {
    setStep(undefined);
    latest.current();
  };
  const requestVerification = (): void => {
    // Whoever asks again before the action has begun is verified again, and gets one run.
    running.cancel();
    if (hasPasscode && (isPasscodeDue || isSecondDue)) {
      setStep("asked");
      open();
    } else run();
  };

  const verificationModal =
    step === "asked" ? (
      <VerifyPasscodeModal
        title={t("common:enterPasscode")}
        secondFactor={alwaysRequire || isSecondDue}
        secondFactorOnly={!isPasscodeDue}
        onVerified={() => {
          setStep("passed");
          running.start(run, RUN_DELAY_MS);
        }}
        onClose={() => setStep(undefined)}
      />
    ) : null;
  /** From the request until the action runs, or the user gives it up. */
  const isVerifying =
    step === "passed" ||
    // Another screen may have closed the shared sheet before this one could show it.
    (step === "asked" && isOpen);
  return { requestVerification, verificationModal, isVerifying };
}
