import { ScreenGuard } from "@/security/lock/ScreenGuard";
import { useShownSecret } from "@/security/lock/shownSecret";
import { selectIsMiningLoggedIn, useMiningAuthStore } from "../pool/useMiningAuthStore";
import { SetupParamRow } from "./SetupParamRow";

/**
 * Hidden as soon as the session ends. If the pool ended it, the profile may stay in the cache until the next sign-in.
 */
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
