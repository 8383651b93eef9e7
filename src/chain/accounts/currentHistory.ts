import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { ENV_CONFIG } from "@/base/config/env";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useAppID, useCurrentAccount } from "@/user/accounts/useUserStore";
import { NEWEST_PAGE } from "../node/historyPaging";
import { useDAZTransactionHistory, useTransactionHistory } from "./historyQueries";

const HISTORY_PAGE_PARAMS = {
  pivotBlockHeight: NEWEST_PAGE,
  countThreshold: 100,
  transactionType: "any",
} as const;

/**
 * The current account's history, page by page, whether it's a DAZ or a legacy account. All screens share these pages.
 */
export function useCurrentHistory(enabled = true) {
  const account = useCurrentAccount();
  const isLegacy = useIsLegacy();
  const shouldFetch = enabled && account !== undefined;
  const { detectorRootKey = "", userID = "", name = "" } = account ?? {};
  const privacyLevel = getDAZAccountPrivacyLevel(account as object | undefined);
  const daz = useDAZTransactionHistory(
    { ...HISTORY_PAGE_PARAMS, direction: "backward", detectorRootKey, privacyLevel },
    shouldFetch && !isLegacy,
  );
  const { REQUEST_SIGNATURE: requestSignature } = ENV_CONFIG;
  const legacy = useTransactionHistory(
    { ...HISTORY_PAGE_PARAMS, appID: useAppID(), userID, requestSignature, accountName: name },
    shouldFetch && isLegacy,
  );
  return isLegacy ? legacy : daz;
}
