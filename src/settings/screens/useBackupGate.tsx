import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { LockScreenModal } from "@/security/lock/LockScreenModal";
import { useUserStore } from "@/user/accounts/useUserStore";
import { grantBackupAccess } from "@/security/backupPermission";
import type { SettingsSource } from "../settingsSource";

/** The screens that show each wallet's keys. */
const BACKUPS = { norvane: "backup", vexa: "vexaBackup", other: "otherAssetsBackup" } as const;

/** Keeps the lock screen up until the next screen covers the settings. */
const HIDE_DELAY_MS = 400;

/**
 * Opens the screen with a wallet's keys, after asking for the passcode if there is one. The calling screen must render
 * `lock`.
 */
export function useBackupGate(source: SettingsSource) {
  const navigation = useNavigation();
  const [isLocked, setIsLocked] = useState(false);
  const hiding = useDelayedCall();

  const pass = () => {
    grantBackupAccess();
    navigation.navigate(BACKUPS[source]);
  };
  const openBackup = () => {
    if (useUserStore.getState().passcode === "") return pass();
    hiding.cancel();
    setIsLocked(true);
  };
  const unlock = () => {
    pass();
    hiding.start(() => setIsLocked(false), HIDE_DELAY_MS);
  };
  const cancel = () => setIsLocked(false);
  const lock = <LockScreenModal visible={isLocked} onUnlock={unlock} onCancel={cancel} />;
  return { openBackup, lock };
}
