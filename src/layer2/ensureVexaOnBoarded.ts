import { retryOnce } from "@/base/async/retryOnce";
import type { NetworkMode } from "@/base/config/networkModes";
import { accountParams, getDAZUserStatus } from "@/chain/node/dazAccount";
import type { DAZAccount } from "@/user/accounts/account";
import { checkOnBoardingStatusApi, onBoardingApi, ifInMode } from "./vexaService";

/**
 * Registers an account's layer-2 address with the layer-2 service, once the node has fully synced the account. Never
 * rejects. If this resolves to false, the next app start tries again.
 */
export async function ensureVexaOnBoarded(
  account: DAZAccount,
  vexaAddress: string,
  networkMode: NetworkMode,
): Promise<boolean> {
  const params = accountParams(account);
  const request = { ...params, kelvAddress: account.shortAddress, vexaAddress };

  const known = await retryOnce("Vexa onBoarding status", () =>
    ifInMode(networkMode, () => checkOnBoardingStatusApi(request)),
  );
  if (!known.ok || known.value.registered) return known.ok;

  const status = await retryOnce("DAZ user status", () => getDAZUserStatus(params, networkMode));
  const balance = status.ok && status.value.isFullySynced ? status.value.totalBalance : undefined;
  if (balance === undefined) return false;

  const registered = await retryOnce("Vexa onBoarding", () =>
    ifInMode(networkMode, () => onBoardingApi({ ...request, balance }, networkMode)),
  );
  return registered.ok;
}
