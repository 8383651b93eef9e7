import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { useShownSecret } from "@/security/lock/shownSecret";
import { selectIsMiningLoggedIn, useMiningAuthStore } from "../pool/useMiningAuthStore";
import { SetupParamRow } from "./SetupParamRow";

/** Goes with the session: what was read of the pool stays in the cache until somebody signs in again. */
export function PoolPasswordRow({ label, value }: { label: string; value: string }) {
  const isLoggedIn = useMiningAuthStore(selectIsMiningLoggedIn);
  const shown = useShownSecret(value);
  if (!isLoggedIn) return null;
  return (
    <ScreenGuard>
      <SetupParamRow sensitive label={label} value={shown ?? ""} />
    </ScreenGuard>
  );
}
