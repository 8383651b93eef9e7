import { sha256Hex } from "@/base/encoding/sha256Hex";

/**
 * Names an account in the keys of cached queries, some of which are written to the device: the detector root
 * key itself would show every balance of the account to whoever reads them.
 */
export const accountHash = (detectorRootKey: string): string =>
  sha256Hex(detectorRootKey).slice(0, 16);
