// A screen that shows a recovery phrase or a private key must not open by its address, by the browser's "forward"
// or by a reload. It shows its secret only with this permission, which lives in memory and is good for one opening.
import { useEffect, useState } from "react";

let isGranted = false;

/** For whoever has just checked the user's passcode, right before the screen opens. */
export const grantBackupAccess = (): void => {
  isGranted = true;
};

export const revokeBackupAccess = (): void => {
  isGranted = false;
};

/** Whether this opening of the screen was permitted; uses the permission up. */
export function useBackupPermission(): boolean {
  // React may throw a first drawing away and begin again, so only a screen that stands takes the permission.
  const [isPermitted] = useState(isGranted);
  useEffect(revokeBackupAccess, []);
  return isPermitted;
}
