// The addresses that an account's payouts go to, and the message that the account signs to register them. The message
// comes from the service, so it must not be signed unless it's identical, byte for byte, to what this file produces.
import { utf8ToBytes } from "@noble/hashes/utils.js";
import { isEvmAddress } from "@/base/addresses/evmAddress";
import { PrivacyLevel } from "@/base/config/constants";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { isSecureUrl } from "@/base/network/urls";
import { isDAZAccount, type UserAccount } from "@/user/accounts/account";

export type PavroProfile = {
  network: "mainnet" | "testnet2";
  environment: "production" | "development";
  kelvNetwork: "mainnet" | "testnet2";
  btcNetwork: "mainnet" | "signet";
  /** The service's base URL. */
  audience: string;
};

/** The account's addresses on other chains. They must be valid on the networks that match its network mode. */
export type PayoutAddresses = { btc?: string; eth?: string };

/** The fields are sent in this order. */
export type PavroBinding = { detector_root_key: string; kelv: string; btc?: string; eth?: string };

const PROFILES: Partial<Record<NetworkMode, Omit<PavroProfile, "audience">>> = {
  [DEFAULT_NETWORK_MODE.MAIN_NET]: {
    network: "mainnet",
    environment: "production",
    kelvNetwork: "mainnet",
    btcNetwork: "mainnet",
  },
  [DEFAULT_NETWORK_MODE.TEST_NET_2]: {
    network: "testnet2",
    environment: "development",
    kelvNetwork: "testnet2",
    btcNetwork: "signet",
  },
};

/** Empty if the network mode has no payout service. */
export function resolvePavroBaseUrl(config: ServerConfig | null, networkMode: NetworkMode): string {
  const { MAIN_NET, TEST_NET_2 } = DEFAULT_NETWORK_MODE;
  if (networkMode === MAIN_NET) return config?.pavroMainnetUrl?.trim() ?? "";
  if (networkMode === TEST_NET_2) return config?.pavroTestnetUrl?.trim() ?? "";
  return "";
}

/** Undefined on networks that the user added, and if the connection to the service wouldn't be secure. */
export function pavroProfileFor(
  networkMode: NetworkMode,
  baseUrl: string,
): PavroProfile | undefined {
  const audience = baseUrl.trim().replace(/\/+$/, "");
  const profile = PROFILES[networkMode];
  return profile && isSecureUrl(audience) ? { ...profile, audience } : undefined;
}

const KEY_PATTERN = /^[0-9a-f]{128}$/;
const FULL_ADDRESS_PATTERN = /^02[0-9a-f]{2836}$/;

/** The account data needed to register. Only pseudonym accounts get payouts. */
export function pavroAccountMaterial(account: UserAccount | undefined) {
  if (!account || !isDAZAccount(account)) return undefined;
  const { detectorRootKey, spendKeyRootSeed = "", kelvAddress = "", privacyLevel } = account;
  const isUsable =
    privacyLevel === PrivacyLevel.pseudonym &&
    KEY_PATTERN.test(detectorRootKey) &&
    KEY_PATTERN.test(spendKeyRootSeed) &&
    FULL_ADDRESS_PATTERN.test(kelvAddress);
  return isUsable ? { detectorRootKey, spendKeyRootSeed, kelvAddress } : undefined;
}

/** Undefined if the Ethereum address is invalid, since a binding without it would be incomplete. */
export function buildPavroBinding(
  { detectorRootKey, kelvAddress }: { detectorRootKey: string; kelvAddress: string },
  addresses: PayoutAddresses,
): PavroBinding | undefined {
  const btc = addresses.btc?.trim();
  const eth = addresses.eth?.trim();
  if (eth && !isEvmAddress(eth)) return undefined;
  return {
    detector_root_key: detectorRootKey,
    kelv: kelvAddress,
    ...(btc && { btc }),
    ...(eth && { eth }),
  };
}

/** Equal values always result in the same string: keys are sorted, and there's no whitespace. */
function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(",")}]`;
  if (typeof value === "object" && value !== null) {
    const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
    const texts = entries.map(([name, entry]) => `${JSON.stringify(name)}:${canonicalJson(entry)}`);
    return `{${texts.join(",")}}`;
  }
  const text = JSON.stringify(value) as string | undefined;
  if (text === undefined) throw new Error("PAVRO_CANONICAL");
  return text;
}

export const bindingHash = (binding: PavroBinding): string => sha256Hex(canonicalJson(binding));

type ChallengeTerms = {
  expected_revision: number;
  challenge_id: string;
  expires_at: number;
};

export const expectedMessageBytes = (
  profile: PavroProfile,
  purpose: "logon",
  binding: PavroBinding,
  { expected_revision, challenge_id, expires_at }: ChallengeTerms,
): Uint8Array =>
  utf8ToBytes(
    canonicalJson([
      "pavro.payout-registration.v2",
      purpose,
      profile.audience,
      profile.environment,
      profile.kelvNetwork,
      profile.btcNetwork,
      bindingHash(binding),
      expected_revision,
      challenge_id,
      expires_at,
    ]),
  );
