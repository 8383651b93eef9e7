import { isLegacyAddress } from "@/base/addresses/addresses";
import { useCurrentAccount } from "./useUserStore";

/** Whether the current account has a legacy address. False if there's no account. */
export const useIsLegacy = (): boolean => isLegacyAddress(useCurrentAccount()?.shortAddress ?? "");
