import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { ENV_CONFIG } from "@/base/config/env";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useAppID, useCurrentAccount } from "@/user/accounts/useUserStore";
import { NEWEST_PAGE } from "../node/historyPaging";
import { useDAZTransactionHistory, useTransactionHistory } from "./historyQueries";

const PAGE = {
  pivotBlockHeight: NEWEST_PAGE,
  countThreshold: 100,
  transactionType: "any",
} as const;

/** The paged history of the account in use, of whichever kind it is. Every screen that asks shares its pages. */
export function useCurrentHistory(enabled = true) {
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  const isAsked = enabled && account !== undefined;
  const { detectorRootKey = "", userID = "", name = "" } = account ?? {};
  const privacyLevel = getDAZAccountPrivacyLevel(account as object | undefined);
  const daz = useDAZTransactionHistory(
    { ...PAGE, direction: "backward", detectorRootKey, privacyLevel },
    isAsked && !isLegacy,
  );
  const { REQUEST_SIGNATURE: requestSignature } = ENV_CONFIG;
  const legacy = useTransactionHistory(
    { ...PAGE, appID: useAppID(), userID, requestSignature, accountName: name },
    isAsked && isLegacy,
  );
  return isLegacy ? legacy : daz;
}
