// Formats and limits of the USDT forwarder's values. Forms use them too, so this file must not load the chain's
// library.
import { isTronAddress } from "@/base/addresses/tronAddress";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";

export const TRON_GASLESS_MAX_UINT256 =
  "115792089237316195423570985008687907853269984665640564039457584007913129639935";
export const TRON_GASLESS_MAX_NONCE = 2n ** 64n - 1n;

/** In sun. */
export const TRON_GASLESS_APPROVE_FEE_LIMIT = 20_000_000;
export const TRON_GASLESS_VALIDITY_SECONDS = 540;

const isUpTo = (most: bigint) => (text: string) => /^\d+$/.test(text) && BigInt(text) <= most;
export const isUint256 = isUpTo(BigInt(TRON_GASLESS_MAX_UINT256));
export const isUint64 = isUpTo(TRON_GASLESS_MAX_NONCE);

/** Each account has only one valid address string, so addresses can be compared as strings. */
export const isTronAddressString = (value: unknown): value is string =>
  typeof value === "string" && isTronAddress(value);

export type TronGaslessContracts = {
  /** The USDT contract. */
  tokenAddress: string;
  forwarderAddress: string;
};

/** Undefined if either address is missing, which means that no transfer can pay its fee in USDT. */
export function resolveTronGaslessContracts(
  networkMode: NetworkMode,
  section: ServerConfig["otherAssets"],
): TronGaslessContracts | undefined {
  const isMain = networkMode === DEFAULT_NETWORK_MODE.MAIN_NET;
  const tokenAddress = isMain ? section?.tronMainnetUsdtAddress : section?.tronNileUsdtAddress;
  const forwarderAddress = isMain
    ? section?.tronMainnetRelayForwarderV2Address
    : section?.tronNileRelayForwarderV2Address;
  return isTronAddressString(tokenAddress) && isTronAddressString(forwarderAddress)
    ? { tokenAddress, forwarderAddress }
    : undefined;
}
