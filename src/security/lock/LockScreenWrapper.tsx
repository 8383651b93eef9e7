// Once there is a passcode the whole app lies behind the lock: at start, after a while without a touch, and
// after a long time away. What is locked stays mounted and is back after the unlock. Mount it only when the
// saved passcode and settings have loaded: before, nobody can tell whether there is something to unlock.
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
  // At the start the lock comes first: the screens behind it are made while the user looks for his passcode.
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
 * Told of every touch and key before anything else is, and takes none. Keys count because some people work
 * without touches; the type of a view doesn't know their event yet.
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
