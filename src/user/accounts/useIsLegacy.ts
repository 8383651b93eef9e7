import { isLegacyAddress } from "@/base/addresses/addresses";
import { useCurrentAccount } from "./useUserStore";

/** Whether the current account was created with an older version of the app. False if there's no account. */
export const useIsLegacy = (): boolean => isLegacyAddress(useCurrentAccount()?.shortAddress ?? "");
