import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "@/i18n/useTranslation";
import { CustomModalWithAnimation } from "@/ui/layer/CustomModalWithAnimation";
import { useUserStore } from "@/user/accounts/useUserStore";
import { LockScreen } from "./LockScreen";

type Props = {
  visible: boolean;
  /** Called once for each unlock; the screen stays until the caller clears `visible`. */
  onUnlock: () => void;
};

const FADE_MS = 300;

/** Asks for the passcode before a single action, over the whole screen. Without a passcode it asks nothing. */
export function LockScreenModal({ visible, onUnlock }: Props) {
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
      // There is no way round it.
      onRequestClose={() => undefined}
    >
      <LockScreen onUnlock={onUnlock} comesUpInMs={FADE_MS} />
    </CustomModalWithAnimation>
  );
}
