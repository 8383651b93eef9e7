// Once a passcode is set, this locks the whole app: at startup, after a while without input, and after a long time in
// the background. Locked screens stay mounted and reappear after unlocking. Mount this only after the saved passcode
// and settings have loaded, since it can't know before then whether to lock.
import { useEffect, useState, type ReactNode } from "react";
import { StyleSheet, View, type ViewProps } from "react-native";
import { useAfterPaint } from "@/base/async/useAfterPaint";
import { useModalToggle } from "@/ui/confirm/useModalToggle";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useUserStore } from "@/user/accounts/useUserStore";
import { createIdleWatch } from "./idleWatch";
import { LockScreen } from "./LockScreen";
import { SecretsShown } from "./shownSecret";
import { useAppLockStore } from "./useAppLockStore";

export function LockScreenWrapper({ children }: { children: ReactNode }) {
  const hasPasscode = useUserStore((state) => state.passcode !== "");
  const [isLocked, { on: lock, off: unlock }] = useModalToggle(hasPasscode);
  // At startup, the lock screen is shown first. The screens behind it are rendered while the user enters the passcode.
  const [startsLocked] = useState(hasPasscode);
  const areScreensDue = useAfterPaint(startsLocked) || !startsLocked;
  const [watch] = useState(() => createIdleWatch(lock));

  useEffect(() => useAppLockStore.getState().setIsLocked(isLocked), [isLocked]);

  const isOpen = hasPasscode && !isLocked;
  useEffect(() => (isOpen ? watch.start() : undefined), [isOpen, watch]);

  return (
    <View style={styles.all} {...activityProps(watch.used)}>
      <SecretsShown value={!isLocked}>
        <LayerHost cover={isLocked && <LockScreen onUnlock={unlock} />}>
          {areScreensDue && children}
        </LayerHost>
      </SecretsShown>
    </View>
  );
}

/**
 * Reports touches and key presses before other views handle them, without consuming any. Keys count because some people
 * don't use touch. The cast is needed because `ViewProps` doesn't have the key event yet.
 */
const activityProps = (onActivity: () => void) =>
  ({
    onStartShouldSetResponderCapture: () => {
      onActivity();
      return false;
    },
    onKeyDownCapture: onActivity,
  }) as ViewProps;

const styles = StyleSheet.create({ all: { flex: 1 } });
