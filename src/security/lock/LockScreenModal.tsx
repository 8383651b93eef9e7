import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { useUserStore } from "@/user/accounts/useUserStore";
import { LockScreen } from "./LockScreen";

type Props = {
  visible: boolean;
  /** Called once for each unlock. The screen stays until the caller clears `visible`. */
  onUnlock: () => void;
  /** Called when the user leaves with Back, Escape, or the close button. The caller must clear `visible`. */
  onCancel: () => void;
};

const FADE_MS = 300;

/** A full-screen passcode prompt before a single action. If no passcode is set, `onUnlock` is called right away. */
export function LockScreenModal({ visible, onUnlock, onCancel }: Props) {
  const { t } = useTranslation();
  const hasPasscode = useUserStore((state) => state.passcode !== "");
  const passes = visible && !hasPasscode;
  const pass = useEffectEvent(onUnlock);
  useEffect(() => {
    if (passes) pass();
  }, [passes]);
  return (
    <CustomModalWithAnimation
      visible={visible && hasPasscode}
      label={t("common:enterPasscode")}
      onRequestClose={onCancel}
    >
      <LockScreen onUnlock={onUnlock} comesUpInMs={FADE_MS} onCancel={onCancel} />
    </CustomModalWithAnimation>
  );
}
