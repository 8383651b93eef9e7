import { sha256Hex } from "@/base/encoding/sha256Hex";

/**
 * Identifies an account in the keys of cached queries, some of which are saved on the device. If these keys contained
 * the detector root key itself, anyone who read them could see all of the account's balances.
 */
export const accountHash = (detectorRootKey: string): string =>
  sha256Hex(detectorRootKey).slice(0, 16);
