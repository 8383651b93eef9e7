import { useNavigation } from "@react-navigation/native";
import { useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { LockScreenModal } from "@/security/lock/LockScreenModal";
import { useUserStore } from "@/user/accounts/useUserStore";
import { grantBackupAccess } from "@/security/backupPermission";
import type { SettingsSource } from "../settingsSource";

/** The screens that show the keys of each wallet. */
const BACKUPS = { norvane: "backup", vexa: "vexaBackup", other: "otherAssetsBackup" } as const;

/** The next screen has covered the settings by then. */
const HIDE_DELAY_MS = 400;

/** Leads to the keys of a wallet, past the passcode where there is one. The screen draws `lock`. */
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
