import { isLegacyAddress } from "@/base/addresses/addresses";
import { useCurrentAccount } from "./useUserStore";

/** Whether the current account was made with an older version of the app; false without an account. */
export const useIsLegacy = (): boolean => isLegacyAddress(useCurrentAccount()?.shortAddress ?? "");
