import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { selectIsMiningLoggedIn, useMiningAuthStore } from "../pool/useMiningAuthStore";
import { SetupParamRow } from "./SetupParamRow";

/** Goes with the session: what was read of the pool stays in the cache until somebody signs in again. */
export function PoolPasswordRow(row: { label: string; value: string }) {
  const isLoggedIn = useMiningAuthStore(selectIsMiningLoggedIn);
  if (!isLoggedIn) return null;
  return (
    <ScreenGuard>
      <SetupParamRow sensitive {...row} />
    </ScreenGuard>
  );
}
