// Tells the payout service where an account's payouts go. Runs in the background and shows nothing. After a failure,
// the next call tries again. Addresses that the service has permanently refused are only tried again after a restart.
import { wait } from "@/base/async/wait";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { getSuperNodePlusBaseURLByNetworkMode } from "@/base/network/endpoints";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import {
  bindingHash,
  buildPavroBinding,
  pavroAccountMaterial,
  pavroProfileFor,
  resolvePavroBaseUrl,
  type PayoutAddresses,
} from "./binding";
import {
  readBindingHash,
  readPendingHash,
  readPendingLogon,
  removePendingLogon,
  saveBindingHash,
  savePendingLogon,
} from "./journal";
import {
  logonBody,
  postPavro,
  requestChallenge,
  signMessage,
  submitLogon,
  type PavroAttempt,
  type PavroServices,
} from "./payoutClient";

/** What the current account would register. Undefined if it can't have payouts. */
export function readPavroAttempt(addresses: PayoutAddresses): PavroAttempt | undefined {
  const { currentAccountNetworkMode: networkMode, customizedNetworks } = useUserStore.getState();
  const material = pavroAccountMaterial(currentAccount());
  const baseUrl = resolvePavroBaseUrl(useServerConfigStore.getState().serverConfig, networkMode);
  const profile = pavroProfileFor(networkMode, baseUrl);
  const binding = material && buildPavroBinding(material, addresses);
  if (!profile || !binding) return undefined;
  return {
    profile,
    binding,
    spendKeyRootSeed: material.spendKeyRootSeed,
    snpBaseUrl: getSuperNodePlusBaseURLByNetworkMode(networkMode, customizedNetworks),
    storageId: sha256Hex(`${networkMode}\n${material.detectorRootKey}`),
  };
}

const MAX_ROUNDS = 3;

/** Bindings that the service has permanently refused. */
const stopped = new Set<string>();

async function runRegistration(
  attempt: PavroAttempt,
  force: boolean,
  services: PavroServices,
): Promise<void> {
  const { storageId } = attempt;
  const hash = bindingHash(attempt.binding);
  const stopKey = `${storageId}:${hash}`;
  if (stopped.has(stopKey)) return;
  if (!force && (await readBindingHash(storageId)) === hash) return;

  /** Returns true if the binding was accepted or permanently refused. */
  const settle = async (answer: "ok" | "resign" | "stop"): Promise<boolean> => {
    if (answer === "ok") await saveBindingHash(storageId, hash);
    if (answer === "stop") stopped.add(stopKey);
    return answer !== "resign";
  };

  const pending = await readPendingLogon(storageId);
  if (pending) {
    const pendingHash = await readPendingHash(storageId);
    const answer = await submitLogon(attempt, pending, services);
    if (answer === "later") return;
    await removePendingLogon(storageId);
    // The saved logon may have been signed for older addresses.
    if (pendingHash === hash && (await settle(answer))) return;
  }

  for (let round = 0; round < MAX_ROUNDS; round += 1) {
    const challenge = await requestChallenge(attempt, services);
    if (challenge === "stop") stopped.add(stopKey);
    if (typeof challenge === "string") return;
    const signature = await signMessage(attempt, challenge, services);
    if (!signature) return;
    const body = logonBody(challenge.challengeId, signature);
    await savePendingLogon(storageId, body, hash);
    const answer = await submitLogon(attempt, body, services);
    if (answer === "later") return;
    await removePendingLogon(storageId);
    if (await settle(answer)) return;
  }
}

type Services = PavroServices & { readAttempt: () => PavroAttempt | undefined };

export const pavroServices = (addresses: () => PayoutAddresses | undefined): Services => ({
  readAttempt: () => {
    const known = addresses();
    return known && readPavroAttempt(known);
  },
  post: postPavro,
  now: Date.now,
  sleep: wait,
});

// Keyed by storage ID. A call during a run requests one more run after it.
const running = new Set<string>();
const rerunRequested = new Set<string>();
const forcedRerunRequested = new Set<string>();

/** `force` registers the addresses even if the service has already accepted them. Never rejects. */
export async function registerPavroPayout(
  services: Services,
  { force = false }: { force?: boolean } = {},
): Promise<void> {
  let attempt = services.readAttempt();
  if (!attempt) return;
  const { storageId } = attempt;
  if (running.has(storageId)) {
    rerunRequested.add(storageId);
    if (force) forcedRerunRequested.add(storageId);
    return;
  }

  running.add(storageId);
  let isForced = force;
  try {
    while (attempt?.storageId === storageId) {
      rerunRequested.delete(storageId);
      isForced = forcedRerunRequested.delete(storageId) || isForced;
      await runRegistration(attempt, isForced, services);
      if (!rerunRequested.has(storageId)) break;
      attempt = services.readAttempt();
    }
  } catch {
    // The next call tries again.
  }
  running.delete(storageId);
  if (!rerunRequested.delete(storageId)) return;
  isForced = forcedRerunRequested.delete(storageId) || isForced;
  await registerPavroPayout(services, { force: isForced });
}
