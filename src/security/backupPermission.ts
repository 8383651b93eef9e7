// A screen that shows a recovery phrase or a private key must not open through its URL, the browser's Forward button,
// or a reload. It shows the secret only with this permission, which is kept in memory and is good for one opening.
import { useEffect, useState } from "react";

let isGranted = false;

/** Call this right before opening the screen, after checking the user's passcode. */
export const grantBackupAccess = (): void => {
  isGranted = true;
};

export const revokeBackupAccess = (): void => {
  isGranted = false;
};

/** Whether the screen may show its secret this time. Uses up the permission. */
export function useBackupPermission(): boolean {
  // React may discard a first render and start over, so the permission is used up only once the screen is mounted.
  const [isPermitted] = useState(isGranted);
  useEffect(revokeBackupAccess, []);
  return isPermitted;
}
