import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { useUserStore } from "@/user/accounts/useUserStore";
import { LockScreen } from "./LockScreen";

type Props = {
  visible: boolean;
  /** Called once for each unlock; the screen stays until the caller clears `visible`. */
  onUnlock: () => void;
  /** The user leaves it with Back, Escape or the close button; the caller clears `visible`. */
  onCancel: () => void;
};

const FADE_MS = 300;

/** Asks for the passcode before a single action, over the whole screen. Without a passcode it asks nothing. */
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
